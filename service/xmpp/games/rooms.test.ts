/*
 * Plays whole games through the switchboard, with rooms, ratings and store working together as in
 * the service. `enter` gives a connection of a user, which sends stanzas and returns what came
 * back. A restart is a second `openRooms` on the same store, and fake timers let days pass in
 * between. The tests cover clocks, vacations, chat, draw offers, and changes that the store could
 * not keep.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { NotSaved, Store } from '../../storage/store.ts';
import { PlayerRatings, speedOf } from '../people/player-ratings.ts';
import { Switchboard } from '../switchboard.ts';
import { enter } from '../test-caller.ts';
import { Rooms } from './rooms.ts';

// A fake clock jumps by days, which the real function takes for the sleep of the computer.
vi.mock('../../awake-time.ts', () => ({ awakeTime: () => Date.now() / 1000 }));

const TERMS = { initTime: 300, perMoveTime: 0, maxTime: 0, rated: false };
const ROOM = 'g1@gameroom.play.localhost';

/**
 * With the store of earlier rooms, this acts as a restart of the service. Without one, each test
 * begins with no games, so its first game is g1, as `ROOM` expects. The rooms are closed after the
 * test, so that their timers don't outlive it.
 */
function openRooms(store = new Store()) {
  const switchboard = new Switchboard();
  const rooms = new Rooms(store, new PlayerRatings(store), switchboard, () => {});
  switchboard.open('gameroom', rooms);
  onTestFinished(() => rooms.close());
  return { rooms, switchboard, store };
}

test('a clock keeps what it has run when the service ends, and stands still until it is back', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rooms, store, switchboard } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  const ann = enter(switchboard, 'ann', ROOM);
  ann.take(`<presence to="${ROOM}/ann"/>`);
  for (const move of ['e2e4', 'e7e5']) {
    const game = rooms.gamesOf('ann')[0];
    game?.play(game.toMove, move, '');
  }
  vi.advanceTimersByTime(10_000);
  rooms.close();
  ann.leave();
  // A timer left over from the closed rooms could still change the game during the hour that
  // follows.
  expect(vi.getTimerCount()).toBe(0);
  vi.advanceTimersByTime(3_600_000);
  // White was to move and had used 10 of 300 seconds. The hour without a service costs nothing.
  expect(openRooms(store).rooms.gamesOf('ann')[0]?.timeLeft('white')).toBe(290);
});

test('a user who began a game as a guest keeps their rating', () => {
  const { rooms, store } = openRooms();
  store.records('player-ratings')['ann@localhost'] = { [speedOf(TERMS)]: { rating: 1800, done: 9 } };
  rooms.start('guest1', 'bob', TERMS);
  // The game began with a guest, so the rating of 1800 can only come into its record with this
  // step.
  rooms.handOver('guest1', 'ann');
  expect(rooms.gamesOf('ann')[0]?.record.ratings).toEqual({ white: 1800, black: 1500 });
});

test('a crash of the service gives the player to move only some seconds back', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rooms, store } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  const [game] = rooms.gamesOf('ann');
  for (const move of ['e2e4', 'e7e5']) game?.play(game.toMove, move, '');
  vi.advanceTimersByTime(105_000);
  // The first rooms were never closed, so nothing was written at the end. White had used 105
  // seconds, which would leave 195. The 200 show that the stored clock lags by 5 seconds.
  expect(openRooms(store).rooms.gamesOf('ann')[0]?.timeLeft('white')).toBe(200);
});

test.each([
  ['while the service runs', false],
  ['while it is stopped', true],
])('a vacation ends with its allowance for the year %s, and then the opponent can win', (_, isStopped) => {
  // Months count from 0, so this is 5 March. The year matters, because the allowance belongs to
  // it.
  vi.useFakeTimers({ now: new Date(2026, 2, 5) });
  onTestFinished(() => void vi.useRealTimers());
  const days = (count: number) => vi.advanceTimersByTime(count * 86_400_000);
  let { rooms, store, switchboard } = openRooms();
  rooms.start('ann', 'bob', { ...TERMS, initTime: 7 * 86_400 });
  const [game] = rooms.gamesOf('ann');
  for (const move of ['e2e4', 'e7e5']) game?.play(game.toMove, move, '');
  enter(switchboard, 'ann', 'gameroom.play.localhost')('<vacation type="vacation" state="start"/>');
  // One of the 30 days of vacation is left after this.
  days(29);
  if (isStopped) {
    rooms.close();
    days(60);
    ({ rooms, store, switchboard } = openRooms(store));
  }
  const bob = enter(switchboard, 'bob', 'gameroom.play.localhost');
  // The vacation goes on while the service is stopped, so after 60 more days it is over. In the
  // running service it still has a day to go.
  expect(bob('<games my_games="True"/>').includes('white_vacation')).toBe(!isStopped);
  days(2);
  if (!isStopped) expect(bob()).toContain('<vacation type="vacation" user="ann" state="end">');
  // White has seven days on the clock, which stood still during the vacation. The two days before
  // and these seven are more than enough to use them up.
  days(7);
  expect(bob()).toContain('reason="out-of-time"');
  const status = () => enter(switchboard, 'ann', 'gameroom.play.localhost')('<vacation/>');
  expect(status()).toMatch(/type="Vacation" time="0"/);
  expect(status()).not.toContain('<active');
  // It is the next year by now, and the full 30 days are there again.
  days(300);
  expect(status()).toContain(`type="Vacation" time="${30 * 86_400}"`);
});

