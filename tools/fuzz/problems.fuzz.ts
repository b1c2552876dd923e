// A user who solves problems on two devices for days. Connections are cut, requests get lost, pages reload, and the
// service starts again.
import { expect, vi } from 'vitest';
import type { User } from '../../service/accounts/accounts.ts';
import { type Attempt, attemptsName, type Solver } from '../../service/problems/solvers.ts';
import { preferencesOf } from '../../service/settings/preferences.ts';
import { Database } from '../../service/storage/database.ts';
import { Store } from '../../service/storage/store.ts';
import { oneOf, weighted } from '../../src/chess/test-games.ts';
import { HOUR } from '../../src/foundation/time/units.ts';
import { goTo, test } from '../../test/e2e/journey.ts';
import { eachSeed } from './each-seed.ts';
import { skipTime, speedUp } from './fast-time.ts';
import { Host } from './host.ts';
import { PATIENCE_MS } from './phone.ts';
import { type Result, SETS, SETTINGS, SolverPhone } from './solver-phone.ts';
import { SolvingDiary, type Stored } from './solving-diary.ts';
import { entryOf } from './solving-rules.ts';

/**
 * Each seed goes through this many rounds with the same host, diary and devices, so attempts pile
 * up from round to round. A round ends with a restart of the service, after which the stored data
 * is compared with the diary and then with both screens.
 */
const DAYS = 4;
const EVENTS_A_DAY = 8;
/** The most steps of the user between two events. */
const STEPS = 25;
/**
 * Shared by speedUp and both devices, so that all of them count from the same start at the same
 * speed.
 */
const PACE = { factor: 8, start: Date.now() };
/** Messages that can get lost, and the connection with them. */
const MESSAGES = [
  ...['mark-tactic', 'mark-tactic', 'mark-endgame', 'get-tactic', 'get-endgame', 'check-endgame'],
  ...['update-problem-set', 'get-problem-session-data', 'request-global-streak-data'],
  ...['set-problem-difficulty', 'vote-quality'],
];
/** How many results the graph of a session and the first page of the history show. */
const [GRAPH_SIZE, PAGE_SIZE] = [20, 50];

/** Reads all attempts, and what the user has chosen, from the database of a service that has ended. */
async function readStored(folder: string): Promise<Stored> {
  // Opens the database directly, so the service must have stopped before. The store is closed
  // again before the caller starts the service on the same folder.
  const store = new Store(new Database(folder));
  // Takes the first solver only, as the test has a single user. If none is stored yet, the key is
  // empty and the solver undefined, which gives no attempts to spread and empty choices below.
  const [[key, solver] = ['', undefined]] = Object.entries(
    store.records<Pick<Solver, 'difficulties' | 'stars'>>('solvers'),
  );
  const attempts = Array.from(store.list<Attempt>(attemptsName(key)), (attempt) => ({ ...attempt }));
  // Keys count from 1 but the array from 0: key "1" picks the account at index 0.
  const all = preferencesOf(Object.values(store.records<User>('accounts'))[Number(key) - 1]);
  const settings = Object.fromEntries(SETTINGS.map((name) => [name, all[name]]));
  const chosen = { difficulties: { ...solver?.difficulties }, stars: { ...solver?.stars }, settings };
  await store.close();
  return { attempts, chosen };
}

/** On how many days in a row a problem was tried. The last one is today or yesterday. */
function streakOf(attempts: readonly Attempt[]): number {
  // Several attempts on one local calendar day count once.
  const days = new Set(attempts.map(({ at }) => new Date(at).toDateString()));
  const day = new Date();
  // A date of 0 rolls over to the last day of the month before, so this also works on the first of
  // a month.
  const goBack = () => day.setDate(day.getDate() - 1);
  // A day without attempts doesn't end the streak until it is over. After attempts on Monday,
  // Tuesday and Wednesday, the result is 3 on Thursday, but 0 on Friday, because the count then
  // starts at Thursday and stops at once.
  if (!days.has(day.toDateString())) goBack();
  let streak = 0;
  for (; days.has(day.toDateString()); goBack()) streak++;
  return streak;
}

