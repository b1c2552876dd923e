import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { readNumber } from '../../foundation/i18n/read-number.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import { snackbar } from './snackbar.ts';

/** The message for a user who has typed something other than a number. */
export function numberWanted(): string {
  return translateSub('Please enter a number, such as {EXAMPLE}', { EXAMPLE: writeNumber(2.5) });
}

/** Reads a typed number. If it is none, or below `least`, tells the user and returns undefined. */
export function readTypedNumber(typed: string, least = -Infinity): number | undefined {
  const value = readNumber(typed);
  if (value !== undefined && value >= least) return value;
  snackbar.showLongToast(numberWanted());
  return undefined;
}
