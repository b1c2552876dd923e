import type { StatsAggregate } from '../../src/stats/tables/summary-formats.ts';

/** A figure that sums up many rows. They come one by one, because all together may be too many for the memory. */
export interface Figure<Row> {
  add(row: Row, userId: number): void;
  result(): number | null | undefined;
  /** What has been added so far, as it can be stored. */
  sum(): number[];
  /** Adds what `sum` of the same figure has returned for other rows. */
  join(sum: readonly number[]): void;
}

/** Figures by the names that the app has for them. */
export type FigureTable<Row> = Readonly<Record<string, Figure<Row>>>;

/** Reads what a user's row adds to a figure: one number, several, or none. */
type Read<Row> = (row: Row, userId: number) => number | readonly number[] | null | undefined;

function figure<Row>(
  read: Read<Row>,
  add: (value: number) => void,
  others: Pick<Figure<Row>, 'result' | 'sum' | 'join'>,
): Figure<Row> {
  return {
    add(row, userId) {
      const values = read(row, userId);
      if (typeof values === 'number') add(values);
      else if (values) values.forEach(add);
    },
    ...others,
  };
}

export function total<Row>(read: Read<Row>): Figure<Row> {
  let sum = 0;
  const add = (value: number) => {
    sum += value;
  };
  return figure(read, add, { result: () => sum, sum: () => [sum], join: ([other = 0]) => add(other) });
}

/** Null if no row has a number, as for all following figures. */
export function average<Row>(read: Read<Row>): Figure<Row> {
  let sum = 0;
  let count = 0;
  const add = (value: number) => {
    sum += value;
    count++;
  };
  return figure(read, add, {
    result: () => (count > 0 ? sum / count : null),
    sum: () => [sum, count],
    join([otherSum = 0, otherCount = 0]) {
      sum += otherSum;
      count += otherCount;
    },
  });
}

export const highest = <Row>(read: Read<Row>): Figure<Row> => extreme(read, Math.max);
export const lowest = <Row>(read: Read<Row>): Figure<Row> => extreme(read, Math.min);

function extreme<Row>(read: Read<Row>, choose: (a: number, b: number) => number): Figure<Row> {
  let found: number | null = null;
  const add = (value: number) => {
    found = choose(found ?? value, value);
  };
  return figure(read, add, {
    result: () => found,
    sum: () => (found === null ? [] : [found]),
    join: (others) => others.forEach(add),
  });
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
    sum: () => (found === null ? [] : [least, found]),
    join([place = Number.POSITIVE_INFINITY, value = 0]) {
      if (place >= least) return;
      least = place;
      found = value;
    },
  };
}

/** The number that occurs most often. */
export function commonest<Row>(read: Read<Row>): Figure<Row> {
  return counted(read, (counts) => [...counts].reduce((a, b) => (b[1] > a[1] ? b : a))[0]);
}

/** The number in the middle. For numbers that repeat, such as the plies of a game. */
export function median<Row>(read: Read<Row>): Figure<Row> {
  return counted(read, medianOf);
}

/** The number in the middle of numbers that are given with how often they occur. Null if there are none. */
export function medianOf(counts: Iterable<[number: number, count: number]>): number | null {
  const rising = [...counts].sort(([a], [b]) => a - b);
  if (rising.length === 0) return null;
  const last = rising.reduce((sum, [, count]) => sum + count, 0) - 1;
  return (numberAt(rising, last >> 1) + numberAt(rising, (last + 1) >> 1)) / 2;
}

/** The number at a place of a list that has its numbers together with how often they occur. */
function numberAt(list: [number: number, count: number][], place: number): number {
  let passed = 0;
  for (const [number, count] of list) {
    passed += count;
    if (passed > place) return number;
  }
  return Number.NaN;
}

/** `choose` gets how often each number occurs. It is only called if there are any. */
export function counted<Row>(
  read: Read<Row>,
  choose: (counts: ReadonlyMap<number, number>) => number | null,
): Figure<Row> {
  const counts = new Map<number, number>();
  const add = (value: number, count = 1) => void counts.set(value, (counts.get(value) ?? 0) + count);
  return figure(read, (value) => add(value), {
    result: () => (counts.size > 0 ? choose(counts) : null),
    sum: () => [...counts].flat(),
    join(others) {
      for (let i = 0; i < others.length; i += 2) add(others[i] as number, others[i + 1]);
    },
  });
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
