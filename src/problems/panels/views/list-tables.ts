import './list-tables.css';
import { numberText } from '../../../foundation/i18n/number-text.ts';
import { translate, translateContext } from '../../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../../foundation/markup.ts';
import { TACTICS } from '../../problem-kinds.ts';
import { outcomeClass } from '../outcome.ts';
import { note } from '../panel-note.ts';
import type { Mistake, PastAttempt } from '../panel-records.ts';
import { dateAndTime, solvingTime } from './time-texts.ts';

/** A list about a problem, as far as it is known. */
export interface ProblemList<Row> {
  /** Nothing while they are on their way. */
  rows: Row[] | undefined;
  /** How many rows the problem's record has announced. */
  expected: number;
  /** What makes the source game's move numbers of the problem's. */
  moveNumOffset: number;
}

/** More rows than a screen holds need no room kept for them. */
const MOST_BLANK_ROWS = 20;

/** The wrong moves of a problem: how often each was made, and how strong those were who made it. */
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

/** The user's attempts at a problem. Only those at tactics name their mistake. */
export function historyTable({ rows, expected, moveNumOffset }: ProblemList<PastAttempt>): Markup {
  const columns = (rows?.[0]?.problem_type ?? TACTICS.type) === TACTICS.type ? 4 : 3;
  const change = translateContext('problem-history-column', 'Change');
  const headers = [translate('Date'), change, translate('Time'), translate('Mistake')].slice(0, columns);
  const lines = rows?.map((attempt) => {
    const san = attempt.wrong_move?.split('|').at(-1);
    const cells = [
      dateAndTime(new Date(attempt.timestamp)),
      numberText(Number(attempt.rating_change), 1),
      solvingTime(attempt.seconds),
      san ? moveText(Number(attempt.wrong_move_num) + moveNumOffset, attempt.tomove, san) : '',
    ];
    return row(outcomeClass(attempt.correct, attempt.rating_change), cells.slice(0, columns));
  });
  return html`${table('ov-problem-history-table', headers, lines, expected)}${lines?.length === 0 && note(translate('No attempts yet'))}`;
}

/** Without rows it keeps the room that they will take, so that nothing moves when they come. */
function table(classes: string, headers: string[], rows: Markup[] | undefined, expected: number): Markup {
  const blank = (_: unknown, i: number) =>
    html`<tr class="ov-problem-list-blank"><td colspan="${headers.length}">${i === 0 && translate('Loading...')}</td></tr>`;
  const length = Math.min(Math.max(expected, 1), MOST_BLANK_ROWS);
  return html`<table class="${classes} ov-data-table" aria-busy="${String(!rows)}">
    <thead><tr>${headers.map((header) => html`<th scope="col">${header}</th>`)}</tr></thead>
    <tbody>${rows ?? Array.from({ length }, blank)}</tbody>
  </table>`;
}

function row(classes: string, cells: (string | number)[]): Markup {
  return html`<tr class="${classes}">${cells.map((cell) => html`<td>${cell}</td>`)}</tr>`;
}

/** The service writes the pieces' letters in English. */
export function moveText(number: number, side: string | undefined, san: string): string {
  return `${number}${side === 'b' ? '...' : '.'}${san.replace(/[KQRBN]/g, translate)}`;
}
