import { html, type Markup } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import type { Repertoire } from '../model/repertoire.ts';

/** Tells the user what was done, or why something was not. */
export function showNotice(text: string): void {
  snackbar.showToast(text, Snackbar.ERROR_TIMEOUT);
}

/** Whether a repertoire is a view of several, which can't be changed. The user is told why. */
export function refusesView(repertoire: Repertoire, reason: string, title: string): boolean {
  if (repertoire.isAllColour()) DialogElement.showError(reason, title);
  return repertoire.isAllColour();
}

/** Texts below one another. */
export function joinLines(lines: readonly string[]): Markup {
  return html`${lines.map((line, i) => html`${i > 0 && html`<br>`}${line}`)}`;
}
