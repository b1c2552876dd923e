import { translate } from '../../foundation/i18n/translate.ts';
import type { Snackbar } from './snackbar.ts';

/** Milliseconds after which a sign that something is awaited says too little. */
export const LONG_WAIT = 5000;
const NOTICE_MS = 10_000;

/** Tells the user that the connection is what is missing. */
export function explainWait(): void {
  // Found by its tag: code that runs without a page imports this file, too.
  document.querySelector<Snackbar>('ov-snackbar')?.showToast(translate('Waiting for a connection'), NOTICE_MS);
}

/** Gives what `work` gives, and explains the wait for it when that is long. */
export async function explained<Result>(work: Promise<Result>): Promise<Result> {
  const wait = setTimeout(explainWait, LONG_WAIT);
  try {
    return await work;
  } finally {
    clearTimeout(wait);
  }
}
