import { dateLocale } from '../foundation/i18n/date-locale.ts';

/** A number as the user's language writes it. Ratings have no mark between their thousands. */
export function numberText(value: number, decimals?: number): string {
  const digits = { minimumFractionDigits: decimals ?? 0, maximumFractionDigits: decimals ?? 2 };
  return value.toLocaleString(dateLocale(), { ...digits, useGrouping: Math.abs(value) >= 10_000 });
}

/** The share of a whole, such as "12.5%". */
export function percentText(part: number, whole: number, decimals = 0): string {
  return `${numberText((100 * part) / whole, decimals)}%`;
}