/**
 * Repeats the check until it passes, since a device may hear of changes late. When the time is up,
 * the last failure is thrown.
 */
const until = (agree: () => Promise<void>) => vi.waitFor(agree, { timeout: PATIENCE_MS, interval: 500 });

async function checkSettings(phone: SolverPhone, settings: Record<string, unknown>): Promise<void> {
  await goTo(phone.page, '/settings');
  await until(async () => expect(await phone.readSettings(), `the settings on ${phone.name}`).toEqual(settings));
}

/** Checks that a device shows the stored attempts. `kind` is that of the session to look at. */
async function checkPhone(phone: SolverPhone, { attempts, chosen }: Stored, kind: string): Promise<void> {
  await goTo(phone.page, `/chess-${kind}-info`);
  await until(async () => {
    const { streak, session } = await phone.readProgress();
    expect(streak, `the streak on ${phone.name}`).toBe(streakOf(attempts));
    if (!session) return;
    const ratings = attempts.filter(({ setId }) => setId === session.setId).map(({ rating }) => rating);
    // A single result makes no graph. With 23 results in the set, the device must show the last
    // 20, oldest first.
    const graph = ratings.length > 1 ? ratings.slice(-GRAPH_SIZE) : [];
    expect(session.done, `the problems of the session on ${phone.name}`).toBeLessThanOrEqual(ratings.length);
    expect(session.ratings, `the graph of set ${session.setId} on ${phone.name}`).toEqual(graph);
  });
  await goTo(phone.page, '/chess-statistics');
  // Cuts off the latest attempts before turning them round, because the history begins with the
  // newest.
  const latest = attempts.slice(-PAGE_SIZE).map(entryOf).reverse();
  await until(async () => expect(await phone.readHistory(), `the history on ${phone.name}`).toEqual(latest));
  await checkSettings(phone, chosen.settings);
}

