/*
 * Breaks the connection, the app or the service's storage at chosen moments and checks that the
 * user loses nothing and nothing counts twice. Most tests play tactics through a Solver, while a
 * Connection cuts and restores the line and service.fault spoils single messages. The rating is
 * the main evidence: what one problem ends with must be what the next one starts with. Further
 * tests cover books, logins and settings that change hands while the page is offline.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright';
import { expect, onTestFinished, vi } from 'vitest';
import type { MessageFault } from '../../service/faults.ts';
import { Database } from '../../service/storage/database.ts';
import { Connection } from './connection.ts';
import { goTo, openApp, seesView, serve, startAgain, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

const NEXT = '.ov-tactics-next-button';
/**
 * A ticking clock shows that a problem has arrived and is running, so the tests wait for it after
 * trouble with the request.
 */
const TICKING = 'ov-clock[data-id=tactics].ov-clock-ticking';
const FIRST_RATING = 1500;

/**
 * The fields can be combined: a restart with a fault hits the request for the resumed problem, and
 * a cut with a doubled answer hits the result.
 */
interface Trouble {
  fault?: MessageFault;
  /** The connection is cut before this move, or before the tap on "Next". */
  cutBefore?: string;
  /** Whether the app is started again before the first move. */
  restarts?: boolean;
}

/**
 * The first entry completes the test's name, "a connection lost … costs nothing". The moves named
 * in cutBefore must be among those that the test plays, or else "Next".
 */
const TROUBLES: [string, Trouble][] = [
  ['with the request', { fault: { on: 'get-tactic', drop: 'before' } }],
  ['with the problem on its way', { fault: { on: 'get-tactic', drop: 'after' } }],
  ['before the first move', { cutBefore: 'b3g8' }],
  ['before the last move', { cutBefore: 'h6f7' }],
  ['with the whole app', { restarts: true }],
  ['with the app, and again with the resumed problem', { restarts: true, fault: { on: 'get-tactic', drop: 'after' } }],
  ['with the result, twice over', { fault: { on: 'mark-tactic', drop: 'before', times: 2 } }],
  ['with the new rating on its way', { fault: { on: 'mark-tactic', drop: 'after' } }],
  ['and the new rating comes twice', { cutBefore: 'h6f7', fault: { on: 'mark-tactic', double: true } }],
  ['in silence, with the request', { fault: { on: 'get-tactic', swallow: true } }],
  ['in silence, with the result', { fault: { on: 'mark-tactic', swallow: true } }],
  ['while the solution shows', { cutBefore: 'Next' }],
];

test.for(TROUBLES)('a connection lost %s costs nothing, and the problem counts once', async ([, trouble], { page }) => {
  const { fault, cutBefore, restarts } = trouble;
  const service = await serve({ tactics: [SMOTHERED, SMOTHERED, SMOTHERED] });
  const connection = await Connection.of(page);
  const solver = new Solver(page, 'tactics');
  const resume = () => page.getByRole('button', { name: 'Resume', exact: true }).tap();
  // Solves one problem and returns the ratings shown with its result. The value "Next" matches
  // neither move, so that cut is left to the code after the first solve.
  const solve = async (cutAt?: string) => {
    await solver.ready();
    // The result must be empty at first; otherwise the ratings of the previous problem could be
    // taken for those of this one.
    await solver.seesResult(/^$/);
    for (const move of ['b3g8', 'h6f7']) {
      await solver.ready();
      // Cuts only once the solver is ready for the move, so the move itself is made offline.
      if (move === cutAt) await connection.cut();
      await solver.play(move);
    }
    await connection.waitFor(NEXT);
    return ratings(page);
  };
  await openApp(page, service, 'demo');
  // Starts a problem and leaves it unfinished, so that the second start has something to offer for
  // resuming.
  if (restarts) {
    await solver.start();
    await solver.ready();
    await startAgain(page);
    await solver.start();
    await page.waitForSelector('text=Resume/Abandon');
  }
  // Set after the restart, so that the fault meets the resumed problem and not the one that was
  // started before it.
  if (fault) service.fault(fault);
  await (restarts ? resume() : solver.start());
  if (fault?.on === 'get-tactic') await connection.waitFor(TICKING);

  const first = await solve(cutBefore);
  // With a precision of 0 the values may differ by less than 0.5, which leaves room for rounding
  // in the display.
  expect(first.before).toBeCloseTo(FIRST_RATING, 0);
  expect(first.after).toBeGreaterThan(FIRST_RATING);
  if (cutBefore === 'Next') await connection.cut();
  await page.tap(NEXT);
  await connection.waitFor(TICKING);
  // The next problem has to start from the rating that the first one ended with. A result that was
  // lost would make it lower, one that counted twice would make it higher.
  expect((await solve()).before).toBeCloseTo(first.after, 0);
  await solver.openDetails();
  await solver.seesSession('2/2');
});

