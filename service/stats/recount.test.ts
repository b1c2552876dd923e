// Works out the figures of every panel a second time, from the files that the service has written.
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { seeded } from '../../src/chess/test-games.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import type { StatsSpecReply } from '../../src/stats/messages.ts';
import { Accounts } from '../accounts/accounts.ts';
import { passing, Sessions } from '../accounts/sessions.ts';
import type { Data } from '../answers.ts';
import type { Guess } from '../masters/attempts.ts';
import { type Attempt, Solvers } from '../problems/solvers.ts';
import { startService } from '../server.ts';
import { Database } from '../storage/database.ts';
import { Store } from '../storage/store.ts';
import { connect } from '../test-client.ts';
import { FinishedGames } from '../xmpp/games/finished-games.ts';
import { dayOf, midnight, type Past, RECOUNTS, readProblems, SUMMARIES, ZONES } from './test-recounts.ts';

/** The users whose panels are compared. The others only share their rankings. */
const ASKED = ['demo', 'zoe'];
const isAsked = ({ name }: Past) => ASKED.includes(name);

/**
 * `totalLength` counts all rows that pass the filters, even when fewer were asked for.
 */
interface Reply {
  data: unknown[];
  totalLength?: number;
  aggStats?: Data;
}

/** On some of them the clocks are changed in one of the zones. */
const CHANGED_DAYS = ['2025-03-30', '2025-10-26', '2025-11-02', '2026-03-08', '2026-04-05'];
const DATE_OPERATORS = ['equalDate', 'greaterThan', 'lessThanOrEqualTo', 'betweenDates'];

/** Another one each time. To repeat a failure, write the printed one here. */
const SEED = Date.now() % 1_000_000;
/**
 * All random values come from this one sequence. A seed repeats a run only as long as the draws
 * are made in the same order.
 */
const dice = seeded(SEED);
const random = () => dice(1_000_000) / 1_000_000;

/**
 * Filled once in `beforeAll` and read by the tests. The keys are user, zone and panel, or user,
 * zone, day and operator.
 */
const replies = new Map<string, Reply>();
const pasts: Past[] = [];
let panels: StatsSpecReply['statsSpec']['availablePanels'] = [];

/** Attempts at any time of two years, above all in the hours in which clocks are changed. */
function anyAttempts({ tactics, endgames }: ReturnType<typeof readProblems>): Attempt[] {
  const problems = [...tactics.problems.slice(0, 300), ...endgames.problems.slice(0, 100)];
  const changes = ['2025-03-30T00', '2025-10-26T00', '2025-11-02T05', '2026-03-08T06', '2026-04-04T14'];
  // Odd places fall within twelve hours of a clock change, 60 around each of the five, and even
  // ones anywhere in 700 days. Sorting makes `n` rise with time.
  const times = Array.from({ length: 600 }, (_, i) =>
    i % 2
      ? Date.parse(`${changes[i % 5]}:00Z`) + (random() - 0.5) * DAY
      : Date.parse('2025-01-01') + random() * 700 * DAY,
  ).sort((a, b) => a - b);
  return times.map((at, i) => {
    const problem = problems[Math.floor(random() * problems.length)] as (typeof problems)[number];
    // Both kinds of problems were joined in one list, so the id has to tell them apart. The type
    // and the choice of sets depend on it.
    const isEndgame = problem.id > 100_000;
    // The fifth power makes most times short with a few very long ones: a draw of 0.5 gives 94
    // seconds, one of 0.9 gives 1772. Changes run from -3 to 3, and problem ratings from 1000 to
    // 1900 with one decimal.
    return {
      ...{ n: i + 1, type: Number(isEndgame), problemId: problem.id, at: Math.round(at), abandoned: false },
      setId: (isEndgame ? [789, 790, 128803, 790] : [0, 1, 2, 40692])[i % 4] as number,
      ...{ correct: random() < 0.6, seconds: Math.ceil(3000 * random() ** 5), secondsAfterFirstMove: 1 },
      ...{ rating: 1500 + (i % 90), change: (i % 7) - 3, problemRating: 1000 + Math.round(9000 * random()) / 10 },
      ...{ problemChange: 0, averageSeconds: 20, wrongMove: '', wrongMoveNumber: null },
    };
  });
}

