/*
 * Tests `Solvers` directly on a `Store` and `Sessions`, without a service. They follow the
 * attempts of guests who sign in, register, stay or solve too much, and check that lists, open
 * problems and counted mistakes agree afterwards. Some tests open the same folder again to see
 * what was really stored, others fill the store by hand in the form of older versions.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { KnownDevices } from '../accounts/known-devices.ts';
import { passing, type Session, Sessions } from '../accounts/sessions.ts';
import { Database } from '../storage/database.ts';
import { Store } from '../storage/store.ts';
import { type Attempt, openProblems, Solvers } from './solvers.ts';

test('the results of a guest who has left are gone, all others stay in their order', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'solvers-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // Shared by all calls of `open`, so the numbers go on after a restart and tell each attempt
  // apart.
  let last = 0;
  const open = () => {
    const store = new Store(new Database(folder));
    // `solvers` is declared only on the next line. That works because the function reads it when a
    // session ends or changes hands, not when it is created.
    const sessions = new Sessions(store, new KnownDevices(store), (session, next) => solvers.forget(session, next));
    const solvers = new Solvers(store, sessions);
    const solve = (...people: Session[]) => {
      for (const person of people) solvers.record(person, { n: ++last, setId: 1, rating: 1500 + last } as Attempt);
    };
    const solvedBy = (person: Session) => solvers.of(person).attempts.map(({ n }) => n);
    const countOf = ({ session }: Entry) => store.list(`attempts of ${session.key}`).length;
    return { store, sessions, solve, solvedBy, countOf };
  };

  const first = open();
  const [leaving, registering, staying] = [1, 2, 3].map(() => first.sessions.open()) as [Entry, Entry, Entry];
  // User 1 gets 1 and 5, the leaving guest 2 and 6, the registering guest 3 and the staying one 4.
  first.solve(passing(1), leaving.session, registering.session, staying.session, passing(1), leaving.session);
  first.sessions.start(1, leaving.session); // signs in to an account that has its own results
  // User 2 has no results yet, so the guest's attempt 3 passes to the account. The next one there
  // is 7.
  first.sessions.start(2, registering.session);
  first.solve(passing(2));
  await first.store.close();

  // Each round opens the folder anew. The first sees what was stored before, then adds 8 for user
  // 1 and 9 for the guest; the second must find these at the end of their lists.
  for (const expected of [
    [[1, 5], [3, 7], [4]],
    [
      [1, 5, 8],
      [3, 7],
      [4, 9],
    ],
  ]) {
    const { store, sessions, solve, solvedBy, countOf } = open();
    const guest = sessions.find(staying.sid) as Session;
    expect([passing(1), passing(2), guest].map(solvedBy)).toEqual(expected);
    // Nothing may remain under the guests' keys, whether their attempts were dropped or went to an
    // account.
    expect([leaving, registering].map(countOf)).toEqual([0, 0]);
    solve(passing(1), guest);
    await store.close();
  }
});

test('a new user is not asked about the problem that they have left to register, but may still solve it', () => {
  const store = new Store();
  const sessions = new Sessions(store, new KnownDevices(store), (session, next) => solvers.forget(session, next));
  const solvers = new Solvers(store, sessions);
  const { session } = sessions.open();
  solvers.of(session).pending[0] = { n: 1, problemId: 7, setId: 1, since: 0, asked: false };
  sessions.start(1, session);
  const user = solvers.of(passing(1));
  // The problem is in the account's open ones, so its result is still accepted, but no longer in
  // `pending`, from where it would be asked again.
  expect(openProblems(user, 0)).toMatchObject([{ n: 1 }]);
  expect(user.pending[0]).toBeUndefined();
});

test('when guests have solved very much, those who have been away longest lose their results', () => {
  const attempt = { type: 0, setId: 1, problemId: 7, wrongMove: 'a2a3|a3', wrongMoveNumber: 1 } as Attempt;
  const store = new Store();
  const sessions = new Sessions(store, new KnownDevices(store), () => {});
  const guests = [1, 2, 3].map(() => sessions.open().session);
  const [first, second, third] = guests as [Session, Session, Session];
  // The last version has kept the attempts of all users together, and older ones also those of guests.
  store.change(() => {
    for (const { key } of guests) store.records('solvers')[key] = { stars: {}, pending: {}, ratings: {} };
    for (const key of [second.key, third.key, '1']) store.list('attempts').push([key, attempt]);
    store.list(`attempts of ${first.key}`).push(attempt);
  });
  // The 4 is the most attempts that guests may have together. User 1's attempt doesn't count
  // towards it.
  const solvers = new Solvers(store, sessions, undefined, 4);
  const counts = () => [passing(1), ...guests].map((person) => solvers.of(person).attempts.length);
  expect(counts()).toEqual([1, 1, 1, 1]);
  const solve = (guest: Session) => store.change(() => solvers.record(guest, attempt));
  solve(first);
  solve(third);
  // After the first guest's attempt the guests have 2 + 1 + 1 = 4, which is still allowed. The
  // third guest's makes 5, so the second, who has solved nothing since, loses the only one, and 2
  // + 0 + 2 = 4 remain.
  expect(counts()).toEqual([1, 2, 0, 2]);
  // The forgotten attempt is taken out of the mistakes as well: 1 + 2 + 0 + 2 = 5.
  expect(solvers.mistakes.at(7)).toMatchObject([{ count: 5 }]);
  const fail = () => {
    solvers.record(second, attempt);
    throw new Error('broken');
  };
  // This attempt goes beyond the limit again, so others would lose theirs. When the change fails,
  // both the attempts and the counted mistakes must be as before.
  expect(() => store.change(fail)).toThrow('broken');
  expect(counts()).toEqual([1, 2, 0, 2]);
  expect(solvers.mistakes.at(7)).toMatchObject([{ count: 5 }]);
});

test('guests who have solved too much in an older version lose their results when somebody solves a problem', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'solvers-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const attempt = { type: 0, setId: 1, problemId: 7, wrongMove: 'a2a3|a3', wrongMoveNumber: 1 } as Attempt;
  // Makes no `Solvers`, so that the older store is closed with its common list just as the test
  // has filled it.
  const open = () => {
    const store = new Store(new Database(folder));
    return { store, sessions: new Sessions(store, new KnownDevices(store), () => {}) };
  };
  const older = open();
  const guests = [1, 2].map(() => older.sessions.open().session) as [Session, Session];
  older.store.change(() => {
    for (const { key } of guests) {
      older.store.records('solvers')[key] = { stars: {}, pending: {}, ratings: {} };
      for (let i = 0; i < 100; i++) older.store.list('attempts').push([key, attempt]);
    }
  });
  await older.store.close();
  const { store, sessions } = open();
  const solvers = new Solvers(store, sessions, undefined, 150);
  store.change(() => solvers.record(guests[1], attempt));
  // The new attempt makes 201, more than the 150 allowed. The first guest's 100 go, and the
  // second, who is solving, keeps 100 + 1.
  expect(guests.map((guest) => solvers.of(guest).attempts.length)).toEqual([0, 101]);
  expect(solvers.mistakes.at(7)).toMatchObject([{ count: 101 }]);
  await store.close();
});

type Entry = ReturnType<Sessions['open']>;
