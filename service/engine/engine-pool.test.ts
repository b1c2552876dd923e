/*
 * Tests how the pool shares its engines among users, with fake engines and tasks that last until a
 * test ends them. `ask` hands tasks to the pool under short names. Once the pool gives a task an
 * engine, its `work` stores a function under that name, and calling this through `end` finishes
 * the task. So the stored names tell who has an engine at the moment.
 */
import { getEventListeners } from 'node:events';
import { expect, test } from 'vitest';
import { EnginePool } from './engine-pool.ts';
import type { EngineProcess } from './engine-process.ts';

/** Lets all who can go on do so. */
const settle = () => new Promise((done) => setImmediate(done));

/** A pool with named users, who are told apart by the first letter of their tasks. */
class Club {
  readonly started: (() => void)[] = [];
  readonly pool = new EnginePool((ended) => {
    this.started.push(ended);
    return { close: ended, ready: Promise.resolve() } as unknown as EngineProcess;
  });
  readonly log: string[] = [];
  private readonly _users: Record<string, object> = {};
  /**
   * A map keeps the order of insertion, so `working` lists the tasks in the order in which they
   * got their engines.
   */
  private readonly _ends = new Map<string, () => void>();
  private readonly _signals = new Map<string, AbortController>();

  /** Begins tasks such as "anna1 bert1 bert2!"; one with a "!" ends only by itself. */
  async ask(names: string, safeMs?: number): Promise<void> {
    for (const text of names.split(' ')) {
      const name = text.replace('!', '');
      const initial = name.charAt(0);
      const owner = this._users[initial] ?? {};
      this._users[initial] = owner;
      const life = new AbortController();
      this._signals.set(name, life);
      const work = () => new Promise<void>((end) => this._ends.set(name, end));
      const giveWay = () => {
        this.log.push(name);
        this.end(name);
      };
      // Not awaited, because a task may run or wait until a later step of the test. With a "!" the
      // name differs from the text, and the pool gets no `giveWay` to call.
      void this.pool.use({ owner, work, signal: life.signal, safeMs, ...(text === name && { giveWay }) });
    }
    await settle();
  }

  end(name: string): void {
    this._ends.get(name)?.();
    this._ends.delete(name);
  }

  leave(name: string): void {
    this._signals.get(name)?.abort();
  }

  get working(): string {
    return [...this._ends.keys()].join(' ');
  }
}

// The user with the most engines loses his oldest task, and among equals the oldest task goes. In
// the fourth case bert1 makes room for anna2. Then anna and bert have two each, so anna1, the
// oldest, makes room for emil1. In the fifth, bert can't give way to himself, and anna need not,
// since he has three already.
test.each([
  ['anna1 bert1 carl1 dora1', 'emil1', 'bert1 carl1 dora1 emil1'],
  ['anna1 bert1 bert2 carl1', 'emil1', 'anna1 bert2 carl1 emil1'],
  ['anna1 bert1 bert2 bert3', 'bert4', 'anna1 bert2 bert3 bert4'],
  ['anna1 bert1 bert2 bert3', 'anna2 emil1', 'bert2 bert3 anna2 emil1'],
  ['anna1 bert1! bert2! bert3!', 'bert4', 'anna1 bert1 bert2 bert3'],
  ['anna1 bert1! bert2! bert3!', 'carl1', 'bert1 bert2 bert3 carl1'],
  ['anna1! bert1! carl1! dora1!', 'emil1', 'anna1 bert1 carl1 dora1'],
])('of %s, with %s waiting, these work: %s', async (first, then, working) => {
  const club = new Club();
  await club.ask(first);
  await club.ask(then);
  await settle();
  expect(club.working).toBe(working);
});

test('who waits gets the next free engine in turn, and who gives up waiting gets none', async () => {
  const club = new Club();
  await club.ask('anna1! bert1! carl1! dora1!');
  await club.ask('emil1! fritz1! gerd1!');
  club.leave('emil1');
  club.end('carl1');
  await settle();
  expect(club.working).toBe('anna1 bert1 dora1 fritz1');
  club.end('anna1');
  await settle();
  expect(club.working).toBe('bert1 dora1 fritz1 gerd1');
});

test('whoever works for long gives way in the end, and those who began lately do not', async () => {
  const club = new Club();
  await club.ask('anna1 bert1', 50);
  await club.ask('carl1 dora1', 100_000);
  await club.ask('emil1');
  expect(club.working).toBe('anna1 bert1 carl1 dora1');
  // Anna and bert are both past their 50 ms by then, but one engine is enough for emil, so only
  // the older task ends.
  await expect.poll(() => club.working).toBe('bert1 carl1 dora1 emil1');
});

test('engines are used again, and one that has died is replaced', async () => {
  const club = new Club();
  const { signal } = new AbortController();
  const seen: EngineProcess[] = [];
  const use = () =>
    club.pool.use({
      owner: club,
      signal,
      work: async (engine) => void seen.push(engine),
    });
  club.pool.prepare(2);
  club.pool.prepare(2);
  await use();
  await use();
  expect([club.started.length, seen[0] === seen[1]]).toEqual([2, true]);
  // Reports the end of both engines, the idle one too, so the next use has to start a third.
  for (const end of club.started) end();
  await use();
  expect([club.started.length, seen[2] === seen[1]]).toEqual([3, false]);
  // A signal can outlive many tasks, so listeners left on it would pile up.
  expect(getEventListeners(signal, 'abort')).toEqual([]);
  club.pool.close();
});