test.each([
  ['sleeps each night', false],
  ['plays at a service that runs only in the evening', true],
])('a long game ends when its first move never comes, also if a player %s', (_, isStopped) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const hours = (count: number) => vi.advanceTimersByTime(count * 3_600_000);
  let { rooms, store, switchboard } = openRooms();
  rooms.start('ann', 'bob', { ...TERMS, initTime: 2 * 86_400 });
  const left: (number | undefined)[] = [];
  for (let day = 0; day < 4; day++) {
    // Each day has 16 hours that count and 8 that don't, either because Ann sleeps or because the
    // service is stopped.
    hours(16);
    left.push(rooms.gamesOf('bob')[0]?.timeToAbort);
    if (isStopped) rooms.close();
    else enter(switchboard, 'ann', 'gameroom.play.localhost')('<vacation type="sleep" state="start"/>');
    hours(8);
    if (isStopped) ({ rooms, store, switchboard } = openRooms(store));
    else enter(switchboard, 'ann', 'gameroom.play.localhost')('<vacation type="sleep" state="end"/>');
  }
  // After the first 16 hours, 8 are left of 24. On the next two evenings nothing is left, but the
  // game is still there. On the fourth it has gone, so there is no time to read. `seconds &&`
  // keeps 0 and `undefined` apart.
  expect(left.map((seconds) => seconds && Math.round(seconds / 3600))).toEqual([8, 0, 0, undefined]);
});

// The three parts differ from the names in a space, in case, and in a dotted capital İ.
// `toLowerCase` turns that letter into an i with a combining dot, so lower case alone would not
// find "Knight".
test.each(['John S', 'knight', 'KNİGHT'])('the list of all games can be searched for the player "%s"', (part) => {
  const { rooms, switchboard } = openRooms();
  // The name holds `\20`, which is how a JID writes a space.
  rooms.start('john\\20smith', 'Knight', TERMS);
  const eve = enter(switchboard, 'eve', 'gameroom.play.localhost');
  expect(eve(`<games username_sub="${part}"/>`)).toContain('<game ');
});

test('a draw offer and what was said outlast a restart of the service', () => {
  const { rooms, switchboard, store } = openRooms();
  rooms.start('ann', 'bob', { ...TERMS, initTime: 7 * 86_400 });
  const ann = enter(switchboard, 'ann', ROOM);
  ann.take(`<presence to="${ROOM}/ann"/>`);
  ann('<offer-draw/>');
  ann.take(`<message to="${ROOM}" type="groupchat"><body>Hi</body></message>`);
  rooms.close();
  const bob = enter(openRooms(store).switchboard, 'bob', ROOM);
  // The pattern also fixes the order: the state of the game with its draw offer comes first, then
  // the chat.
  expect(bob.take(`<presence to="${ROOM}/bob"/>`)).toMatch(/draw-offer="white".*<body>Hi/);
  expect(bob('<accept-draw/>')).toContain('draw-by-agree');
});

test('whoever opens a finished game can chat there with the others, even if all had left it', async () => {
  const { rooms, switchboard } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  // All three are connected, but they enter the room only with their presence further down. So it
  // is empty when the game ends.
  const [eve, ann, bob] = ['eve', 'ann', 'bob'].map((name) => enter(switchboard, name, ROOM));
  ann?.('<resign/>');
  await Promise.resolve(); // the end is saved, and the room closes
  eve?.take(`<presence to="${ROOM}/eve"/>`);
  ann?.take(`<presence to="${ROOM}/ann"/>`);
  bob?.take(`<presence to="${ROOM}/bob"/>`);
  ann?.take(`<message to="${ROOM}" type="groupchat"><body>Thanks</body></message>`);
  expect([bob?.(), eve?.()]).toEqual([
    expect.stringContaining('<body>Thanks'),
    expect.stringContaining('<body>Thanks'),
  ]);
});

test('a player who was away at the end of a game still gets what the opponent said there', async () => {
  const { rooms, switchboard } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  const ann = enter(switchboard, 'ann', ROOM);
  ann.take(`<presence to="${ROOM}/ann"/>`);
  ann('<resign/>');
  await Promise.resolve();
  ann.take(`<message to="${ROOM}" type="groupchat"><body>Thanks</body></message>`);
  ann.take(`<presence to="${ROOM}/ann" type="unavailable"/>`);
  // Bob connects only after Ann has left the room, so her line must have been kept for him.
  expect(enter(switchboard, 'bob', ROOM).take(`<presence to="${ROOM}/bob"/>`)).toContain('<body>Thanks');
});

