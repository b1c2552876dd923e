import { translate } from '../../foundation/i18n/translate.ts';
import type { Snackbar } from './snackbar.ts';

/** After this time a spinner isn't enough: the user is told what the app is waiting for. */
export const LONG_WAIT_MS = 5000;
const NOTICE_MS = 10_000;

/** The page's snackbar. Found by its tag and not imported, for code that also runs without a page. */
export const findSnackbar = () => document.querySelector<Snackbar>('ov-snackbar');

/** Tells the user that the app is waiting for a connection. Returns the text of the notice. */
export function explainWait(): string {
  const text = translate('Waiting for a connection');
  findSnackbar()?.showToast(text, NOTICE_MS);
  return text;
}

/** Awaits `work`. If that takes longer than `LONG_WAIT_MS`, a notice explains it until the work has ended. */
export async function withWaitNotice<Result>(work: Promise<Result>): Promise<Result> {
  let explanation = '';
  const wait = setTimeout(() => {
    explanation = explainWait();
  }, LONG_WAIT_MS);
  try {
    return await work;
  } finally {
    clearTimeout(wait);
    if (explanation) findSnackbar()?.hide(explanation); // not translated again: the language may have changed
  }
}
