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
