/*
 * Checks how activities turn into days in a row, first on `ActiveDays` alone and then through a
 * running service. The tests of `ActiveDays` fake only the date or pass fixed times, and `follow`
 * gives them a fresh store. The tests of the service start their own server per case, let Anna act
 * through her socket, and compare the update that was pushed, the answer to a direct question and
 * the activity data. Between them stands a random test that compares `ActiveDays` with bounds
 * worked out separately from the clocks of all devices.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { GtmGameToPlay } from '../../src/analysis/masters/records.ts';
import { Solution } from '../../src/analysis/masters/solution.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { seeded } from '../../src/chess/test-games.ts';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import type { Solver } from '../problems/solvers.ts';
import { noteTimeZone } from '../problems/time-zones.ts';
import { type Service, startService } from '../server.ts';
import { type Dated, LocalDays } from '../stats/days.ts';
import { Streaks } from '../stats/streaks.ts';
import { Store } from '../storage/store.ts';
import { connect, post } from '../test-client.ts';
import type { Game } from '../xmpp/games/game.ts';
import { logIn } from '../xmpp/test-login.ts';
import { ActiveDays } from './active-days.ts';
import { activityFigures } from './activity.ts';

/**
 * It must not be 0, because `note` ignores a user without an id.
 */
const USER = 1;

// Otherwise the faked date would stay in force for the tests that follow, down to those of the
// service.
afterEach(() => void vi.useRealTimers());

/** The days of one user, whose devices are noted in `solver`. */
function follow(solver: Pick<Solver, 'timeZone' | 'devices'> = {}, past: readonly Dated[] = []) {
  const begun = vi.fn();
  // `find` hands out the same `solver` object each time, so a time zone noted in it later takes
  // effect at the next call. `past` is read only while the store has no days.
  const days = new ActiveDays(new Store(), { solvers: { find: () => solver }, pastOf: () => past, begun });
  return { days, begun, streak: () => days.streakOf(USER).globalStreak };
}

// Each row lists how many days ago the activities were, in the order in which they are noted. In
// `[4, 2, 1, 0, 0]` day 3 is missing, so 4 drops out, and the second 0 adds nothing: 3 days
// remain. `[2, 1]` still counts 2, since today isn't over, whereas `[3, 2]` has lost yesterday and
// gives 0.
test.each([
  [[], 0, false],
  [[0], 1, true],
  [[4, 2, 1, 0, 0], 3, true],
  [[2, 1], 2, false],
  [[3, 2], 0, false],
  [[-200], 0, false], // the clock was ahead
  [[2, 1, -200, 0], 3, true],
  [[2, 0, 1], 3, true], // a phone was offline
])('activities %j days ago make a streak of %i', (daysAgo, currentStreak, okToday) => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const now = Date.now();
  const { days, streak } = follow();
  for (const ago of daysAgo) {
    // Only -200 moves the clock, 200 days ahead, so that the activity isn't in the future when it
    // is noted. Once the clock is back, that day must neither count nor disturb the days before
    // it.
    vi.setSystemTime(Math.max(now, now - ago * DAY));
    days.note(USER, now - ago * DAY);
  }
  vi.setSystemTime(now);
  expect(streak()).toEqual({ currentStreak, okToday });
  // The same activities, now found as the past of a user without stored days, must give the same
  // streak in whatever order they come.
  const past = daysAgo.map((ago) => ({ at: now - ago * DAY }));
  expect(follow({}, past).streak()).toEqual({ currentStreak, okToday });
});

test.each([
  [undefined, 1, true],
  ['America/New_York', 2, true],
  ['Asia/Tokyo', 1, false],
])('in the zone %s the same hours of the past make a streak of %i', (timeZone, currentStreak, okToday) => {
  // It is noon in New York, where the two activities fall at 23:00 on the 1st and 01:00 on the
  // 2nd: two days. In Tokyo it is already 01:00 on the 3rd, and both fall on the 2nd: one day, and
  // none today.
  vi.useFakeTimers({ now: Date.parse('2026-06-02T16:00Z') });
  const past = ['2026-06-02T03:00Z', '2026-06-02T05:00Z'].map((text) => ({ at: Date.parse(text) }));
  expect(follow({ timeZone }, past).streak()).toEqual({ currentStreak, okToday });
});

