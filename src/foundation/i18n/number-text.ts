import { dateLocale } from './date-locale.ts';

/** Making one takes longer than writing many numbers with it. */
const formats = new Map<string, Intl.NumberFormat>();

/** A number as the user's language writes it, with exactly so many decimals or, without `decimals`, with at most `most`. */
export function numberText(value: number, decimals?: number, most = 2): string {
  const isLong = Math.abs(value) >= 10_000; // ratings have no mark between their thousands
  const key = [dateLocale(), decimals, most, isLong].join();
  const format =
    formats.get(key) ??
    new Intl.NumberFormat(dateLocale(), {
      minimumFractionDigits: decimals ?? 0,
      maximumFractionDigits: decimals ?? most,
      useGrouping: isLong,
    });
  formats.set(key, format);
  return format.format(value + 0); // -0 is 0
}