test('a room tells of each device that comes and goes', () => {
  const { rooms, switchboard } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  const bob = enter(switchboard, 'bob', ROOM);
  bob.take(`<presence to="${ROOM}/bob"/>`);
  const devices = [enter(switchboard, 'ann', ROOM), enter(switchboard, 'ann', ROOM)];
  for (const device of devices) device.take(`<presence to="${ROOM}/ann"/>`);
  for (const device of devices) device.leave();
  const told = bob.take('<presence/>').match(/<presence[^>]*>/g);
  const [came, left] = ['', ' type="unavailable"'].map((type) => `<presence from="${ROOM}/ann"${type}>`);
  // Both devices use the same name in the room. Even so, each arrival and each departure is told,
  // not just the first and the last.
  expect(told).toEqual([came, came, left, left]);
});

test('two players who both offer a draw have agreed on it', () => {
  const { rooms, switchboard } = openRooms();
  rooms.start('ann', 'bob', TERMS);
  const [ann, bob] = ['ann', 'bob'].map((name) => enter(switchboard, name, ROOM));
  ann?.('<offer-draw/>');
  // The second offer works as an acceptance, without any `<accept-draw/>`.
  bob?.('<offer-draw/>');
  expect(rooms.finished.find('g1')?.outcome?.reason).toBe('draw-by-agree');
});

test('a move that could not be kept can be made again', async () => {
  const medium = { read: () => [], write: vi.fn() };
  const { rooms, store, switchboard } = openRooms(new Store(medium));
  rooms.start('ann', 'bob', TERMS);
  const [ann, bob] = ['ann', 'bob'].map((name) => enter(switchboard, name, ROOM));
  bob?.take(`<presence to="${ROOM}/bob"/>`);
  const move = () => store.change(() => ann?.('<move ts="1">e2e4</move>'));
  await Promise.resolve(); // the new game is saved
  // Only the next write fails. The new game must be saved before this, or the failure would hit
  // that write instead of the move.
  medium.write.mockImplementationOnce(() => {
    throw new Error('full');
  });
  expect(move).toThrow(NotSaved);
  // The failed change is undone in the running game too, not just in the store. If the move stayed
  // on the board, the same move would be refused as a bad one below.
  expect(rooms.gamesOf('ann')[0]).toMatchObject({ toMove: 'white', record: { moves: [], ply: 1 } });
  expect(move()).not.toContain('bad-move');
  expect(rooms.gamesOf('ann')[0]).toMatchObject({ toMove: 'black', record: { moves: [{ mv: 'e2e4' }], ply: 2 } });
});

test('a win over somebody who has gone can be claimed again when it could not be kept', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const medium = { read: () => [], write: vi.fn() };
  const { rooms, store, switchboard } = openRooms(new Store(medium));
  const ann = enter(switchboard, 'ann', ROOM);
  rooms.start('ann', 'bob', TERMS);
  const [game] = rooms.gamesOf('ann');
  for (const move of ['e2e4', 'e7e5']) game?.play(game.toMove, move, '');
  await Promise.resolve(); // the game is saved
  // Bob has never connected, and after 90 seconds his absence is long enough for a claim. White's
  // clock still has time, so the game has not ended by itself.
  await vi.advanceTimersByTimeAsync(90_000);
  medium.write.mockImplementationOnce(() => {
    throw new Error('full');
  });
  const claim = () => store.change(() => ann('<force-resign/>'));
  expect(claim).toThrow(NotSaved);
  // The failed claim must leave Bob as absent as before, so that the same request works again at
  // once.
  expect(claim()).not.toContain('not-allowed');
  expect(rooms.gamesOf('ann')).toEqual([]);
});

test('only a player without any connection has gone, and whoever enters the room hears of it', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { rooms, switchboard } = openRooms();
  const [ann, tablet, bob] = ['ann', 'ann', 'bob'].map((name) => enter(switchboard, name, ROOM));
  rooms.start('ann', 'bob', TERMS);
  for (const move of ['e2e4', 'e7e5']) rooms.gamesOf('ann')[0]?.play(move === 'e2e4' ? 'white' : 'black', move, '');
  ann?.take(`<presence to="${ROOM}/ann"/>`);
  bob?.take(`<presence to="${ROOM}/bob"/>`);
  // Leaving the room is not leaving the service. Even when this device disconnects, the tablet
  // still counts as a connection of Ann.
  ann?.take(`<presence to="${ROOM}/ann" type="unavailable"/>`); // she looks at another game
  ann?.leave();
  vi.advanceTimersByTime(100_000);
  // The lookahead makes sure that Bob was not even told of a time from which he could claim the
  // win.
  expect(bob?.('<force-resign/>')).toMatch(/^(?!.*force_resign).*not-allowed/);
  tablet?.leave();
  vi.advanceTimersByTime(80_000);
  // Bob hears of that time twice: once by itself, and once within the game that he gets on
  // entering.
  expect(bob?.take(`<presence to="${ROOM}/bob"/>`)).toMatch(/force_resign_at.*<game .*force_resign_at/);
  enter(switchboard, 'ann', ROOM);
  // Ann's new connection takes the claim away again, although she has not entered the room.
  expect(bob?.('<force-resign/>')).toMatch(/<returned player="ann">.*not-allowed/);
});
