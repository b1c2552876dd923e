/*
 * Tests which parts of a store stay in memory, by forcing garbage collection and then looking at
 * which parts the medium was asked for again. `start` fills a store and forgets its parts, and its
 * helpers look a part up at each call, so that they don't keep it alive themselves. A test that
 * wants a part to stay must hold something of it or follow it.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import { Memory, NotSaved, Store } from './store.ts';

setFlagsFromString('--expose-gc');
/**
 * The flag adds `gc` only to contexts that are made after it was set, so the function is taken
 * from a new one.
 */
const collectGarbage: () => void = runInNewContext('gc');

class CountingMemory extends Memory {
  /** The names of the parts that were read. (A spy would also keep the values in memory.) */
  reads: string[] = [];

  override read(name: string) {
    this.reads.push(name);
    return super.read(name);
  }
}

/** A store that keeps nothing that nobody uses, with the game "a" and a list. */
async function start() {
  const medium = new CountingMemory();
  // With a limit of 0, a part leaves the list of the latest as soon as it enters it, and only a
  // weak reference remains.
  const store = new Store(medium, 0);
  const games = () => store.records<{ moves: string[] }>('games');
  const movesOfA = () => games().a?.moves as string[];
  const list = () => store.list<number>('list');
  store.change(() => {
    games().a = { moves: ['e4'] };
    for (let i = 0; i < 100; i++) list().push(i);
  });
  await forget();
  medium.reads = [];
  return { medium, store, movesOfA, list };
}

/** The parts that were used are only free after the current turn. */
async function forget(): Promise<void> {
  await nextTurn();
  collectGarbage();
}

test('a part is forgotten when nobody uses it, and read again with its changes', async () => {
  const { medium, store, movesOfA, list } = await start();
  const size = store.sizeOf('games');
  // The size is that of the row's JSON alone, 16 characters here and 21 once `,"e5"` has come.
  // Names and the extra size count only towards the limit.
  expect(size).toBe('{"moves":["e4"]}'.length);
  await forget();
  store.change(() => movesOfA().push('e5') && list().push(100));
  await forget();
  expect([movesOfA(), list().length, list().at(-1)]).toEqual([['e4', 'e5'], 101, 100]);
  expect(store.sizeOf('games')).toBe(size + ',"e5"'.length);
  // The first `sizeOf` reads the games, the change reads both parts, and so does the look at the
  // result. The last `sizeOf` comes in the same turn, and finds the games still there.
  expect(medium.reads).toEqual(['games', 'games', 'list', 'games', 'list']);
});

test('whoever holds an object in a part has the same as all others', async () => {
  const { medium, store, movesOfA } = await start();
  const held = movesOfA();
  // The news that the older objects are gone comes after the part has been read again.
  await forget();
  await nextTurn();
  store.change(() => movesOfA().push('e5'));
  store.change(() => held.push('Nf3'));
  expect(movesOfA()).toBe(held);
  vi.spyOn(medium, 'write').mockImplementationOnce(() => {
    throw new Error('full');
  });
  expect(() => store.change(() => held.push('Nc6'))).toThrow(NotSaved);
  await forget();
  // The refused move is taken out of the same array that `held` refers to, so its holder sees the
  // undoing, too.
  expect([held, movesOfA()]).toEqual(Array(2).fill(['e4', 'e5', 'Nf3']));
  expect(medium.reads).toEqual(['games']);
});

test('a change that can’t be saved is gone when its part is read again', async () => {
  const { medium, store, movesOfA, list } = await start();
  const write = vi.spyOn(medium, 'write').mockImplementation(() => {
    throw new Error('full');
  });
  expect(() => store.change(() => movesOfA().push('e5') && list().push(100))).toThrow(NotSaved);
  expect(() => store.change(() => store.deleteList('list'))).toThrow(NotSaved);
  expect([movesOfA(), list().length]).toEqual([['e4'], 100]);
  write.mockRestore();
  await forget();
  store.change(() => list().push(100));
  await forget();
  expect([movesOfA(), Array.from(list())]).toEqual([['e4'], Array.from({ length: 101 }, (_, i) => i)]);
});

test('a list that somebody follows stays in memory', async () => {
  const { store, list } = await start();
  const heard = vi.fn();
  store.list('list').follow(heard, () => {});
  await forget();
  // The new list object would have no followers if the list had been read again. `heard` has
  // already got 0 to 99 from `follow`, so only the last call counts.
  store.change(() => list().push(100));
  expect(heard).toHaveBeenLastCalledWith(100);
});

test('empty parts with long names are forgotten, too', async () => {
  const medium = new CountingMemory();
  const store = new Store(medium, 10_000);
  for (const name of ['short', 'long'.repeat(5000)]) {
    for (let i = 0; i < 2; i++) {
      store.records(name);
      await forget();
    }
  }
  // An empty part counts its name and 1000 more: 1005 for the short one, which stays below 10,000,
  // but 21,000 for the long one, which is dropped and read twice.
  expect(medium.reads.map((name) => name.slice(0, 5))).toEqual(['short', 'longl', 'longl']);
});
