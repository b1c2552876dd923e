import { numberText } from './number-text.ts';

/**
 * Reads a number that a user has typed; undefined if it is none. Both "." and "," are read as the decimal separator,
 * because not every keyboard has the one of the user's language. But "1.500" is 1500 in German, which groups thousands
 * like that.
 */
export function readNumber(typed: string): number | undefined {
  // Keyboards also have full-width and other scripts' digits, no-break spaces and other minus signs.
  const text = typed
    .normalize('NFKC')
    .trim()
    .replace(/\p{Nd}/gu, digitValue)
    .replace('٫', '.')
    .replace(/^[\u2212\p{Pd}]/u, '-');
  const mark = numberText(10_000).charAt(2);
  const thousands = new RegExp(`^([+-]?[1-9]\\d{0,2})((?:[ ${mark}]\\d{3})+)(?!\\d)`);
  const plain = text.replace(thousands, (_, first: string, groups: string) => first + groups.replace(/\D/g, ''));
  return /^[+-]?(\d+[.,]?\d*|[.,]\d+)$/.test(plain) ? Number(plain.replace(',', '.')) : undefined;
}

/** Each script has its ten digits in a row. The character code of its "0" ends with 0 or 6 in hexadecimal form. */
function digitValue(digit: string): string {
  const code = digit.codePointAt(0) as number;
  const place = code % 16;
  return String(/\p{Nd}/u.test(String.fromCodePoint(code - place)) ? place : place - 6);
}