beforeEach(({ onTestFailed }) => onTestFailed(() => console.log(`The seed was ${SEED}.`)));

// Works in three stages on one folder: a first store writes the attempts, then the service answers
// all questions, then a second store reads what is on disk into `pasts`. Each stage closes the
// folder before the next one opens it. The tests only compare `replies` with `pasts`.
beforeAll(async () => {
  const folder = await mkdtemp(join(tmpdir(), 'recount-'));
  const before = new Store(new Database(folder));
  const accounts = new Accounts(before);
  // Nobody starts as a guest here, so there are no results to hand over.
  const solvers = new Solvers(before, new Sessions(before, accounts.devices, () => {}));
  const problems = readProblems(before);
  const solved = ['zoe', 'yan'].flatMap((username) => {
    const email = `${username}@example.test`;
    const session = passing(accounts.add({ username, email, password: '', verified: true, preferences: {} }).id);
    return anyAttempts(problems).map((attempt) => ({ session, attempt }));
  });
  // The order of arrival decides the places in the rankings. Unsorted, all results of zoe would
  // come before those of yan, and each would be compared with the wrong ratings.
  solved.sort((a, b) => a.attempt.at - b.attempt.at);
  for (const { session, attempt } of solved) solvers.adopt(session, [attempt]);
  await before.close();

  const service = await startService({ folder, demo: true });
  for (const name of ASKED) {
    const socket = await connect(service, name);
    const spec = await socket.sendQueuedPromise<StatsSpecReply>({ username: name }, 'get-stats-spec');
    // Each user's list replaces the one before, so the tests see that of the last user asked.
    // Panels without a data source have nothing to recount.
    panels = spec.statsSpec.availablePanels.filter(({ dataSource }) => dataSource);
    for (const zone of ZONES) {
      for (const { panelId, panelName, dataSource, filterConfig, settings } of panels) {
        const filters = filterConfig?.filters ?? [];
        const query = { dataSource, username: name };
        const values = { ...settings?.values };
        // Tables take their filters and zone in `filterData`, other panels in `tmpOpts`. The count
        // of -1 stands in place of a page size, because the rows are compared as a whole.
        const request =
          panelName === 'DatatableStatsPanel'
            ? { startIndex: 0, count: -1, filterData: { ...query, filters, timeZone: zone } }
            : { ...query, tmpOpts: { currentFilters: filters, settings: { values, timeZone: zone } } };
        replies.set(`${name} ${zone} ${panelId}`, await socket.sendQueuedPromise(request, 'get-stats-data'));
      }
    }
    for (const zone of ZONES) {
      for (const day of CHANGED_DAYS) {
        const attempts = panels.find(({ panelId }) => panelId === 'problemAttemptsHistory');
        for (const operatorName of DATE_OPERATORS) {
          const date = midnight(day, zone);
          // The range starts three days earlier and includes the whole last day: for 2025-03-30 it
          // covers 27 to 30 March, though its upper value is the midnight at which the 30th
          // begins.
          const value = operatorName === 'betweenDates' ? { minValue: midnight(day, zone, -3), maxValue: date } : date;
          const filters = [{ fieldName: 'problemAttemptTimestamp', operatorName, value }];
          const filterData = { dataSource: attempts?.dataSource, username: name, filters, timeZone: zone };
          // One row is enough, since only `totalLength` is compared for these filters.
          const reply = await socket.sendQueuedPromise<Reply>(
            { startIndex: 0, count: 1, filterData },
            'get-stats-data',
          );
          replies.set(`${name} ${zone} ${day} ${operatorName}`, reply);
        }
      }
    }
    socket.close();
  }
  await service.close();

  const after = new Store(new Database(folder));
  readProblems(after);
  const finished = [...new FinishedGames(after).readAll()].sort((a, b) => Number(a.finishTime) - Number(b.finishTime));
  const attempts = Object.values(after.records<{ id: number; userId: number }>('guess-attempts'));
  for (const { id, username: name } of new Accounts(after).all()) {
    // A guess names only its attempt, and the attempt names the user, so a user's guesses are
    // found through these ids.
    const own = attempts.filter(({ userId }) => userId === id).map((attempt) => attempt.id);
    pasts.push({
      name,
      attempts: [...after.list<Attempt>(`attempts of ${id}`)],
      wave: Number(name.startsWith('demo')),
      games: finished.filter(({ white, black }) => [white, black].includes(name)),
      guesses: after.list<Guess>('guesses').filter(({ attemptId }) => own.includes(attemptId)),
    });
  }
  await after.close();
  await rm(folder, { recursive: true });
});

