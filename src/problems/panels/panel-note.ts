import './panel-note.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

/** A text in place of a panel's content. */
export function note(text: string): Markup {
  return html`<p class="ov-panel-note">${text}</p>`;
}

/** Says that a panel's content could not be loaded, with a button that calls `retry`. */
export function failureNote(retry: () => void, text = translate('Error Loading Data')): Element {
  const button = ButtonElement.create({ label: translate('Try again'), raised: true });
  const [place] = htmlToFragment(html`<div class="ov-panel-note"><p role="alert">${text}</p>${button}</div>`).children;
  place?.querySelector('ov-button')?.addEventListener('click', retry, { once: true });
  return place as Element;
}
