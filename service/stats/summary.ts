import type { StatsAggregate } from '../../src/stats/tables/summary-formats.ts';

/** A figure that sums up many rows. They come one by one, because all together may be too many for the memory. */
export interface Figure<Row> {
  add(row: Row, userId: number): void;
  result(): number | null | undefined;
}

/** Figures by the names that the app has for them. */
export type FigureTable<Row> = Readonly<Record<string, Figure<Row>>>;

/** Reads what a user's row adds to a figure: one number, several, or none. */
type Read<Row> = (row: Row, userId: number) => number | readonly number[] | null | undefined;

function figure<Row>(read: Read<Row>, add: (value: number) => void, result: Figure<Row>['result']): Figure<Row> {
  return {
    add(row, userId) {
      const values = read(row, userId);
      if (typeof values === 'number') add(values);
      else if (values) values.forEach(add);
    },
    result,
  };
}

export function total<Row>(read: Read<Row>): Figure<Row> {
  let sum = 0;
  const add = (value: number) => {
    sum += value;
  };
  return figure(read, add, () => sum);
}

/** Null if no row has a number, as for all following figures. */
export function average<Row>(read: Read<Row>): Figure<Row> {
  let sum = 0;
  let count = 0;
  const add = (value: number) => {
    sum += value;
    count++;
  };
  return figure(read, add, () => (count > 0 ? sum / count : null));
}

export const highest = <Row>(read: Read<Row>): Figure<Row> => extreme(read, Math.max);
export const lowest = <Row>(read: Read<Row>): Figure<Row> => extreme(read, Math.min);

function extreme<Row>(read: Read<Row>, choose: (a: number, b: number) => number): Figure<Row> {
  let found: number | null = null;
  const add = (value: number) => {
    found = choose(found ?? value, value);
  };
  return figure(read, add, () => found);
}

/** What `read` finds in the row with the lowest `order`. Rows without an order don't count. */
export function ofLowest<Row>(
  order: (row: Row, userId: number) => number | undefined,
  read: (row: Row, userId: number) => number,
): Figure<Row> {
  let least = Number.POSITIVE_INFINITY;
  let found: number | null = null;
  return {
    add(row, userId) {
      const place = order(row, userId) ?? Number.POSITIVE_INFINITY;
      if (place >= least) return;
      least = place;
      found = read(row, userId);
    },
    result: () => found,
  };
}

/** The number that occurs most often. */
export function commonest<Row>(read: Read<Row>): Figure<Row> {
  return counted(read, (counts) => [...counts].reduce((a, b) => (b[1] > a[1] ? b : a))[0]);
}

/** The number in the middle. For numbers that repeat, such as the plies of a game. */
export function median<Row>(read: Read<Row>): Figure<Row> {
  return counted(read, (counts) => {
    const rising = [...counts].sort(([a], [b]) => a - b);
    const last = rising.reduce((sum, [, count]) => sum + count, 0) - 1;
    return (numberAt(rising, last >> 1) + numberAt(rising, (last + 1) >> 1)) / 2;
  });
}

/** The number at a place of a list that has each number only once, together with how often it occurs. */
function numberAt(list: [number: number, count: number][], place: number): number {
  let passed = 0;
  for (const [number, count] of list) {
    passed += count;
    if (passed > place) return number;
  }
  return Number.NaN;
}

/** `choose` gets how often each number occurs. */
function counted<Row>(read: Read<Row>, choose: (counts: ReadonlyMap<number, number>) => number): Figure<Row> {
  const counts = new Map<number, number>();
  const add = (value: number) => void counts.set(value, (counts.get(value) ?? 0) + 1);
  return figure(read, add, () => (counts.size > 0 ? choose(counts) : null));
}

export function addRow<Row>(figures: FigureTable<Row>, row: Row, userId: number): void {
  for (const name in figures) figures[name]?.add(row, userId);
}

/** The figures over all rows that were added. Undefined if there were none. */
export function resultsOf<Row>(figures: FigureTable<Row>): StatsAggregate | undefined {
  const results = Object.fromEntries(Object.entries(figures).map(([name, each]) => [name, each.result()]));
  return results.agg_count ? results : undefined;
}

/** The figures over some rows of a user. */
export function summarize<Row>(
  rows: readonly Row[],
  userId: number,
  figures: FigureTable<Row>,
): StatsAggregate | undefined {
  for (const row of rows) addRow(figures, row, userId);
  return resultsOf(figures);
}
