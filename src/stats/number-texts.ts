import { numberText } from '../foundation/i18n/number-text.ts';

/** A part of a whole in percent, such as "12.5%". */
export function percentText(part: number, whole: number, decimals = 0): string {
  return `${numberText((100 * part) / whole, decimals)}%`;
}