test('a browser that hides its time zone neither ends a streak nor prolongs it', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  const solver = {} as Solver;
  const { days, streak } = follow(solver);
  const train = (device: string, timeZone: string, time: string) => {
    // The times are those of Los Angeles in winter, where the user is, whichever zone the device
    // tells.
    vi.setSystemTime(`${time}-08:00`);
    noteTimeZone(solver, { device }, timeZone);
    days.note(USER);
    return streak();
  };
  // The last step is the hardest. In UTC it is the 9th, and the activity before was on the 7th, so
  // the 8th seems skipped. In Los Angeles only one midnight has passed, so the activity counts for
  // the 8th and the streak grows to 4.
  const streaks = [
    train('phone', 'America/Los_Angeles', '2026-01-05T18:00'),
    train('browser', 'UTC', '2026-01-06T19:00'), // the browser says that it is the 7th
    train('browser', 'UTC', '2026-01-06T19:05'),
    train('phone', 'America/Los_Angeles', '2026-01-07T10:00'),
    train('browser', 'UTC', '2026-01-08T20:00'),
  ];
  expect(streaks).toEqual([1, 2, 2, 3, 4].map((currentStreak) => ({ currentStreak, okToday: true })));
});

test('a skipped day with only 23 hours does not end a streak', () => {
  const { days } = follow({ timeZone: 'Europe/Berlin' });
  // Summer time begins on 29 March. From 23:55 on the 28th to 00:05 on the 30th only 23 hours and
  // 10 minutes pass, so the third activity counts for the 29th. The fourth then follows as the
  // 30th, although the calendar says the 31st.
  const times = [
    '2026-03-28T12:00+01:00',
    '2026-03-28T23:55+01:00',
    '2026-03-30T00:05+02:00',
    '2026-03-31T00:05+02:00',
  ];
  const counted = times.map((time) => days.note(USER, Date.parse(time)));
  expect(counted).toEqual(['2026-03-28', '2026-03-28', '2026-03-29', '2026-03-30'].map((day) => Date.parse(day) / DAY));
});

/**
 * The last two zones are 25 hours apart, so their dates can differ by two days at the same
 * instant.
 */
const ZONES = ['America/Los_Angeles', 'UTC', 'Asia/Tokyo', 'Europe/London', 'Pacific/Kiritimati', 'Pacific/Pago_Pago'];

test('days in a row are counted alike everywhere, whatever time zones the devices of a user tell', () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  // The seed differs from run to run and stands in the messages of failed checks. All random
  // choices come from it, so putting it here repeats a run.
  const seed = Date.now() % 1_000_000;
  const dice = seeded(seed);
  for (let i = 0; i < 100; i++) {
    const solver = {} as Solver;
    const { days, begun, streak } = follow(solver);
    const deeds: { at: number; day: number | undefined }[] = [];
    const zones = Array.from({ length: 1 + dice(3) }, () => ZONES[dice(ZONES.length)] as string);
    const clocks = zones.map((timeZone) => new LocalDays({ timeZone }));
    let now = Date.parse('2026-01-01') + dice(365) * DAY;
    let [start, longest] = [0, 0];
    for (let n = 0; n < 40; n++) {
      const last = now;
      // About half of the steps are shorter than an hour. The others reach up to 50 hours, so that
      // gaps fall on both sides of the 24 hours that a skipped day needs.
      now += dice(2) * dice(50) * HOUR + dice(HOUR);
      vi.setSystemTime(now);
      for (const [device, zone] of zones.entries()) noteTimeZone(solver, { device: `${device}` }, zone);
      const before = streak();
      begun.mockClear();
      deeds.push({ at: now, day: days.note(USER) });

      // Only a day that was skipped on every clock begins a new streak.
      const isSkipped = (clock: LocalDays) => clock.numberOf(now) > clock.numberOf(last) + 1;
      // At the first activity `last` is only the random starting time, not an activity, so the
      // streak starts there in any case.
      if (n === 0 || (now - last >= DAY && clocks.every(isSkipped))) start = now;
      const since = deeds.filter(({ at }) => at >= start);
      // The clocks may disagree about the dates, so the streak is only held between two bounds:
      // the fewest dates with activity that a clock shows, and the most dates that have passed on
      // a clock, with both ends counted.
      const trained = clocks.map((clock) => new Set(since.map(({ at }) => clock.numberOf(at))).size);
      const passed = clocks.map((clock) => clock.numberOf(now) - clock.numberOf(start) + 1);
      const { currentStreak = 0, okToday } = streak() ?? {};
      const where = `seed ${seed}, user ${i} in ${zones}, activity ${n}`;
      expect(okToday, where).toBe(true);
      // `begun` must be called once if today didn't count before, and not at all otherwise. The
      // streak grows by one in just the same case, from 0 if it was broken.
      expect(begun.mock.calls.length, where).toBe(Number(!before?.okToday));
      expect(currentStreak, where).toBe((before?.currentStreak ?? 0) + Number(!before?.okToday));
      expect(currentStreak, where).toBeGreaterThanOrEqual(Math.min(...trained));
      expect(currentStreak, where).toBeLessThanOrEqual(Math.max(...passed));
      longest = Math.max(longest, currentStreak);
    }
    const clock = days.clockOf(USER);
    // The figures get each deed with the day that `note` returned, and must arrive at the same
    // current and longest streak.
    const done = deeds.map((deed) => ({ ...deed, isGood: true, seconds: 1, rating: 0, opponent: 0 }));
    const [figures] = activityFigures(0, 0, done, clock, days.todayOf(USER));
    const cells = [...new Set(deeds.map((deed) => Date.parse(clock.startOf(deed)) / DAY))];
    expect([figures?.streak_day, figures?.best_streak_day], `seed ${seed}`).toEqual([streak()?.currentStreak, longest]);
    // No sorting is needed: the deeds are in order of time, a set keeps the order of insertion,
    // and `of` gives the oldest day first.
    expect(cells, `seed ${seed}`).toEqual(days.of(USER).map(({ day }) => day));
    expect(new Streaks(cells).longest, `seed ${seed}`).toBe(longest);
  }
});

