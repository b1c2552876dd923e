import { afterEach, expect, test } from 'vitest';
import '../../styles/app.css';
import { TapEvent } from '../../foundation/input/tap.ts';
import { fill, trusted } from '../../foundation/markup.ts';
import { ColumnType } from '../../ui/table/table-def.ts';
import { AvlRowSource } from './avl-row-source.ts';
import { LiveTable, MOVED_MS } from './live-table.ts';

interface Line {
  n: number;
}

let end = () => {};
afterEach(() => end());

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
  await pause(100);
  const rows = () => [...main.querySelectorAll<HTMLElement>('.ov-dt-row')];
  const tap = (place: number) => {
    const row = rows()[place] as HTMLElement;
    row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
    row.dispatchEvent(new TapEvent(new MouseEvent('pointerup')));
  };
  return { source, main, tapped, rows, tap };
}

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

test('a touch that comes just when the rows have moved means none of them', async () => {
  const { source, tapped, rows, tap } = await open(10);
  source.add({ n: 4.5 });
  await expect.poll(rows).toHaveLength(11);
  tap(5);
  expect(tapped).toEqual([]);
  tap(2); // nothing has moved above the new row
  await pause(MOVED_MS + 50);
  tap(5);
  expect(tapped).toEqual([3, 5]);
});

test('a long list draws its rows as the player comes near them, and what changes above moves none in sight', async () => {
  const { source, main, rows } = await open(500);
  await expect.poll(rows).toHaveLength(40);
  while (rows().length < 200) {
    main.scrollTop = main.scrollHeight;
    await pause(20);
  }
  main.scrollTop = 4000;
  await pause(50);
  const seen = rows().find((row) => row.getBoundingClientRect().top > 100) as HTMLElement;
  const { top } = seen.getBoundingClientRect();
  source.add({ n: 0 });
  source.add({ n: 2.5 });
  await expect.poll(() => rows()[0]?.textContent).toBe('0');
  await pause(50);
  expect(seen.getBoundingClientRect().top).toBeCloseTo(top, 0);
});
