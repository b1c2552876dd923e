/*
 * Checks which rows of a long source a window passes on to its table. Animation frames go into a
 * queue that the tests empty by hand, so no browser is needed. The window's events are applied to
 * a plain array, as a table would do it, and the tests compare this array and the number of events
 * with what they expect.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { AvlRowSource } from './avl-row-source.ts';
import { RowWindow } from './row-window.ts';

interface Line {
  n: number;
}

let frames: (() => void)[] = [];
beforeEach(() => {
  frames = [];
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => frames.push(run));
  vi.stubGlobal('cancelAnimationFrame', () => {});
});
afterEach(() => vi.unstubAllGlobals());
/**
 * Empties the queue before it runs the entries, so a frame that one of them requests waits for the
 * next call.
 */
const nextFrame = () => {
  for (const run of frames.splice(0)) run();
};

/** Creates a window of 1000 rows. `table` has the rows that a table would show. */
function open() {
  const source = new AvlRowSource<Line>((a, b) => a.n - b.n);
  const rows = new RowWindow(source);
  const told = { added: 0, deleted: 0 };
  const table: Line[] = [];
  rows.on('added', ({ row, previous }) => {
    told.added++;
    table.splice(previous ? table.indexOf(previous as Line) + 1 : 0, 0, row as Line);
  });
  rows.on('deleted', ({ row }) => {
    told.deleted++;
    table.splice(table.indexOf(row as Line), 1);
  });
  const lines = Array.from({ length: 1000 }, (_, n) => ({ n }));
  source.addAll(lines.toReversed());
  while (frames.length > 0) nextFrame();
  // Draws everything that is pending and returns the totals since the window was created, so the
  // first 40 rows are included.
  const changes = (): number[] => {
    while (frames.length > 0) nextFrame();
    return Object.values(told).splice(0);
  };
  return { source, rows, table, lines, changes };
}

test('a table gets the first rows, and more when the player has come near the last one', () => {
  const { source, rows, table, lines, changes } = open();
  expect(table).toEqual(lines.slice(0, 40));
  rows.grow();
  expect([changes(), table]).toEqual([[50, 0], lines.slice(0, 50)]);
  // Sorting starts again with 40 rows, hence 50 + 40 = 90. It fires no deleted events for the old
  // rows, so they remain in the array, which is therefore not compared here.
  rows.setSortFunction((a, b) => b.n - a.n, 'DESC');
  expect([changes()[0], source.getLength()]).toEqual([90, 1000]);
});

test('of rows that come and go elsewhere it hears nothing', () => {
  const { source, table, lines, changes } = open();
  for (const line of lines.slice(500)) source.delete(line);
  for (const line of lines.slice(500)) source.add({ n: line.n });
  expect(changes()).toEqual([40, 0]);
  const [first, second] = lines as [Line, Line];
  // The 0 leaves, 1.5 comes, and the 1 becomes 700 and drops out of the window. That leaves 1.5
  // and the 39 rows from 2 to 40.
  source.delete(first);
  source.add({ n: 1.5 });
  second.n = 700;
  source.update(second);
  changes();
  expect(table.map(({ n }) => n)).toEqual([1.5, ...lines.slice(2, 41).map(({ n }) => n)]);
});
