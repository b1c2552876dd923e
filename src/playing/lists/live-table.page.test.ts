/*
 * Checks that a table whose rows change doesn't mislead the player: a tap mustn't hit a row that
 * has just slid under the finger, and rows in sight must keep their place when others come or go
 * above them. Each test fills a table from a sorted source, changes the source and then compares
 * taps or positions on the screen. The waits between these steps matter, because rows are drawn
 * later than the source changes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import '../../styles/app.css';
import { TapEvent } from '../../foundation/input/tap.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import { ColumnType } from '../../ui/table/table-def.ts';
import { AvlRowSource } from './avl-row-source.ts';
import { LiveTable, MOVED_MS } from './live-table.ts';

interface Line {
  n: number;
}

/**
 * Destroys the table of the latest test. Until open has made one it does nothing, so the cleanup
 * also works when a test fails before that.
 */
let end = () => {};
afterEach(() => {
  end();
  vi.restoreAllMocks();
});

/** A table of the numbers from 1 to `count` in a page that scrolls, and the numbers whose rows were tapped. */
async function open(count: number, delayCull = false) {
  fill(document.body, trusted('<main class="ov-main" style="height:400px;overflow:auto"><div></div></main>'));
  const main = document.querySelector('main') as HTMLElement;
  const source = new AvlRowSource<Line>((a, b) => a.n - b.n);
  const table = new LiveTable<Line>(main.firstElementChild as HTMLElement, {
    className: 'ov-all-games-table',
    columns: [{ label: 'n', name: 'n', type: ColumnType.NUMERIC_TYPE }],
    source,
    none: 'none',
    delayCull,
  });
  end = () => table.destroy();
  const tapped: number[] = [];
  table.onRowClicked(({ row }) => void tapped.push((row as Line).n));
  source.addAll(Array.from({ length: count }, (_, i) => ({ n: i + 1 })));
  const rows = () => [...main.querySelectorAll<HTMLElement>('.ov-dt-row')];
  await expect.poll(rows).toHaveLength(Math.min(count, 40)); // may take several frames
  // Sends the start of a touch and then the tap to the row that is at this place right now,
  // counted from 0.
  const tap = (place: number) => {
    const row = rows()[place] as HTMLElement;
    row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    row.dispatchEvent(new TapEvent(new MouseEvent('pointerup', { bubbles: true })));
  };
  return { source, main, tapped, rows, tap };
}

/** After this time without scrolling, Safari's page counts as still. */
const STILL_MS = 200;
const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

test('a touch that comes just when the rows have moved means none of them', async () => {
  const { source, tapped, rows, tap } = await open(10);
  const start = performance.now();
  // The clock stands still from here on, so the first taps come at the very moment of the change,
  // however long the drawing takes.
  const now = vi.spyOn(performance, 'now').mockReturnValue(start);
  source.add({ n: 4.5 });
  await expect.poll(rows).toHaveLength(11);
  // The 4.5 is now at place 4 and has pushed the 5 down to place 5, so this tap must not count.
  tap(5);
  expect(tapped).toEqual([]);
  tap(2); // nothing has moved above the new row
  now.mockReturnValue(start + MOVED_MS + 50);
  tap(5);
  expect(tapped).toEqual([3, 5]);
});

test('a long list draws its rows as the player comes near them, and what changes above moves none in sight', async () => {
  const { source, main, rows } = await open(500);
  // One jump to the end isn't enough, as the rows come in portions. The pause lets the scroll
  // event and the next frames run before the end is measured again.
  while (rows().length < 200) {
    main.scrollTop = main.scrollHeight;
    await pause(20);
  }
  main.scrollTop = 4000;
  await pause(STILL_MS);
  const seen = rows().find((row) => row.getBoundingClientRect().top > 100) as HTMLElement;
  const { top } = seen.getBoundingClientRect();
  source.add({ n: 0 });
  source.add({ n: 2.5 });
  await expect.poll(() => rows()[0]?.textContent).toBe('0');
  await pause(50);
  // With 0 digits, toBeCloseTo allows a difference of less than half a pixel.
  expect(seen.getBoundingClientRect().top).toBeCloseTo(top, 0);
});

test('in a browser that does not scroll along, the rows in sight stay, too, even if the first of them leaves', async () => {
  // The table is told that the browser lacks what it asks for, and overflow-anchor below stops a
  // browser that does scroll along. Without both, the browser could keep the rows in place and
  // hide a mistake of the table.
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const { source, main, rows } = await open(40);
  main.style.setProperty('overflow-anchor', 'none');
  main.scrollTop = 800;
  await pause(STILL_MS);
  const [first, second] = rows().filter((row) => row.getBoundingClientRect().top >= 0) as [HTMLElement, HTMLElement];
  const { top } = second.getBoundingClientRect();
  // All 40 rows are drawn, so a row's place in the page is also its index in the source. That
  // holds only until the source changes.
  const leaving = source.getData(rows().indexOf(first)) as Line;
  source.add({ n: 0 });
  source.add({ n: 2.5 });
  source.delete(leaving);
  await expect.poll(() => first.isConnected).toBe(false);
  source.add({ n: 3.5 });
  // The list now begins with 0, 1, 2, 2.5, 3, 3.5, so index 5 shows that the last change has been
  // drawn, too.
  await expect.poll(() => rows()[5]?.textContent).toBe('3.5');
  expect(second.getBoundingClientRect().top).toBeCloseTo(top, 0);
});
