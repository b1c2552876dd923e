/*
 * Tests how `Store` writes changes, undoes them and tells of them, on a medium that can be full
 * and whose `sync` ends only when a test says so. Changes are made inside `change` or `perform`,
 * or directly on the objects that the store gives out. The tests compare these objects with the
 * rows of the latest write.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Medium, NotSaved, Store } from './store.ts';

/** A medium that is full as long as `isFull` says so, and on which what was written is safe once `settle` is called. */
function start() {
  let settle = () => {};
  const medium = {
    isFull: false,
    rows: [] as string[],
    read: () => [],
    write: (rows: Parameters<Medium['write']>[0]) => {
      if (medium.isFull) throw new Error('full');
      // Each write replaces the rows of the one before, so a test sees exactly what the latest
      // change wrote.
      medium.rows = rows.map(([part, key, text]) => `${part} ${key} ${text}`);
    },
    sync: vi.fn(
      () =>
        new Promise<void>((done) => {
          settle = done;
        }),
    ),
  };
  const store = new Store(medium);
  // `settle` gets a new value at each `sync`, so it is looked up when called. Returned directly,
  // it would remain the function that does nothing.
  return { medium, store, settle: () => settle() };
}

test('only what has changed is written, however deep it stands', async () => {
  const { medium, store } = start();
  const games = store.records<{ moves: { san: string }[] }>('games');
  store.change(() => {
    for (const id of ['a', 'b']) games[id] = { moves: [{ san: 'e4' }] };
  });
  const last = games.b?.moves.at(-1);
  if (last) last.san = 'd4';
  // A change outside `change` is written without being asked for, by the time this microtask has
  // passed.
  await Promise.resolve();
  expect(medium.rows).toEqual(['games b {"moves":[{"san":"d4"}]}']);
});

test('of work that fails, or can’t be written, nothing is left and nothing is told', () => {
  const { medium, store } = start();
  const [running, finished] = [store.records<{ moves: string[] }>('running'), store.records('finished')];
  const [list, counter] = [store.list<string>('list'), store.record('counter', { count: 0 })];
  running.a = { moves: ['e4', 'e5', 'Nf3'] };
  list.push('first');
  const before = JSON.stringify([running, finished, list, counter]);
  const said = vi.fn();
  const work = () => {
    const game = running.a as { moves: string[] };
    // The moves become `d4`, `Nf3`, then the game changes its part and is emptied there. Undoing
    // must restore the array as well as the place of the game.
    game.moves.splice(0, 2, 'd4');
    finished.a = game;
    delete running.a;
    game.moves.length = 0;
    list.push('second');
    counter.count++;
    store.whenSafe(said);
  };
  const broken = () => {
    work();
    throw new Error('broken');
  };
  expect(() => store.change(broken)).toThrow('broken');
  medium.isFull = true;
  expect(() => store.change(work)).toThrow(NotSaved);
  expect(JSON.stringify([running, finished, list, counter])).toBe(before);
  medium.isFull = false;
  store.change(() => running.a?.moves.push('Nc6'));
  // The game belongs to `running` again, although the failed work had moved it to `finished`, and
  // no row of that work is written along with it.
  expect(medium.rows).toEqual(['running a {"moves":["e4","e5","Nf3","Nc6"]}']);
  expect(said).not.toHaveBeenCalled();
});

test('what a message gives to be done after its pause is kept as a whole', async () => {
  const { medium, store } = start();
  const counter = store.record('counter', { count: 0 });
  const wait = () => new Promise((done) => setImmediate(done));
  const broken = async () => {
    await wait();
    return () => {
      counter.count++;
      throw new Error('broken');
    };
  };
  await expect(store.perform(broken)).rejects.toThrow('broken');
  await wait();
  // The function that `broken` returns runs as one change, so its count is undone when it throws.
  // The only row is the one with the initial value of the record.
  expect([counter.count, medium.rows]).toEqual([0, ['single counter {"count":0}']]);
});

test('a message that goes on after a pause is refused when its later changes can’t be written', async () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => logged.mockRestore());
  const { medium, store } = start();
  const counter = store.record('counter', { count: 0 });
  const work = async () => {
    await Promise.resolve();
    medium.isFull = true;
    counter.count++;
  };
  // The work itself ends without an error. What rejects is the writing of the count that it
  // changed after its pause.
  await expect(store.perform(work)).rejects.toThrow(NotSaved);
  expect(counter.count).toBe(0);
});

test('what is told waits for the disk, in its order, and one turn of the disk serves many', async () => {
  const { medium, store, settle } = start();
  const counter = { count: 0 };
  const heard: number[] = [];
  const count = () =>
    store.change(() => {
      // The count is read when the callback runs, not when it is registered. All four changes are
      // made by then, so the first callback gives 4.
      store.whenSafe(() => heard.push(counter.count));
      store.list('counts').push(counter.count++);
    });
  store.whenSafe(() => heard.push(-1));
  for (let i = 0; i < 4; i++) count();
  // Nothing was waiting for the disk when -1 was given, so it was told at once.
  expect(heard).toEqual([-1]);
  settle();
  // The first turn serves only the first change, since the other three came after it had begun,
  // and they share the second. The test must wait for that turn to begin: before, `settle` would
  // still end the first.
  await expect.poll(() => medium.sync).toHaveBeenCalledTimes(2);
  expect(heard).toEqual([-1, 4]);
  settle();
  await expect.poll(() => heard).toHaveLength(5);
  expect(medium.sync).toHaveBeenCalledTimes(2);
});
