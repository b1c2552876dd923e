import type { Listener } from './tracking.ts';

/** A history: items are only added at its end, and never change. */
export type List<Item> = readonly Item[] & {
  push(item: Item): number;
  /** Sorts all items, also later ones, by what `entryOf` gives for them. Gives the way to find them by their key. */
  index<Key, Value>(entryOf: (item: Item) => [Key, Value] | undefined): (key: Key) => readonly Value[];
};

/**
 * Gives the way to sum up histories, such as those of all solvers, that looks at each item only once. What else a sum depends
 * on, such as a time zone, is `given`: when that has changed, it begins anew.
 */
export function tally<Item, Sum, Given = undefined>(
  start: (given?: Given) => Sum,
  add: (sum: Sum, item: Item, place: number) => void,
): (items: readonly Item[], given?: Given) => Sum {
  const known = new WeakMap<readonly Item[], { sum: Sum; given?: Given; count: number; last?: Item }>();
  return (items, given) => {
    let state = known.get(items);
    // What could not be saved has been taken away from the end.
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

/** Makes a list of the items that it begins with. `listenerOf` gives who hears of the item that comes to a place. */
export function growingList<Item>(items: Item[], listenerOf: (place: number) => Listener): List<Item> {
  /** Each sorts an item in, and gives the group to which it has come. */
  const indexes: ((item: Item) => unknown[] | undefined)[] = [];
  return Object.defineProperties(items, {
    push: {
      value: (item: Item) => {
        const { length } = items;
        const groups = indexes.map((sortIn) => sortIn(item));
        listenerOf(length)(() => {
          items.length = length;
          for (const group of groups) group?.pop();
        });
        items[length] = item;
        return items.length;
      },
    },
    index: {
      value: (entryOf: (item: Item) => [unknown, unknown] | undefined) => {
        const groups = new Map<unknown, unknown[]>();
        const groupOf = (key: unknown) => {
          const group = groups.get(key) ?? [];
          groups.set(key, group);
          return group;
        };
        const sortIn = (item: Item) => {
          const entry = entryOf(item);
          const group = entry && groupOf(entry[0]);
          group?.push(entry?.[1]);
          return group;
        };
        items.forEach(sortIn);
        indexes.push(sortIn);
        return groupOf;
      },
    },
  }) as unknown as List<Item>;
}