test('all devices show what the service has stored', async ({ newPhone }) => {
  speedUp(PACE);
  await eachSeed(async (dice, log) => {
    const host = new Host();
    await host.start();
    const diary = new SolvingDiary();
    /** The app alerts its user if something fails that never should. */
    const alerts: string[] = [];
    const open = async (name: string) => {
      const page = await newPhone();
      // A page with a dialog listener stays blocked until the dialog is answered, so every kind is
      // accepted, but only alerts are kept for the check at the end of a round.
      page.on('dialog', (dialog) => {
        if (dialog.type() === 'alert') alerts.push(dialog.message());
        void dialog.accept();
      });
      const note = (result: Result) => {
        log.push(`${name}: problem ${result.n} is ${result.correct ? 'solved' : 'failed'}`);
        // Results numbered 0 or less appear in the log but are not expected in the database.
        if (result.n > 0) diary.results.push(result);
      };
      await SolverPhone.prepare(page, { note, see: diary.see, show: diary.show });
      return SolverPhone.open(name, page, host.service, PACE);
    };
    const phones: [SolverPhone, SolverPhone] = [await open('demo'), await open('demo (tablet)')];
    const [phone] = phones;
    const restart = async () => {
      // The order matters: the data is read while no service uses the folder, and the new service
      // then starts from exactly what was read.
      await host.stop();
      const stored = await readStored(host.folder);
      await host.start();
      return stored;
    };
    const choose = async (device: SolverPhone) => {
      const choice = await device.choose(dice);
      return choice ? diary.choose(device, choice) : 'choose nothing';
    };
    const changeSettings = async (device: SolverPhone) => {
      const changed = await device.changeSettings(dice);
      return changed.map((choice) => diary.choose(device, choice)).join(', ');
    };
    const reload = (device: SolverPhone) => {
      // The diary has to forget the device's choices before the page goes away.
      diary.forgetChoices(device);
      return device.reload();
    };
    const arrive = (device: SolverPhone) =>
      until(async () => expect(await device.hasUnsent(), `unsent results on ${device.name}`).toBe(false));
    /** Solves problems without a connection. The app ends, and starts again before the service has the results. */
    const endOffline = async (device: SolverPhone) => {
      // Marks where the new results begin: if the diary holds 12 now, the search for lost ones
      // starts at index 12.
      const known = diary.results.length;
      // Fixed dice instead of random ones, so that this cut doesn't depend on the seed. It has to
      // outlast the reload, and only the second cut below lets the results arrive.
      await device.cut(() => 1, 3600);
      log.push(...(await device.solve(dice, STEPS)));
      const event = await reload(device);
      await device.cut(() => 0);
      await arrive(device);
      const { attempts } = await restart();
      expect(diary.lostFrom(known, attempts), `results that ${device.name} had without a connection`).toEqual([]);
      return `solve offline, and ${event}`;
    };
    const wait = async (hours: number) => {
      skipTime(hours * HOUR);
      // The devices follow one after another, so for a moment their clocks differ from that of the
      // service.
      for (const each of phones) await each.skipTime(hours * HOUR);
      // The service tells its time at each new connection. If one began before all clocks agreed, it got a wrong time.
      for (const each of phones) if (!each.isOffline) await each.cut(dice, 0);
      return `${hours} hours pass`;
    };
    const visit = async ({ page }: SolverPhone) => {
      const path = oneOf(SETS, dice);
      await goTo(page, path);
      return path;
    };
    /** What happens to a device, with its frequency. */
    const events: [number, (device: SolverPhone) => Promise<string>][] = [
      [5, visit],
      [5, reload],
      [12, choose],
      [4, changeSettings],
      [5, (device) => device.cut(dice)],
      [5, async (device) => device.die(dice, 60)],
      [4, (device) => device.cut(dice, 3600)],
      [12, endOffline],
      [10, () => host.lose(MESSAGES, dice)],
      [10, () => host.slowDown(MESSAGES, dice)],
      [4, () => wait(1 + dice(5))],
    ];
    const all = weighted(events);
    // Both devices solve at the same time, each for 1 to 25 steps, so their results can reach the
    // service interleaved.
    const solve = async () => {
      const deeds = await Promise.all(phones.map((device) => device.solve(dice, 1 + dice(STEPS))));
      log.push(...deeds.flat());
    };
    try {
      for (let day = 0; day < DAYS; day++) {
        for (const { page } of phones) await goTo(page, oneOf(['/chess-tactics', '/chess-endgames'], dice));
        // Solving is repeated until at least one new result is noted, which proves that the app
        // still works after the last restart.
        const ended = diary.results.length;
        const goOn = async () => {
          await solve();
          expect(diary.results.length, 'the user can go on').toBeGreaterThan(ended);
        };
        await vi.waitFor(goOn, { timeout: PATIENCE_MS });
        for (let count = 0; count < EVENTS_A_DAY; count++) {
          const device = oneOf(phones, dice);
          log.push(`${device.name}: ${await oneOf(all, dice)(device)}`);
          await solve();
        }
        // Between 14 and 37 hours. From 8:00, 14 hours end on the same day, while 37 hours from
        // Monday noon lead to Wednesday and leave out Tuesday, which breaks the streak.
        log.push(await wait(14 + dice(24)));
        for (const device of phones) {
          while (!(await device.hasStreak())) await reload(device);
          await device.exchange();
        }
        // Nothing may be unsent when the service stops, or the diary would hold results that the
        // database can't have yet.
        for (const device of phones) await arrive(device);
        // Only the first device changes settings here. The second must then show the same ones,
        // which it can only learn through the service.
        log.push(await changeSettings(phone));
        const settings = await phone.readSettings();
        for (const device of phones) await checkSettings(device, settings);
        // Read before the restart and compared after it, to show that the figures don't depend on
        // what the service had in memory.
        const figures = await phone.readFigures();
        const stored = await restart();
        log.push(`${stored.attempts.length} results are stored`);
        expect(stored.chosen.settings, 'the stored settings').toEqual(settings);
        diary.check(stored);
        expect(alerts).toEqual([]);
        expect(await phone.readFigures(), 'figures after a new start').toEqual(figures);
        for (const device of phones) await checkPhone(device, stored, oneOf(['tactics', 'endgames'], dice));
      }
    } finally {
      // Runs after a failed check too, so that no page or host is left over for the next seed.
      for (const { page } of phones) await page.close();
      await host.end();
    }
  });
});
