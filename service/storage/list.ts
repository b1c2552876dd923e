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

/** Turns an array into a list. `listenerOf` returns the listener for the item that comes to a place. */
export function growingList<Item>(items: Item[], listenerOf: (place: number) => Listener): List<Item> {
  const followers: { add(item: Item): void; takeBack(item: Item): void }[] = [];
  const follow: List<Item>['follow'] = (add, takeBack) => {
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
