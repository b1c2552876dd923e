import { translate } from '../../foundation/i18n/translate.ts';
import type { Snackbar } from './snackbar.ts';

/** Milliseconds after which a sign that something is awaited says too little. */
export const LONG_WAIT = 5000;
const NOTICE_MS = 10_000;

const text = () => translate('Waiting for a connection');
// Found by its tag: code that runs without a page imports this file, too.
const snackbar = () => document.querySelector<Snackbar>('ov-snackbar');

/** Tells the user that the connection is what is missing. */
export function explainWait(): void {
  snackbar()?.showToast(text(), NOTICE_MS);
}

/** Gives what `work` gives, and explains the wait for it when that is long, for as long as it lasts. */
export async function explained<Result>(work: Promise<Result>): Promise<Result> {
  let isExplained = false;
  const wait = setTimeout(() => {
    isExplained = true;
    explainWait();
  }, LONG_WAIT);
  try {
    return await work;
  } finally {
    clearTimeout(wait);
    if (isExplained) snackbar()?.hide(text());
  }
}
