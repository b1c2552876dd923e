import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { Repertoire } from '../model/repertoire.ts';

const MAX_WITHOUT_QUESTION = 3;
const logger = new Logger('opening-training-ui');

/** Shows that the service has refused a change. */
export function tellOfRefusal(error: unknown): void {
  logger.error(error, 'a change was refused');
  snackbar.showLongToast(translate('Your change could not be saved.'));
}

/** Shows that code couldn't be loaded for a part that loads only when it is opened. */
export function tellOfMissingCode(error: unknown): void {
  logger.error(error, 'code did not load');
  snackbar.showLongToast(translate('This part of the app could not be loaded.'));
}

/** Whether a repertoire is a view of several, which can't be changed. If so, tells the user why. */
export function refusesView(repertoire: Repertoire, reason: string, title: string): boolean {
  if (repertoire.isAllColour()) DialogElement.showError(reason, title);
  return repertoire.isAllColour();
}

/** Deletes a few moves at once, and more only if the user confirms it. */
export function confirmMany(count: number, question: string, title: string, remove: () => void): void {
  if (count > MAX_WITHOUT_QUESTION) DialogElement.showConfirm(question, title, remove);
  else remove();
}

/** Texts below one another. */
export function joinLines(lines: readonly string[]): Markup {
  return html`${lines.map((line, i) => html`${i > 0 && html`<br>`}${line}`)}`;
}
