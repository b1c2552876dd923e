/*
 * Checks which achievements an attempt or a day of training earns, how days are counted across
 * time zones, and how the news reaches a player. The first tests call the functions directly with
 * made-up attempts and days. Most later ones start a whole service, connect a socket and answer a
 * problem, often through a helper that collects the news arriving before the result. Where the
 * date matters, only Date is replaced, so that real timers go on.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import { BLITZ, ENDGAME, LOOPING, TACTIC } from '../problems/problem-sets.ts';
import type { Attempt } from '../problems/solvers.ts';
import { startService } from '../server.ts';
import { LocalDays } from '../stats/days.ts';
import { Store } from '../storage/store.ts';
import { connect, post } from '../test-client.ts';
import { allAchievements, earnedByDay, earnedByLast } from './achievements.ts';
import { ActiveDays } from './active-days.ts';
import { activityFigures } from './activity.ts';

const SOLVED = { type: TACTIC, setId: BLITZ, at: 0, correct: true, rating: 1500 };
const FAILED = { ...SOLVED, correct: false };
const some = (count: number, attempt: Partial<Attempt>) => Array<Partial<Attempt>>(count).fill(attempt);

// Each row gives a history and the names that its last attempt earns. Goals reached earlier don't
// come again: after five solved, a failure and five more, the tenth solved problem counts, but the
// second run of five doesn't. In the endgame row, the inserted failure splits the five into runs
// of two and three, so that no run is earned along with endgames-5.
test.each<[string, Partial<Attempt>[], string[]]>([
  ['the first solved problem', [FAILED, SOLVED], ['solved-1']],
  ['the second', some(2, SOLVED), []],
  ['several goals at once', some(10, SOLVED), ['solved-10', 'run-10']],
  ['a failure', [...some(9, SOLVED), FAILED], []],
  ['a second run of five', [...some(5, SOLVED), FAILED, ...some(5, SOLVED)], ['solved-10']],
  ['a rating that only few results support', some(19, { ...FAILED, rating: 1700 }), []],
  ['one that rests on enough', some(20, { ...FAILED, rating: 1700 }), ['rating-1600']],
  ['the fifth endgame', [FAILED, ...some(5, { ...SOLVED, type: ENDGAME })].toSpliced(3, 0, FAILED), ['endgames-5']],
  ['the same few problems again and again', some(50, { ...SOLVED, setId: LOOPING, rating: 2000 }), []],
])('%s earns what it should', (_, attempts, names) => {
  expect(earnedByLast(attempts as Attempt[]).map(({ name }) => name)).toEqual(names);
});

// Each row gives the active days, the day to judge and what it earns. That day needn't be the
// last: with 5, 6 and 7 active, day 6 closes the gap and earns days-3. A second run of three earns
// nothing.
test.each([
  ['the third day in a row', [5, 6, 7], 7, ['days-3']],
  ['the fourth', [5, 6, 7, 8], 8, []],
  ['a day after a gap', [5, 6, 8], 8, []],
  ['three more days in a row', [5, 6, 7, 9, 10, 11], 11, []],
  ['three days in a row after a wrong date', [5, 6, 7, 200], 7, ['days-3']],
  ['a day between two others that is told late', [5, 6, 7], 6, ['days-3']],
])('%s earns what it should', (_, days, day, names) => {
  const active = days.map((each) => ({ day: each, from: each * DAY, to: each * DAY }));
  expect(earnedByDay(day, active).map(({ name }) => name)).toEqual(names);
});

test('a goal is described as a task until it is reached', () => {
  const describe = (...attempts: Partial<Attempt>[]) => allAchievements(attempts as Attempt[], [])[0]?.description;
  expect([describe(), describe(SOLVED)]).toEqual(['Solve your first problem.', 'You have solved your first problem.']);
});

test('a journey neither takes days in a row back nor counts them twice', () => {
  const place = { timeZone: 'Asia/Tokyo' };
  const earned: string[] = [];
  // Each lookup returns the same place object, so changing its zone moves the player. The begun
  // callback reads days only when a day begins, after the assignment.
  const days = new ActiveDays(new Store(), {
    solvers: { find: () => place },
    pastOf: () => [],
    begun: (id, day) => void earned.push(...earnedByDay(day, days.of(id)).map(({ name }) => name)),
  });
  const trainIn = (timeZone: string, time: string) => {
    vi.setSystemTime(time);
    place.timeZone = timeZone;
    days.note(1);
    return [days.streakOf(1).globalStreak?.currentStreak, ...earned.splice(0)];
  };
  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  // In New York the first two days would have another between them.
  expect(trainIn('Asia/Tokyo', '2026-06-01T01:00Z')).toEqual([1]);
  expect(trainIn('Asia/Tokyo', '2026-06-02T05:00Z')).toEqual([2]);
  expect(trainIn('Asia/Tokyo', '2026-06-03T01:00Z')).toEqual([3, 'days-3']);
  // In New York it is still 23:00 on June 2, a day that has counted already, so the streak neither
  // shrinks nor grows. The next step falls on June 4 there, which follows June 3 in Tokyo.
  expect(trainIn('America/New_York', '2026-06-03T03:00Z')).toEqual([3]);
  expect(trainIn('America/New_York', '2026-06-04T15:00Z')).toEqual([4]);
});

// The problems are solved at 21:30 and 22:30 UTC. Berlin is two hours ahead in June, which makes
// that 23:30 and 00:30 on the next day: one problem on each of two days, instead of two on one.
test.each([
  ['UTC', { best_number_done_day: 2, best_streak_day: 1 }],
  ['Europe/Berlin', { best_number_done_day: 1, best_streak_day: 2 }],
])('in the zone %s a late evening is %j', (timeZone, figures) => {
  const days = new LocalDays({ timeZone });
  const deeds = ['2026-06-01T21:30Z', '2026-06-01T22:30Z'].map((text) => {
    return { at: Date.parse(text), isGood: true, seconds: 9, rating: 1500, opponent: 1500 };
  });
  expect(activityFigures(TACTIC, BLITZ, deeds, days, days.numberOf(Date.now()))).toMatchObject([figures]);
});

/** Solves the next problem. Gives the names of the achievements that were told before its result. */
async function solve(socket: WebSocketClient): Promise<string[]> {
  const names: string[] = [];
  // Must be registered before the result is sent. It is removed once the answer is there, so news
  // that comes later isn't counted.
  const heard = ({ achievements }: { achievements: { name: string }[] }) =>
    void names.push(...achievements.map(({ name }) => name));
  socket.registerHandler('achievements-completed', heard);
  const { problemInfo } = await socket.sendPromise<{ problemInfo: { problem_id: number; n: number } }>(
    { problemId: -1, vo: false },
    'get-tactic',
  );
  await socket.sendPromise({ problemId: problemInfo.problem_id, n: problemInfo.n, c: true, s: 1 }, 'mark-tactic');
  socket.unregisterHandler('achievements-completed', heard);
  return names;
}

