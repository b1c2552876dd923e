/*
 * Turns the figures of calendar days into text: a total, a list of lines in words, and the markup
 * that describes one day. Days come in with seconds and counts of correct and wrong answers, and
 * `describeDay` hands each problem set of a day to `describeGroup`, which formats score, rating
 * change and performance. Nothing is kept between calls. Days or sets without attempts never reach
 * a division by zero.
 */
import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { colon, translate, translatePlural } from '../../foundation/i18n/translate.ts';
import { decodeHtmlText, html, type Markup } from '../../foundation/markup.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { TimeDisplay } from '../../foundation/time/time-display.ts';
import { parseDateTime } from '../../foundation/util/dates.ts';
import { ProblemSetCatalog } from '../catalogues.ts';
import type { CalendarDay, DayFigures } from './calendar-days.ts';

const LONG_NAME = 25;

/** "17/20 85% - 3 hours" */
export function totalsText(days: readonly CalendarDay[]): string {
  const sum = (name: 'seconds' | 'correct' | 'wrong') => days.reduce((total, day) => total + day[name], 0);
  // Rounds to whole hours: 5400 seconds are 1.5 hours and give 2, while 1700 seconds give 0.
  const hours = Math.round(sum('seconds') / 3600);
  const time = translatePlural('{NUM_HOURS} hour', '{NUM_HOURS} hours', hours, { NUM_HOURS: String(hours) });
  const [correct, done] = [sum('correct'), sum('correct') + sum('wrong')];
  return done ? `${correct}/${done} ${Math.round((100 * correct) / done)}% - ${time}` : time;
}

/** Describes what was solved on each day; in a year, in each month. */
export function daysInWords(days: readonly CalendarDay[], isYearly = false): string[] {
  // Days whose names are equal add up, which is how a year's days become months: each day in
  // January 2026 has the key "January 2026". A Map keeps the order of insertion, so the lines
  // follow the order of `days`.
  const parts = new Map<string, { correct: number; done: number }>();
  const form: Intl.DateTimeFormatOptions = { month: 'long', [isYearly ? 'year' : 'day']: 'numeric' };
  for (const { day, correct, wrong } of days) {
    if (correct + wrong === 0) continue;
    const name = parseDateTime(day).toLocaleDateString(dateLocale(), form);
    const sum = parts.get(name) ?? { correct: 0, done: 0 };
    parts.set(name, { correct: sum.correct + correct, done: sum.done + correct + wrong });
  }
  return [...parts].map(([name, { correct, done }]) => `${name}${colon()}${correct}/${done}`);
}

/** What was solved on a day, by problem sets. */
export function describeDay(day: CalendarDay | undefined, isYearly = false): Markup {
  if (!day) return html``;
  const dateOnly = { noTimeOfDay: true, truncateTimeIfFarAway: true };
  const date = TimeDisplay.getSmartCalendarTime(parseDateTime(day.day), serviceTime(), dateOnly);
  const entries = [...day.byGroup].map(
    ([group, figures], i) => html`${i > 0 && html`<br>`}${describeGroup(group, figures)}`,
  );
  return html`${isYearly && html`${date}<br>`}${translate('Minutes')}${colon()}${Math.round(day.seconds / 60)}<br>${entries.length > 0 && html`<hr class="ov-chart-tooltip-rule">`}${entries}`;
}

/** "Standard: 17/20 85% +12 (Perf: 1530)" */
export function describeGroup(group: string, figures: DayFigures): Markup {
  // A group that the catalogue doesn't know is shown by its own key.
  const set = ProblemSetCatalog.problemSetsById[group];
  const name = set ? (decodeHtmlText(set.problem_set_name) ?? '') : group;
  // The counts can arrive as strings, and `'2' + 1` would give "21" instead of 3.
  const [correct, wrong] = [Number(figures.sum_correct), Number(figures.sum_wrong)];
  const done = correct + wrong;
  if (done === 0) return html`${wrapped(name)}${colon()}`;
  // The rating is a sum over days, so 3060 over 2 days gives 1530. A missing or zero `total_days`
  // counts as 1.
  const performance = Number(figures.perf_prob_rating ?? 0) / (figures.total_days || 1);
  // Cuts towards zero, 12.7 to 12, and turns NaN into 0. The sign below looks at the uncut figure,
  // so -0.4 reads "0" without a plus.
  const change = Math.trunc(figures.sum_rating_change) || 0;
  const score = `${correct}/${done} ${Math.round((100 * correct) / done)}%`;
  return html`${wrapped(name)}${colon()}${score} ${figures.sum_rating_change >= 0 && '+'}${change} (${translate('Perf')}${colon()}${performance ? performance.toFixed(0) : '-'})`;
}

/** Breaks a long name between its words. */
function wrapped(name: string): Markup {
  if (name.length <= LONG_NAME) return html`${name}`;
  let letters = 0;
  // `letters` runs on from word to word and leaves out the spaces. Words of 10, 9 and 8 letters
  // count 10, 19, 27, so the break follows the third and the count starts again.
  return html`${name.split(' ').map((word, i) => {
    letters += word.length;
    const isEnough = letters >= LONG_NAME;
    if (isEnough) letters = 0;
    return html`${i > 0 && ' '}${word}${isEnough && html`<br>`}`;
  })}`;
}