/** Rows in any order, as texts that leave the last digits out. */
function plain(rows: readonly unknown[], like: readonly unknown[]): string[] {
  // The first expected row decides which fields count and in which order. Other fields of a reply
  // are ignored, and absent ones become null. Rows that are lists or single values stay whole.
  const names = typeof like[0] === 'object' && !Array.isArray(like[0]) ? Object.keys(like[0] ?? {}) : undefined;
  // Nine digits hide differences from adding in another order: 0.1 + 0.2 and 0.3 both become 0.3.
  const short = (key: string, value: unknown) => {
    if (key === 'opening_id') return undefined;
    // Just off the middle between two texts, where the last digits would decide.
    return typeof value === 'number' ? Number((value * (1 + 1e-11)).toPrecision(9)) : value;
  };
  const pick = (row: unknown) => (names ? names.map((name) => (row as Data)[name] ?? null) : row);
  return rows.map((row) => JSON.stringify(pick(row), short)).sort();
}

// Fails when the service offers a panel that has no recount, or when a recount belongs to no
// panel. The two in `others` are known to have none.
test('every panel is counted a second time', () => {
  const others = ['openingRepertoiresSummary', 'studentsList'];
  expect(panels.map(({ panelId }) => panelId).sort()).toEqual([...Object.keys(RECOUNTS), ...others].sort());
});

// The names come from `RECOUNTS`, because `panels` is still empty when the tests are declared.
test.each(Object.keys(RECOUNTS))('%s tells what has happened', (panelId) => {
  for (const past of pasts.filter(isAsked)) {
    for (const zone of ZONES) {
      // A recount also gets the pasts of all users, which it needs for comparisons between them.
      const expected = RECOUNTS[panelId]?.(past, zone, pasts) ?? [];
      const { data = [] } = replies.get(`${past.name} ${zone} ${panelId}`) ?? {};
      // Positions are written in two ways: the moves from them tell enough.
      if (panelId === 'openingSunburst') for (const move of data as unknown[][]) move.splice(2, 3);
      expect(plain(data, expected), `${past.name} in ${zone}`).toEqual(plain(expected, expected));
    }
  }
});

test.each(DATE_OPERATORS)('a day has as many hours as its clocks give it: %s', (operatorName) => {
  for (const { name, attempts } of pasts.filter(isAsked)) {
    for (const zone of ZONES) {
      for (const day of CHANGED_DAYS) {
        const days = attempts.map(({ at }) => dayOf(at, zone));
        const first = dayOf(midnight(day, zone, -3).getTime(), zone);
        // Dates written as year, month and day sort correctly as texts. The expected days thus
        // need no sums of hours, which would go wrong on days of 23 or 25 hours.
        const holds: Record<string, (one: string) => boolean> = {
          equalDate: (one) => one === day,
          greaterThan: (one) => one > day,
          lessThanOrEqualTo: (one) => one <= day,
          betweenDates: (one) => one >= first && one <= day,
        };
        const reply = replies.get(`${name} ${zone} ${day} ${operatorName}`);
        expect(reply?.totalLength, `${day} in ${zone}`).toBe(days.filter(holds[operatorName] as never).length);
      }
    }
  }
});

test.each(Object.keys(SUMMARIES))('the summary of %s is true, too', (panelId) => {
  for (const past of pasts.filter(isAsked)) {
    const { aggStats, totalLength } = replies.get(`${past.name} ${ZONES[0]} ${panelId}`) ?? {};
    // Without rows there must be no summary at all. Otherwise the single summary is put in a list,
    // so that `plain` can compare it like a row. Only the first zone is checked.
    const expected = totalLength === 0 ? [] : [SUMMARIES[panelId]?.(past, pasts)];
    expect(plain(aggStats ? [aggStats] : [], expected), past.name).toEqual(plain(expected, expected));
  }
});
