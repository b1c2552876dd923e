import './panel-note.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

/** The selector of the button in `failureNote`. */
export const RETRY_BUTTON = '.ov-panel-retry-button';

/** A text in place of a panel's content. */
export function note(text: string): Markup {
  return html`<p class="ov-panel-note">${text}</p>`;
}

/** Says that a panel's content could not be loaded, and offers to try again. */
export function failureNote(): Markup {
  const retry = ButtonElement.create({ label: translate('Try again'), raised: true }, RETRY_BUTTON.slice(1));
  return html`<p class="ov-panel-note" role="alert">${translate('Error Loading Data')}${retry}</p>`;
}
