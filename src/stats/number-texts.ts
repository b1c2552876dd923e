import { numberText } from '../foundation/i18n/number-text.ts';

/** The share of a whole, such as "12.5%". */
export function percentText(part: number, whole: number, decimals = 0): string {
  return `${numberText((100 * part) / whole, decimals)}%`;
}
