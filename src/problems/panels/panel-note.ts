import './panel-note.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

/** Selects the button of a failure's note. */
export const RETRY_BUTTON = '.ov-panel-retry-button';

/** What a panel says in the place of its content. */
export function note(text: string): Markup {
  return html`<p class="ov-panel-note" role="status">${text}</p>`;
}

/** Says that a panel's content didn't come, and offers to ask again. */
export function failureNote(): Markup {
  const retry = ButtonElement.create({ label: translate('Try again'), raised: true }, RETRY_BUTTON.slice(1));
  return html`<p class="ov-panel-note" role="alert">${translate('Error Loading Data')}${retry}</p>`;
}