interface Anna {
  service: Service;
  socket: WebSocketClient;
  ask(name: string, data: object): Promise<Record<string, unknown>>;
}

const solve =
  (kind: string) =>
  async ({ ask }: Anna) => {
    const { problemInfo } = await ask(`get-${kind}`, { problemId: -1, vo: false });
    const { problem_id: problemId, n } = problemInfo as { problem_id: number; n: number };
    await ask(`mark-${kind}`, { problemId, n, c: true, s: 1 });
  };

/** Adds a move to a new repertoire, and opens it for training. */
async function openRepertoire({ ask }: Anna) {
  const { repertoireId } = await ask('ot-create-repertoire', { name: 'Open', colour: 'w', createFen: null });
  const { move_id } = await ask('ot-add-move', { repertoireId, fen: INITIAL_FEN, lalg: 'e2e4' });
  await ask('ot-get-repertoire-containers', {});
  // The returned function can be called repeatedly for the same move, each time with the whole
  // history to send. `more` adds fields to the message itself, not to the learning data.
  return (history: object[], more = {}, resetAt = 0) => {
    const ld = { history, firstAdded: 1, totalSeen: history.length, scheduledTime: 1, resetAt };
    return ask('ot-update-learning-data', { moves: [{ move_id, ld }], ...more });
  };
}

async function guess({ ask }: Anna) {
  const game = (await ask('get-gtm-game-to-play', { gtmGameId: 1, isUuid: false })) as unknown as GtmGameToPlay;
  const { next } = Solution.read(game.pgn);
  const { playgm_id, playgm_attempt_id: aid } = game;
  await ask('gtm-score-move', { playgm_id, aid, s: 9, f: next.toFen(), gml: next.toLALG(), uml: next.toLALG() });
}

const sent = (place: string, content: string) => `<iq type="set" to="${place}.play.localhost">${content}</iq>`;

/** Anna plays Bob, with so many seconds for a move. They make the moves in turn. */
const play =
  (perMove: number, ...acts: string[]) =>
  async ({ service }: Anna) => {
    const players = [await logIn(service, 'anna'), await logIn(service, 'bob')] as const;
    const terms = `init_time="0" per_move_time="${perMove}" max_time="${perMove}" rated="False" colour="White"`;
    // Bob can accept only with the id that the service gave the offer, so it is taken from the
    // answer to Anna.
    const [, id] = /seek_id="([^"]+)"/.exec(await players[0](sent('seeker', `<create ${terms} direct="bob"/>`))) ?? [];
    await players[1](sent('seeker', `<accept seek_id="${id}"/>`));
    // Anna has the even indices and so moves first. A third act, such as resigning after two
    // moves, is hers.
    for (const [ply, act] of acts.entries()) await players[ply % 2 ? 1 : 0](sent('g1@gameroom', act));
  };