test('a problem that was solved without a connection counts, although the app ended before it was back', async ({
  page,
}) => {
  const connection = await Connection.of(page);
  const solver = new Solver(page, 'tactics');
  await openApp(page, await serve({ tactics: [SMOTHERED, SMOTHERED, SMOTHERED] }), 'demo');
  await solver.start();
  for (const move of ['b3g8', 'h6f7']) {
    await solver.ready();
    // The last move is made offline, so the result can't reach the service before the app is
    // started again.
    if (move === 'h6f7') await connection.cut();
    await solver.play(move);
  }
  await startAgain(page);
  await solver.start();
  await solver.ready();
  // A wrong move is enough here: it ends the second problem and brings up a rating to read.
  await solver.play('b3b7');
  await solver.seesResult(/^close/);
  // The rating before the second problem must already contain the gain from the first, which
  // proves that the stored result was sent after the restart.
  expect((await ratings(page)).before).toBeGreaterThan(FIRST_RATING + 1);
  await solver.showSolution();
  await solver.openDetails();
  await solver.seesSession('0/1'); // the session before the start is over
});

test('a problem that was solved while the disk of the service was full counts once there is room', async ({ page }) => {
  const folder = mkdtempSync(join(tmpdir(), 'service-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const solver = new Solver(page, 'tactics');
  await openApp(page, await serve({ folder, tactics: [SMOTHERED, SMOTHERED] }), 'demo');
  await solver.start();
  await solver.ready();
  await solver.play('b3g8');
  await solver.ready();
  // Replaces the method on the prototype, which reaches the service's database because the service
  // runs in the same process as the test. It happens between the two moves, so the storage fails
  // when the result arrives.
  const write = vi.spyOn(Database.prototype, 'write').mockImplementation(() => {
    throw new Error('full');
  });
  // Also restores the method when the test fails before it does so itself, so that later tests can
  // write again.
  onTestFinished(() => write.mockRestore());
  await solver.play('h6f7');
  await page.getByText("Your changes can't be saved right now.").waitFor();
  await startAgain(page); // the app also starts without room, and sends the result again
  write.mockRestore();
  await solver.start();
  await solver.ready();
  await solver.play('b3b7');
  await solver.seesResult(/^close/);
  expect((await ratings(page)).before).toBeGreaterThan(FIRST_RATING + 1);
});

test('the source game comes although the request for it was lost', async ({ page }) => {
  const source = { game: 1, white: 'Anna', black: 'Bert', opening: 'Sicilian Defence', eco: 'B20' };
  const service = await serve({ tactics: [{ ...SMOTHERED, source }] });
  const connection = await Connection.of(page);
  const solver = new Solver(page, 'tactics');
  // The first request for the source gets lost, so the names can only appear if the app asks
  // again.
  service.fault({ on: 'get-problem-source', drop: 'before' });
  await openApp(page, service, 'demo');
  await solver.start();
  await solver.ready();
  await solver.play('b3b7');
  await solver.seesResult(/^close/);
  await solver.showSolution();
  await solver.openDetails();
  await page.tap('.ov-problem-info-collapsible .ov-collapse-icon');
  await connection.waitFor('text=Anna vs Bert');
});

test('whoever waits for a book learns that the connection is missing', async ({ page }) => {
  const service = await serve();
  const line = await Connection.of(page);
  await openApp(page, service, 'demo');
  service.fault({ on: 'read-book-from-id', swallow: true });
  await page.goto(`${service.url}/chess-books/`);
  await page.getByRole('button', { name: 'Read: Six Ways to Mate' }).tap();
  // In real time: the notice disappears when the app connects again, which a busy page might do before drawing it.
  await page.waitForSelector('ov-snackbar:has-text("Waiting for a connection")');
  // The swallowed request gets no answer on the old line. Cutting and restoring it makes the app
  // connect anew, and the book must then come without another tap.
  await line.cut();
  await line.restore();
  await page.waitForSelector('.booktitle:has-text("Six Ways to Mate")');
});

test('a phone whose user was signed out elsewhere says so, and leads to the login', async ({ page }) => {
  const service = await serve();
  const connection = await Connection.of(page);
  await openApp(page, service, 'demo');
  // Reconnecting while still signed in must change nothing. Only the logout further down may bring
  // up the message.
  await connection.cut();
  await connection.restore();
  await page.tap('.ov-mobile-tactics-launch'); // the user is still signed in, so no dialog is in the way
  await page.goBack();
  await page.evaluate("history.replaceState(null, '', '/index.html#')"); // where "Back" leads after a login
  // The context's requests share their cookies with the page, so this signs the user out behind
  // the back of the open app.
  await page.context().request.post(`${service.url}/api/logout`, { headers: { origin: service.url } });
  await connection.waitFor('text=You have been signed out');
  await page.getByRole('button', { name: 'Ok' }).tap();
  await page.waitForSelector('#ov-login-button');
});

test("a guest's page becomes the user's after a login in another tab", async ({ page }) => {
  const service = await serve();
  const connection = await Connection.of(page);
  await openApp(page, service);
  await goTo(page, '/chess-tactics');
  // Following the link outside the page sets the cookies that the page shares, as a login in
  // another tab would. The page has to notice by itself, and stay in the tactics.
  await page.context().request.get(await service.signInLink('ada'));
  await connection.waitFor('body:not(.is-guest)');
  await seesView(page, 'tactics');
});

test("what a user changes offline doesn't reach the account of whoever signs in meanwhile", async ({ page }) => {
  const service = await serve();
  const connection = await Connection.of(page);
  const topPlayer = page.getByLabel('Player at top');
  const openSolving = async () => {
    await goTo(page, '/settings');
    await page.getByRole('tab', { name: 'Solving' }).tap();
  };
  await openApp(page, service, 'demo');
  await openSolving();
  await connection.cut();
  // Changes the setting of the first user while offline, so the change is still waiting when the
  // second user signs in.
  await topPlayer.tap();
  await page.context().request.get(await service.signInLink('ada')); // in another tab
  await connection.waitFor('text=You have been signed out');
  await page.getByRole('button', { name: 'Ok' }).tap();
  await seesView(page, 'home');
  await openSolving();
  // The settings now belong to the second user. A checked box would mean that the waiting change
  // went to the wrong account.
  expect(await topPlayer.isChecked()).toBe(false);
});

/** The user's rating before and after the result that shows. */
async function ratings(page: Page): Promise<{ before: number; after: number }> {
  const text = await page.innerText('chess-tactics problem-result');
  // Reads the new rating and, in parentheses, its change. For "1512 (+12)" the spaces go first,
  // then after is 1512, change is 12 and before is 1500. If nothing matches, both become NaN and
  // the callers' comparisons fail.
  const [, after, change] = /([\d.]+)\(([^)]+)\)/.exec(text.replace(/\s/g, '')) ?? [];
  return { before: Number(after) - Number(change), after: Number(after) };
}
