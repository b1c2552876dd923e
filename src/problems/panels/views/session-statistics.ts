/*
 * Turns the results of a session into two pieces of markup: a summary bar and a table of totals
 * and averages. Both exported functions are given the whole list, keep no state between calls, and
 * deal with an empty list before anything else, because the shares computed further down divide by
 * its length. The bars are built from percentages, the table rows from sums and averages that are
 * formatted last.
 */
import './session-statistics.css';
import '../../../ui/notices/tooltip.ts';
import { numberText } from '../../../foundation/i18n/number-text.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../../foundation/markup.ts';
import { outcomeClass } from '../outcome.ts';
import { note } from '../panel-note.ts';
import type { SessionResultPoint } from '../panel-records.ts';

type Results = readonly SessionResultPoint[];

/** In the performance, a solved problem counts as its rating plus this, a failed one as its rating minus this. */
const PERFORMANCE_SPAN = 400;
/** For the cells of the bars, in percent. */
const MIN_WIDTH_FOR_LABEL = 10;

/**
 * A bar with the shares of wrong results, of right ones that cost rating, and of other right ones. The number of right
 * results follows.
 */
export function sessionHeader(results: Results): Markup {
  if (results.length === 0) return html`${translate('Session Stats')}`;
  // The order of this array is the order of the cells. Each result is matched by the class that
  // `outcomeClass` gives it, so these strings must stay equal to what that function returns. With
  // 2 wrong, 1 right at a loss and 5 other right results, the widths are 25, 12.5 and 62.5.
  const cells = ['ov-wrong', 'ov-correct-lost-rating', 'ov-correct'].map((outcome) => {
    const width = percent(results, ({ correct, change }) => outcomeClass(correct, change) === outcome);
    return barCell(outcome, width);
  });
  const right = results.filter(({ correct }) => correct).length;
  return html`<span class="ov-session-summary">
    <span class="ov-session-bar ov-session-summary-bar" role="img" aria-label="${translate('Percentage right/wrong for session')}" data-tooltip>${cells}</span>
    <span class="ov-session-summary-correct-done">${right}/${results.length}</span>
  </span>`;
}

/** The sums and averages of a session. An average leaves out results that lack its number. */
export function sessionTable(results: Results): Markup {
  if (results.length === 0) return note(translate('No problems done in this session yet'));
  // A result without a change counts as 0 here, while the averages below skip missing numbers.
  const change = sum(results.map((result) => result.change ?? 0));
  const tone = change > 0 ? 'ov-correct-text' : change < 0 ? 'ov-wrong-text' : '';
  // A right answer at 1500 counts as 1900 and a wrong one at 1600 as 1200, which averages 1550. A
  // missing rating stays undefined so that `average` can drop it; adding to it would give NaN and
  // spoil the whole average.
  const performances = results.map(({ problem_rating: rating, correct }) =>
    rating === undefined ? undefined : rating + (correct ? PERFORMANCE_SPAN : -PERFORMANCE_SPAN),
  );
  const ratings = results.map((result) => result.problem_rating);
  const times = results.map((result) => result.seconds);
  return html`<table class="ov-session-summary-table ov-data-table">
    <thead><tr><th colspan="2">${translate('Session Stats')}</th></tr></thead>
    <tbody>${[
      row(translate('Total change'), translate('Total rating change'), numberText(change, 1), tone),
      row(translate('Performance'), translate('Performance rating'), average(performances)),
      row(translate('Av Problem'), translate('Average problem rating'), average(ratings)),
      row(translate('Av Time'), translate('Average solving time'), average(times)),
      row(
        translate('Speed'),
        translate('Problems solved faster/slower than average time for all solvers'),
        speedBar(results),
      ),
    ]}</tbody>
  </table>`;
}

function row(label: string, tooltip: string, value: Markup | string, classes = ''): Markup {
  return html`<tr><td class="ov-mobile-tooltip" aria-label="${tooltip}" data-tooltip>${label}</td><td class="${classes}">${value}</td></tr>`;
}

function speedBar(results: Results): Markup {
  // Equal times count as fast. If either time is undefined, `Number` gives NaN, the comparison is
  // false, and the result lands in the slow share.
  const fast = percent(results, ({ seconds, av_seconds }) => Number(seconds) <= Number(av_seconds));
  // The slow share is the remainder, so the two widths fill the bar.
  const cells = [barCell('ov-wrong', 100 - fast, translate('Slow')), barCell('ov-correct', fast, translate('Fast'))];
  return html`<span class="ov-session-bar ov-session-bar-speed">${cells}</span>`;
}

function barCell(classes: string, width: number, title?: string): Markup {
  // The width keeps its fraction and only the label is rounded, so labels may not add up to 100:
  // 12.5 reads 13% and 62.5 reads 63%. A cell of exactly 10 percent gets no number.
  return html`<span class="${classes}" style="width:${width}%"${title && html` title="${title}"`}>${width > MIN_WIDTH_FOR_LABEL && `${Math.round(width)}%`}</span>`;
}

/**
 * Needs a list that isn't empty, since 0 / 0 would put NaN into the width.
 */
function percent(results: Results, counts: (result: SessionResultPoint) => boolean): number {
  return (100 * results.filter(counts).length) / results.length;
}

function average(values: (number | undefined)[]): string {
  // Only undefined is dropped; a 0 still counts. The values 20, undefined and 40 average 30.
  const known = values.filter((value) => value !== undefined);
  return known.length ? numberText(sum(known) / known.length, 1) : '-';
}

/**
 * The starting value 0 lets an empty list sum to 0, where `reduce` would otherwise throw.
 */
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
