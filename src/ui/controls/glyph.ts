import { html, type Markup } from '../../foundation/markup.ts';

/**
 * An icon of the icon font, which draws it in place of its name. Browsers that translate the page would translate the
 * name, and show the word.
 */
export function glyph(name: string | undefined): Markup {
  return html`<span class="material-icons" aria-hidden="true" translate="no">${name}</span>`;
}
