/*
 * Checks how sessions are opened, kept and ended, and how a solver's record follows its session.
 * Each test builds its own store, so none sees another's sessions. Sessions report those they end
 * through a callback, which the tests use to watch for forgotten guests and to hand a guest's
 * record over to a user.
 */
import { expect, test, vi } from 'vitest';
import { playingName } from '../load-data.ts';
import { type Attempt, Solvers } from '../problems/solvers.ts';
import { Store } from '../storage/store.ts';
import { KnownDevices } from './known-devices.ts';
import { type Ended, passing, type Session, Sessions } from './sessions.ts';

const startSessions = (store = new Store(), ended: Ended = () => {}, maxGuests?: number) =>
  new Sessions(store, new KnownDevices(store), ended, maxGuests);

test('no two guests play under one name, nor does a later one under that of an earlier', () => {
  const sessions = startSessions();
  const first = sessions.open().session;
  const names = [playingName(first, undefined), playingName(sessions.start(0, first).session, undefined)];
  // With the first guest and the session that follows his, this makes 502 names. The set drops
  // repeats, so its size falls short if a name occurs twice.
  for (let i = 0; i < 500; i++) names.push(playingName(sessions.open().session, undefined));
  expect(new Set(names).size).toBe(names.length);
});

test('of too many guests those are forgotten who have not been there for longest, but no user', () => {
  const ended: Session[] = [];
  const sessions = startSessions(new Store(), (session) => ended.push(session), 2);
  sessions.start(1);
  const [first, second] = [sessions.open(), sessions.open()];
  // Coming back makes the first guest the more recent of the two. The next guest is the third
  // where two are allowed, and pushes out the second. The user's session is older than theirs, but
  // stays.
  sessions.open(first.sid);
  sessions.open();
  expect(ended).toEqual([second.session]);
});

test('the app follows the language of the phone, also for a new user, until he chooses one', () => {
  const sessions = startSessions();
  const guest = sessions.open('', 'en-GB');
  const { sid, session } = sessions.start(1, guest.session, 'en-GB');
  // Opens the same session three times in a row: German is taken over, an empty list keeps it, and
  // Thai leads to the empty language.
  const langs = ['de-AT,en', '', 'th'].map((languages) => sessions.open(sid, languages).session.lang);
  expect(langs).toEqual(['de_DE', 'de_DE', '']);
  sessions.setLanguage(session, 'fr_FR');
  expect(sessions.open(sid, 'de-AT').session.lang).toBe('fr_FR');
});

test('the app starts with a known session also while the disk is full', () => {
  const write = vi.fn();
  const store = new Store({ read: () => [], write });
  const sessions = startSessions(store);
  const { sid } = store.change(() => sessions.start(1));
  write.mockImplementation(() => {
    throw new Error('full');
  });
  expect(store.change(() => sessions.open(sid)).sid).toBe(sid);
});

test('a visitor without a session can solve problems, but leaves nothing', () => {
  const store = new Store();
  const solvers = new Solvers(store, startSessions(store));
  const visitor = passing();
  solvers.of(visitor).shown.push(7);
  expect(solvers.of(visitor).shown).toEqual([7]);
  expect(Object.keys(store.records('solvers'))).toEqual([]);
});

test('a new user goes on where he was as a guest, but nobody else does', () => {
  const store = new Store();
  // The callback may name solvers before its declaration, because it runs only when a session
  // ends, and by then both exist.
  const sessions = startSessions(store, (session, next) => solvers.forget(session, next));
  const solvers = new Solvers(store, sessions);
  const solveAndLogIn = (rating: number) => {
    const guest = sessions.open().session;
    solvers.record(guest, { n: 1, setId: 1, rating } as Attempt);
    solvers.of(guest).pending[0] = { n: 2, problemId: rating, setId: 1, since: 0, asked: false };
    return solvers.of(sessions.start(1, guest).session);
  };
  expect(solvers.find(1).attempts).toEqual([]); // somebody looks at the new user's statistics before the first login
  const own = { ratings: { 1: 1364 }, attempts: [{ rating: 1364 }], dropped: [{ problemId: 1364 }] };
  expect(solveAndLogIn(1364)).toMatchObject(own);
  // The second guest's 1800 shows up nowhere, because user 1 has a record of his own by now.
  expect(solveAndLogIn(1800)).toMatchObject(own);
  expect(Object.keys(store.records('solvers'))).toEqual(['1']);
});