async function abort(anna: Anna) {
  await play(MINUTES)(anna);
  const [game] = anna.service.gamesOf('anna') as [Game];
  // Puts the game's clock 40 seconds ahead, so that the test needn't wait before Anna aborts.
  vi.spyOn(game, 'now').mockReturnValue(game.now() + 40); // in seconds
  await (await logIn(anna.service, 'anna'))(sent('g1@gameroom', '<abort-game/>'));
  // Without this check, a game that simply went on would also show 0 days and pass.
  expect(game.record.outcome?.reason).toBe('game-aborted');
}

const moves = (text: string) => text.split(' ').map((move) => `<move ts="1">${move}</move>`);
/**
 * Seconds for a move: ten minutes, and three days.
 */
const [MINUTES, DAYS] = [600, 259_200];

test.each<[string, number, (anna: Anna) => Promise<unknown>]>([
  ['a tactic', 1, solve('tactic')],
  ['an endgame', 1, solve('endgame')],
  ['an opened repertoire', 0, openRepertoire],
  [
    'an opening move',
    1,
    async (anna) => (await openRepertoire(anna))([{ c: false, t: Date.now() }], { correct: false }),
  ],
  [
    'opening moves that a phone without a connection has kept',
    3,
    async (anna) => (await openRepertoire(anna))([2, 1, 0].map((ago) => ({ c: true, t: Date.now() - ago * DAY }))),
  ],
  [
    'the first answer after a reset without a connection',
    1,
    async (anna) => {
      // The second history holds one answer where the first held two, because of the reset in
      // between. The new answer must count all the same.
      const train = await openRepertoire(anna);
      await train([6, 5].map((ago) => ({ c: true, t: Date.now() - ago * DAY })));
      await train([{ c: true, t: Date.now() }], {}, Date.now() - DAY);
    },
  ],
  ["a guess of a master's move", 1, guess],
  ['a game', 1, play(MINUTES, ...moves('e2e4 e7e5'), '<resign ts="1"/>')],
  ['an aborted game', 0, abort],
  ['a game of days that has begun', 0, play(DAYS, ...moves('e2e4 e7e5'))],
  ['a move in a game of days', 1, play(DAYS, ...moves('e2e4 e7e5 g1f3'))],
])('%s: days in a row that the flame shows at once: %i', async (_, days, act) => {
  const service = await startService();
  const socket = await connect(service, 'anna');
  const ask: Anna['ask'] = (name, data) => socket.sendPromise(data, name);
  const heard = vi.fn();
  socket.registerHandler('global-streak-update', heard);
  await act({ service, socket, ask });
  // One socket keeps its messages in order, so an update sent before this answer has arrived by
  // now. This matters most where none is expected.
  await ask('get-waiting', {});
  const shown = { currentStreak: days, okToday: days > 0 };
  // Several days may bring several updates, so the last one is compared.
  if (days) expect(heard.mock.lastCall).toMatchObject([{ globalStreak: shown }]);
  else expect(heard).not.toHaveBeenCalled();
  expect(await socket.sendPromise({}, 'request-global-streak-data', 'global-streak-update')).toMatchObject({
    globalStreak: shown,
  });
  const { cookie } = await service.signIn('anna');
  const { data } = await post(service, '/api/activity-data', { username: 'anna' }, cookie);
  for (const { streak_day } of data.result.activities) expect(streak_day).toBe(days);
  socket.close();
  await service.close();
});

test('others are answered while the service counts a thousand days from one message', async () => {
  const service = await startService();
  const [anna, bob] = [await connect(service, 'anna'), await connect(service, 'bob')];
  const train = await openRepertoire({ service, socket: anna, ask: (name, data) => anna.sendPromise(data, name) });
  await train([{ c: true, t: Date.now() }]);
  let isCounted = false;
  // Not awaited yet, so that Bob can ask while the thousand different days are being counted.
  const counted = train(Array.from({ length: 1000 }, (_, i) => ({ c: true, t: (i + 1) * DAY })));
  void counted.then(() => {
    isCounted = true;
  });
  // If the service counted all days in one go, Anna's answer would be there before Bob had his
  // five, and `isCounted` would be true.
  for (let i = 0; i < 5; i++) await bob.sendPromise({}, 'get-waiting');
  expect(isCounted).toBe(false);
  await counted;
  for (const socket of [anna, bob]) socket.close();
  await service.close();
});
