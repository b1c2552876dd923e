import './list-tables.css';
import { moveNumber, translateSan } from '../../../chess/notation/numbered-move.ts';
import { numberText } from '../../../foundation/i18n/number-text.ts';
import { translate, translateContext } from '../../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../../foundation/markup.ts';
import { TACTICS } from '../../problem-kinds.ts';
import { outcomeClass, spokenOutcome } from '../outcome.ts';
import { note } from '../panel-note.ts';
import type { Mistake, PastAttempt } from '../panel-records.ts';
import { dateAndTime, solvingTime } from './time-texts.ts';

/** The data for a list about a problem. */
export interface ProblemList<Row> {
  /** Undefined while loading. */
  rows: Row[] | undefined;
  /** The number of rows according to the problem's record. */
  expected: number;
  /** What to add to the problem's move numbers to get those of the source game. */
  moveNumOffset: number;
}

/** So many blank rows fill the screen. A list that is loading needs no more. */
const MAX_BLANK_ROWS = 20;

/** The wrong moves of a problem: how often each was made, and the average ratings of those who made it. */
export function mistakesTable({ rows, expected, moveNumOffset }: ProblemList<Mistake>): Markup {
  const headers = [translate('Move'), translate('Total'), translate('Blitz'), translate('Std.'), translate('Mixed')];
  const lines = rows?.map((mistake, i) => {
    const move = moveText(mistake.move_num + moveNumOffset, mistake.to_move, mistake.movepgn);
    const averages = (['blitz', 'standard', 'mixed'] as const).map((set) => {
      const count = Number(mistake[`${set}_number_ratings`]);
      return count ? Math.trunc(mistake[`${set}_total_rating`] / count) : '-';
    });
    const isFirst = i > 0 && rows[i - 1]?.move_num !== mistake.move_num;
    return row(isFirst ? 'ov-problem-mistakes-first-of-number' : '', [move, mistake.number_mistakes, ...averages]);
  });
  return html`${table('ov-problem-mistakes-table ov-table-striped', headers, lines, expected)}${lines?.length === 0 && note(translate('No mistakes yet'))}`;
}

/** The user's attempts at a problem. Only tactics have a column for the mistake, and guests have no rating. */
export function historyTable(list: ProblemList<PastAttempt>, isGuest: boolean): Markup {
  const { rows, expected, moveNumOffset } = list;
  const isTactics = (rows?.[0]?.problem_type ?? TACTICS.type) === TACTICS.type;
  const shown = <Cell>(date: Cell, change: Cell, time: Cell, mistake: Cell) => [
    date,
    ...(isGuest ? [] : [change]),
    time,
    ...(isTactics ? [mistake] : []),
  ];
  const change = translateContext('problem-history-column', 'Change');
  const headers = shown(translate('Date'), change, translate('Time'), translate('Mistake'));
  const lines = rows?.map((attempt) => {
    const san = attempt.wrong_move?.split('|').at(-1);
    const cells = shown<Markup | string>(
      html`${dateAndTime(new Date(attempt.timestamp))}${spokenOutcome(attempt.correct)}`,
      numberText(Number(attempt.rating_change), 1),
      solvingTime(attempt.seconds),
      san ? moveText(Number(attempt.wrong_move_num) + moveNumOffset, attempt.tomove, san) : '',
    );
    return row(outcomeClass(attempt.correct, isGuest ? 0 : attempt.rating_change), cells);
  });
  return html`${table(`ov-problem-history-table${isGuest ? '' : ' ov-rated-attempts'}`, headers, lines, expected)}${lines?.length === 0 && note(translate('No attempts yet'))}`;
}

/** A table. While `rows` is undefined, blank rows keep the room, so that nothing moves when the rows load. */
function table(classes: string, headers: string[], rows: Markup[] | undefined, expected: number): Markup {
  const blank = (_: unknown, i: number) =>
    html`<tr class="ov-problem-list-blank"><td colspan="${headers.length}">${i === 0 && translate('Loading...')}</td></tr>`;
  const length = Math.min(Math.max(expected, 1), MAX_BLANK_ROWS);
  return html`<table class="${classes} ov-data-table" aria-busy="${String(!rows)}">
    <thead><tr>${headers.map((header) => html`<th scope="col">${header}</th>`)}</tr></thead>
    <tbody>${rows ?? Array.from({ length }, blank)}</tbody>
  </table>`;
}

function row(classes: string, cells: (Markup | string | number)[]): Markup {
  return html`<tr class="${classes}">${cells.map((cell) => html`<td>${cell}</td>`)}</tr>`;
}

/** A move with its number. */
export function moveText(number: number, side: string | undefined, san: string): string {
  return moveNumber(number, side !== 'b') + translateSan(san);
}