test('a user hears once of what he has earned, also after a restart, and a guest earns nothing', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'deriri-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const told: string[][] = [];
  // Each round starts a new service on the same folder, so the second one can know of the first
  // achievement only from what was stored.
  for (const username of ['anna', 'anna', undefined]) {
    const service = await startService({ folder });
    const socket = await connect(service, username);
    told.push(await solve(socket));
    socket.close();
    await service.close();
  }
  expect(told).toEqual([['solved-1'], [], []]);
});

test('the figures count the days where the player was, whoever looks', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-06-01T14:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const service = await startService();
  onTestFinished(() => service.close());
  const socket = await connect(service, 'anna');
  onTestFinished(() => socket.close());
  const travel = (timeZone: string) =>
    socket.sendPromise({ timeZone }, 'request-global-streak-data', 'global-streak-update');
  await travel('Asia/Tokyo'); // where midnight lies between the two problems
  await solve(socket);
  // In Tokyo the problems fall on June 1 at 23:00 and June 2 at 01:00, but in New York and UTC on
  // one day. A streak of two shows that neither the later journey nor the zone in the request
  // moves them.
  vi.setSystemTime('2026-06-01T16:00Z');
  await solve(socket);
  await travel('America/New_York');
  const { cookie } = await service.signIn('anna');
  const { data } = await post(service, '/api/activity-data', { username: 'anna', timeZone: 'UTC' }, cookie);
  expect(data.result.activities[0]).toMatchObject({ streak_day: 2 });
});

test('news that was lost with a result comes again with it', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const socket = await connect(service, 'anna');
  onTestFinished(() => socket.close());
  const { problemInfo } = await socket.sendPromise<{ problemInfo: { problem_id: number; n: number } }>(
    { problemId: -1, vo: false },
    'get-tactic',
  );
  const heard = vi.fn();
  socket.registerHandler('achievements-completed', heard);
  const result = { problemId: problemInfo.problem_id, n: problemInfo.n, c: true, s: 1 };
  // Sends the same result for the same problem twice, as if the first reply had been lost.
  for (let times = 0; times < 2; times++) await socket.sendPromise(result, 'mark-tactic');
  expect(heard.mock.calls[0]).toMatchObject([{ achievements: [{ name: 'solved-1' }] }]);
  // This needs the check above it: without any news, both calls would be undefined, and equal.
  expect(heard.mock.calls[1]).toEqual(heard.mock.calls[0]);
});

test('who has turned the notifications off hears nothing', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const socket = await connect(service, 'anna');
  onTestFinished(() => socket.close());
  const off = { preferenceName: 'achievement_notifications', preferenceValue: false };
  // Waits for the change to be confirmed before solving. With notifications on, a user's first
  // solved problem would bring solved-1.
  await socket.sendPromise(off, 'set-preference', 'preference-changed');
  expect(await solve(socket)).toEqual([]);
  expect((await post(service, '/api/training_targets_status')).data).toEqual({ numberTargets: 0 });
});
