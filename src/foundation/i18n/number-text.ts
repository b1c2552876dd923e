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

/** "," where the user's language writes "2,5". */
export function decimalMark(): string {
  return numberText(0.5).charAt(1);
}

/** A number as it stands in a field for typing. `readNumber` undoes it. */
export function writeNumber(value: number | string): string {
  return String(value).replace('.', decimalMark); // looked for only if needed: the first time it takes long
}

/**
 * Reads what a user has typed as a number; nothing when it is none. Point and comma both begin the decimals, for not
 * every keyboard has the sign of the user's language, unless the language groups thousands so: "1.500" in German.
 */
export function readNumber(typed: string): number | undefined {
  const text = typed.normalize('NFKC').trim().replace('\u2212', '-'); // wide digits, hard blanks and the printed minus
  const mark = numberText(10_000).charAt(2);
  const thousands = new RegExp(`^([+-]?[1-9]\\d{0,2})((?:[ ${mark}]\\d{3})+)(?!\\d)`);
  const plain = text.replace(thousands, (_, first: string, groups: string) => first + groups.replace(/\D/g, ''));
  return /^[+-]?(\d+[.,]?\d*|[.,]\d+)$/.test(plain) ? Number(plain.replace(',', '.')) : undefined;
}
