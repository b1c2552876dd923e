import type { Listener } from './tracking.ts';

/** A history: items are only added at the end, and never change. */
export type List<Item> = readonly Item[] & {
  push(item: Item): number;
  /** Calls `add` for all items, including later ones, and `takeBack` for the last one if it could not be saved. */
  follow(add: (item: Item) => void, takeBack: (item: Item) => void): void;
  /**
   * Indexes all items, including later ones. `entryOf` returns the key and the value for an item. Returns the function
   * that finds the values of a key.
   */
  index<Key, Value>(entryOf: (item: Item) => [Key, Value] | undefined): (key: Key) => readonly Value[];
};

/**
 * How many items of a list share a row of the database. With one each, reading takes four times as long. With 64, it is
 * hardly faster, but each new item needs twice the space in the log, because those before it in its row are written again.
 */
const ITEMS_PER_ROW = 32;

/** The key of the row that holds the item at a place. It says where the row begins, as in "64+". */
export const rowOf = (place: number, lastRow: number): string =>
  `${Math.max(lastRow, place - (place % ITEMS_PER_ROW))}+`;

/** The items of a list that share a row. */
export function itemsIn<Item>(items: readonly Item[], row: string): Item[] {
  const start = Number.parseInt(row, 10);
  return items.slice(start, start - (start % ITEMS_PER_ROW) + ITEMS_PER_ROW);
}

/** The keys of rows for several items. Older versions have given each item a row of its own. */
const SHARED = /^\d+\+$/;

/** The items in a row of a list, or the record in a row of records. */
export const readRow = <Item>(key: string, value: unknown): Item[] =>
  SHARED.test(key) ? (value as Item[]) : [value as Item];

/**
 * Reads the items of a list from its rows. If only the last row is given, the other items are missing, but have their
 * places. `lastRow` is the place at which the row begins that takes the next item, unless it is full.
 */
export function readItems<Item>(rows: Iterable<[key: string, value: unknown]>): { items: Item[]; lastRow: number } {
  const items: Item[] = [];
  let lastRow = 0;
  for (const [key, value] of rows) {
    lastRow = Number.parseInt(key, 10);
    items.length = lastRow;
    for (const item of readRow<Item>(key, value)) items.push(item);
    if (!SHARED.test(key)) lastRow = items.length;
  }
  return { items, lastRow };
}

/**
 * Returns a function that sums up histories, such as those of all solvers, and looks at each item only once. `given` is
 * what else a sum depends on, such as a time zone. If it changes, the sum begins anew.
 */
export function tally<Item, Sum, Given = undefined>(
  start: (given?: Given) => Sum,
  add: (sum: Sum, item: Item, place: number) => void,
): (items: readonly Item[], given?: Given) => Sum {
  const known = new WeakMap<readonly Item[], { sum: Sum; given?: Given; count: number; last?: Item }>();
  return (items, given) => {
    let state = known.get(items);
    // Items that could not be saved have been removed from the end.
    if (!state || state.given !== given || state.last !== items[state.count - 1]) {
      state = { sum: start(given), given, count: 0 };
      known.set(items, state);
    }
    for (const item of items.slice(state.count)) {
      add(state.sum, item, state.count++);
      state.last = item;
    }
    return state.sum;
  };
}

/**
 * Turns an array into a list. `listenerOf` returns the listener for the item that comes to a place. `pin` is called when
 * somebody follows the list, which must then stay in memory.
 */
export function growingList<Item>(
  items: Item[],
  listenerOf: (place: number) => Listener,
  pin: () => void = () => {},
): List<Item> {
  const followers: { add(item: Item): void; takeBack(item: Item): void }[] = [];
  const follow: List<Item>['follow'] = (add, takeBack) => {
    pin();
    for (const item of items) add(item);
    followers.push({ add, takeBack });
  };
  const push = (item: Item) => {
    const { length } = items;
    for (const { add } of followers) add(item);
    listenerOf(length)(() => {
      items.length = length;
      for (const { takeBack } of followers) takeBack(item);
    });
    items[length] = item;
    return items.length;
  };
  const index = (entryOf: (item: Item) => [unknown, unknown] | undefined) => {
    const groups = new Map<unknown, unknown[]>();
    const groupOf = (key: unknown) => {
      const group = groups.get(key) ?? [];
      groups.set(key, group);
      return group;
    };
    const add = (item: Item) => {
      const entry = entryOf(item);
      if (entry) groupOf(entry[0]).push(entry[1]);
    };
    const takeBack = (item: Item) => {
      const entry = entryOf(item);
      if (entry) groupOf(entry[0]).pop();
    };
    follow(add, takeBack);
    return groupOf;
  };
  return Object.defineProperties(items, {
    push: { value: push },
    follow: { value: follow },
    index: { value: index },
  }) as unknown as List<Item>;
}
