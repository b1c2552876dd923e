import './charts.css';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

/** A sentence in place of charts. */
export function noteMarkup(text: string): Markup {
  return html`<p class="ov-opening-stats-note">${text}</p>`;
}

/** Says why charts are missing, with a button that asks for them again. */
export function retryNote(text: string, ask: () => void): Element {
  const button = ButtonElement.create({ label: translate('Retry'), raised: true });
  const note = htmlToFragment(html`<div class="ov-opening-stats-note"><p role="alert">${text}</p>${button}</div>`);
  const place = note.firstElementChild as Element;
  place.querySelector('ov-button')?.addEventListener('click', ask, { once: true });
  return place;
}
