import { englishForms } from '../i18n/english.ts';
import { decimalMark, numberText } from '../i18n/number-text.ts';
import { translate, translatePlural } from '../i18n/translate.ts';
import { roundDecimal } from '../util/numbers.ts';
import { DAY, HOUR, MINUTE, SECOND, YEAR } from './units.ts';

/** The form of a clock's text. */
export interface ClockFaceOptions {
  /** "2.5 d" in place of "2.5 days". */
  short?: boolean;
  /** Shows parts of a second during the last ten. */
  fraction?: boolean;
  /** "00:01:05" in place of "01:05". */
  hours?: boolean;
  /** "01:02:05" in place of "01:02m". */
  seconds?: boolean;
}

/** "01:05" as a clock shows it, "00:09.5" near the end, "2.5 days" for long games. */
export function clockFace(milliseconds: number | null | undefined, options?: ClockFaceOptions): string {
  const [time, fraction] = clockFaceParts(milliseconds, options);
  return time + fraction;
}

/** A clock's text up to the whole seconds, and the rest, such as ".5". */
export function clockFaceParts(
  milliseconds: number | null | undefined,
  { short = false, fraction = true, hours = false, seconds = false }: ClockFaceOptions = {},
): [time: string, fraction: string] {
  if (typeof milliseconds !== 'number' || Number.isNaN(milliseconds)) return ['--:--', ''];
  const digits = fraction ? fractionDigits(milliseconds) : 0;
  const unit = digits ? 10 ** (3 - digits) : 1;
  // Rounded before it is split: 9.96 seconds are 10.0, not 9.0.
  const time = Math.round(Math.max(milliseconds, 0) / unit) * unit;
  const long = time >= DAY ? longTime(time, short) : '';
  if (long) return [long, ''];
  const two = (value: number) => String(Math.floor(value)).padStart(2, '0');
  const minutes = two((time % HOUR) / MINUTE);
  const rest = `:${two((time % MINUTE) / SECOND)}`;
  if (time >= HOUR) return [`${two(time / HOUR)}:${minutes}${seconds ? rest : translate('m')}`, ''];
  const parts = digits ? `${decimalMark()}${String((time % SECOND) / unit).padStart(digits, '0')}` : '';
  return [(hours ? '00:' : '') + minutes + rest, parts];
}

const tenths = (value: number) => roundDecimal(value, 1);

function longTime(time: number, short: boolean): string {
  if (time < YEAR) {
    const days = tenths(Math.floor(time / DAY) + Math.floor((time % DAY) / HOUR) / 24);
    const [one, many] = short
      ? englishForms('{NUMBER_DAYS} d', '{NUMBER_DAYS} d')
      : englishForms('{NUMBER_DAYS} day', '{NUMBER_DAYS} days');
    return translatePlural(one, many, days, { NUMBER_DAYS: numberText(days, 1) });
  }
  const years = tenths(Math.floor(time / YEAR) + Math.floor((time % YEAR) / DAY) / 365);
  const [one, many] = short
    ? englishForms('{NUMBER_YEARS} y', '{NUMBER_YEARS} y')
    : englishForms('{NUMBER_YEARS} year', '{NUMBER_YEARS} years');
  return translatePlural(one, many, years, { NUMBER_YEARS: numberText(years, 1) });
}

function fractionDigits(milliseconds: number): number {
  if (milliseconds <= 0 || milliseconds > 10 * SECOND) return 0;
  return milliseconds < 100 ? 3 : milliseconds < SECOND ? 2 : 1;
}
