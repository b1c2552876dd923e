import { translate } from '../../foundation/i18n/translate.ts';
import type { Snackbar } from './snackbar.ts';

/** Milliseconds after which a sign that something is awaited says too little. */
export const LONG_WAIT = 5000;
const NOTICE_MS = 10_000;

// Found by its tag: code that runs without a page imports this file, too.
const snackbar = () => document.querySelector<Snackbar>('ov-snackbar');

/** Tells the user that the connection is what is missing. Gives the words. */
export function explainWait(): string {
  const text = translate('Waiting for a connection');
  snackbar()?.showToast(text, NOTICE_MS);
  return text;
}

/** Gives what `work` gives, and explains the wait for it when that is long, for as long as it lasts. */
export async function explained<Result>(work: Promise<Result>): Promise<Result> {
  let explanation = '';
  const wait = setTimeout(() => {
    explanation = explainWait();
  }, LONG_WAIT);
  try {
    return await work;
  } finally {
    clearTimeout(wait);
    if (explanation) snackbar()?.hide(explanation); // by now the texts may be those of another language
  }
}
