import { dateLocale } from './date-locale.ts';

/** Formats by locale and options. Creating one takes longer than formatting many numbers with it. */
const formats = new Map<string, Intl.NumberFormat>();

/** Formats a number in the user's language, with exactly `decimals` decimals or, without it, up to `maxDecimals`. */
export function numberText(value: number, decimals?: number, maxDecimals = 2): string {
  const isLong = Math.abs(value) >= 10_000; // ratings get no thousands separator
  const key = [dateLocale(), decimals, maxDecimals, isLong].join();
  const format =
    formats.get(key) ??
    new Intl.NumberFormat(dateLocale(), {
      minimumFractionDigits: decimals ?? 0,
      maximumFractionDigits: decimals ?? maxDecimals,
      useGrouping: isLong,
    });
  formats.set(key, format);
  return format.format(value + 0); // turns -0 into 0
}

/** The decimal separator of the user's language, such as ",". */
export function decimalMark(): string {
  return numberText(0.5).charAt(1);
}

/** Formats a number for an input field. `readNumber` reads it back. */
export function writeNumber(value: number | string): string {
  return String(value).replace('.', decimalMark); // passed as a function, because its first call is slow
}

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
