import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';

/** The class that colours a result: right, right but at a loss of rating, or wrong. */
export function outcomeClass(correct: boolean, ratingChange = 0): string {
  if (!correct) return 'ov-wrong';
  return ratingChange < 0 ? 'ov-correct-lost-rating' : 'ov-correct';
}

/** The result in words, for users of screen readers. Others see its colour. */
export function spokenOutcome(correct: boolean): Markup {
  return html` <span class="ov-accessible-content">${correct ? translate('Correct') : translate('Failed')}</span>`;
}
