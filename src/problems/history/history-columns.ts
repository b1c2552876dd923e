import { numberText } from '../../foundation/i18n/number-text.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, plainText } from '../../foundation/markup.ts';
import { TimeDisplay } from '../../foundation/time/time-display.ts';
import { SORT_ASCENDING, SORT_DESCENDING, type SortDirection } from '../../ui/table/data-source.ts';
import { ColumnType, type TableColumn } from '../../ui/table/table-def.ts';
import { outcomeClass, spokenOutcome } from '../panels/outcome.ts';
import { moveText } from '../panels/views/list-tables.ts';
import { problemAddress } from '../problem-address.ts';
import { ENDGAMES, TACTICS } from '../problem-kinds.ts';

/** A row of "get-problems-history-result": one attempt at a tactic or an endgame. */
export interface HistoryRow {
  attempt_num: number;
  /** Milliseconds since the epoch, or a date as text. */
  timestamp: number | string;
  prob_id: number;
  problem_type: number;
  prob_rating: number;
  /** The set in which the attempt counted. */
  problem_set_name: string;
  /** Whether `problem_set_name` is escaped with HTML entities. */
  name_escaped?: boolean;
  /** The average time of all users. */
  av_seconds: number;
  seconds: number;
  seconds_after_firstmove: number;
  /** The user's rating after the attempt. */
  user_rating: number;
  rating_change: number;
  correct: boolean;
  /** Long algebraic form, "|" and SAN; empty when there was none. */
  wrong_move: string | null;
  wrong_move_num: number | null;
  /** The side that made the wrong move: "w" or "b". */
  tomove: string;
}

/** The columns of the solving history. On a phone the style sheet places some of them by their names. */
export function historyColumns(): TableColumn[] {
  const seconds = (label: string, name: keyof HistoryRow, className?: string) => ({
    ...column(label, name, SORT_DESCENDING),
    type: ColumnType.SECONDS_TYPE,
    ...(className && { className }),
  });
  return [
    {
      ...column('#', 'attempt_num'),
      render: (number, { correct, rating_change }: HistoryRow, _column, rowClasses) => {
        rowClasses.push(outcomeClass(correct, rating_change));
        return html`${String(number)}${spokenOutcome(correct)}`;
      },
    },
    {
      ...column(translate('Date'), 'timestamp'),
      render: (_time, { timestamp }: HistoryRow) => TimeDisplay.createHtml(new Date(timestamp)),
    },
    { ...column(translate('Prob #'), 'prob_id'), render: (_id, row: HistoryRow) => problemLink(row) },
    { ...column(translate('Rating'), 'prob_rating'), type: ColumnType.NUMERIC_TYPE, rounding: 1 },
    { ...column(translate('Type'), 'problem_set_name'), render: (_name, row: HistoryRow) => setName(row) },
    seconds(translate('Av time'), 'av_seconds'),
    seconds(translate('Time'), 'seconds'),
    seconds(translate('After first'), 'seconds_after_firstmove', 'ov-problems-history-after-first'),
    {
      ...column(translate('User rating'), 'user_rating', SORT_DESCENDING),
      render: (rating, { rating_change }: HistoryRow) =>
        `${numberText(Number(rating), 1)} (${changeText(Number(rating_change))})`,
    },
    {
      ...column(translate('Mistake'), 'wrong_move', SORT_DESCENDING),
      render: (_move, row: HistoryRow) => mistakeText(row),
    },
  ];
}

function column(label: string, name: keyof HistoryRow, defaultDirection: SortDirection = SORT_ASCENDING) {
  return { label, name, sortable: { defaultDirection } };
}

function problemLink({ problem_type, prob_id }: HistoryRow) {
  const kind = problem_type === TACTICS.type ? TACTICS : ENDGAMES;
  return html`<a class="ov-mobile-route-link" href="${problemAddress(kind, prob_id, true)}">${prob_id}</a>`;
}

function setName({ problem_set_name: name, name_escaped }: HistoryRow): string {
  return translate(name_escaped ? plainText(name) : name);
}

/** The change with its sign. A small gain gets two decimals, so that it doesn't look like 0. */
function changeText(change: number): string {
  const text = numberText(change, change > 0 && change < 0.06 ? 2 : 1);
  return change > 0 ? `+${text}` : text;
}

/** "31.Kg2"; empty when no move was wrong. */
function mistakeText({ wrong_move, wrong_move_num, tomove }: HistoryRow): string {
  const [, san, ...more] = (wrong_move ?? '').split('|');
  return san === undefined || more.length > 0 ? '' : moveText(Number(wrong_move_num), tomove, san);
}
