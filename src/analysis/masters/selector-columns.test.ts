/*
 * Checks the columns of the master game list by calling their own render and sort functions,
 * without building a table. A base entry is overridden field by field, its cell is turned into
 * markup text, and a pattern picks out the part to compare. The order tests take rows in their
 * expected order, rearrange them and sort them both ways. The locale is set before any cell is
 * rendered, since the expected dates and decimal commas are German.
 */
import { expect, test } from 'vitest';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import { SORT_ASCENDING, SORT_DESCENDING, type SortDirection } from '../../ui/table/data-source.ts';
import { sortRows } from '../../ui/table/sorting.ts';
import type { GtmGameListEntry } from './records.ts';
import { selectorColumns } from './selector-columns.ts';

const GAME: GtmGameListEntry = {
  playgm_id: 1234,
  last_played: '',
  av_score: 0.734,
  white_name: 'Kasparov',
  black_name: 'Topalov',
  play_as_colour: 'w',
  game_date: '1999.01.??',
  result: '1-0',
  opening_name: 'Pirc Defence',
  av_move_rating: 1850.9,
  num_moves: 44,
  pending_count: 0,
  completed_count: 0,
  created: 1,
};

const columnOf = (name: string) => selectorColumns().find((column) => column.name === name) ?? expect.unreachable();
const cell = (name: string, game: Partial<GtmGameListEntry>) => {
  const [row, column] = [{ ...GAME, ...game }, columnOf(name)];
  return String(column.render?.(row[name as keyof GtmGameListEntry], row, column, [], {}));
};

setDateLocale('de');
const DAY = '1.5.2024';
/**
 * The two captures are joined by a comma in the expected text. Only the first button of the cell
 * is matched, the small one.
 */
const BUTTON = /data-id="([^"]+)" tooltip="([^"]+)"/;
const TITLE = /title="([^"]+)"/;

test.each<[string, Partial<GtmGameListEntry>, string, RegExp?]>([
  ['last_played', {}, '-'],
  ['last_played', { last_played: '2024-05-01 10:00:00' }, `${DAY} (7,3)`],
  ['last_played', { last_played: '2024-05-01T12:00:00', av_score: '1.1' }, `${DAY} (11,0)`],
  ['opening_name', { opening_name: 'A:B::C' }, 'A, B, C'],
  ['av_move_rating', {}, '1850'],
  ['white_name', {}, 'Kasparov', /as-name">(\w+)/],
  ['white_name', { play_as_colour: 'b' }, 'Topalov', /as-name">(\w+)/],
  ['white_name', {}, '1999-01', TITLE],
  ['white_name', { title: 'Pearl', content_title: 'Attacks', site: 'Wijk' }, 'Pearl : Attacks : 1999-01, Wijk', TITLE],
  ['white_name', { game_date: '"><img>.1.1' }, '&quot;&gt;&lt;img&gt;-1-1', TITLE],
  ['action', {}, 'playgmGameId-1234,Play game: Kasparov – Topalov', BUTTON],
  ['action', { completed_count: 2 }, 'replayPlaygmGameId-1234,Replay game: Kasparov – Topalov', BUTTON],
  [
    'action',
    { completed_count: 2, pending_count: 1 },
    'resumePlaygmGameId-1234,Resume game: Kasparov – Topalov',
    BUTTON,
  ],
])('the cell %s of %j says %j', (name, game, text, part = /(.*)/) => {
  // A pattern that finds nothing gives undefined, which fails the comparison. An unescaped quote
  // in the hostile date would make `TITLE` miss in this way.
  expect(part.exec(cell(name, game))?.slice(1).join()).toBe(text);
});

const bySide = (play_as_colour: string, white_name: string, black_name: string) => ({
  play_as_colour,
  white_name,
  black_name,
});
const byProgress = (pending_count: number, completed_count: number, content_num: number, created: number) => ({
  pending_count,
  completed_count,
  content_num,
  created,
});

// Rows stand in ascending order. "Karpov" and "karpov" must compare as equal, so that Short comes
// before Timman. In the other list, the book numbers 9 and 8 show that progress outranks the
// book's order, and 5 before 4 that newer games come first.
test.each<[string, Partial<GtmGameListEntry>[]]>([
  ['white_name', [bySide('b', 'tal', 'anand'), bySide('w', 'Karpov', 'Short'), bySide('b', 'Timman', 'karpov')]],
  [
    'action',
    [
      byProgress(1, 0, 9, 1),
      byProgress(0, 3, 8, 1),
      byProgress(0, 0, 1, 1),
      byProgress(0, 0, 2, 5),
      byProgress(0, 0, 2, 4),
    ],
  ],
])('the column %s has its own order, and the reverse of it', (name, games) => {
  const sorted = (direction: SortDirection) => {
    const { sortable } = columnOf(name);
    // Starts with the third row, so the input is in neither of the two expected orders.
    const rows = [...games.slice(2), ...games.slice(0, 2)];
    sortRows(rows, typeof sortable === 'object' ? sortable.sortFunction : null, direction);
    return rows;
  };
  expect(sorted(SORT_ASCENDING)).toEqual(games);
  expect(sorted(SORT_DESCENDING)).toEqual([...games].reverse());
});
