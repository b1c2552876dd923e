/*
 * Plays ten tactics problems in a row, once as a guest and once as a user, and ends each in its
 * own way: solved, failed, given up, retried, offline or with a flick. A table pairs each attempt
 * with the result it must show, and one loop runs them all. Meanwhile two sets collect the ids of
 * the problems and the places of the board, which must come to ten and one. The order of the table
 * matters, because the counts of the session follow from it.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { Connection } from './connection.ts';
import { openApp, sees, seesView, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';
import { fingersOn, middleOf } from './touches.ts';

const NEXT = '.ov-tactics-next-button';
const BOARD = 'chess-tactics chess-board';
/** On Android, the buttons of the top bar wait for a click. */
const ANDROID = { userAgent: 'Mozilla/5.0 (Linux; Android 14) Mobile' };

// A user's result has a bracket with a plus or minus, a guest's ends in plain digits.
test.for([
  { who: 'a guest', user: undefined, right: /^check\d+$/, wrong: /^close(32\.Qxb7)?\d+$/ },
  { who: 'a user', user: 'demo', right: /^check[\d.]+\(\+/, wrong: /^close.*\(-/ },
])('$who does ten problems', async ({ user, right, wrong }, { newPhone }) => {
  const page = await newPhone(ANDROID);
  const connection = await Connection.of(page);
  const solver = new Solver(page, 'tactics');
  const places = new Set<string>();
  // A Set compares objects by identity, so the box is kept as text; equal places then count once.
  const notePlace = async () => places.add(JSON.stringify(await page.locator(BOARD).boundingBox()));
  const play = async (...moves: string[]) => {
    for (const move of moves) {
      await solver.ready();
      await solver.play(move);
      await notePlace();
    }
  };
  // 32.Qg8+ and 33.Nf7#. The reply Rxg8 comes between them, and `ready` in `play` waits for the
  // player's turn.
  const solve = () => play('b3g8', 'h6f7');
  const fail = async () => {
    await play('b3b7');
    await solver.seesResult(wrong);
  };
  const failAndLook = async () => {
    await fail();
    await solver.showSolution();
  };
  const giveUp = async () => {
    await page.tap('chess-tactics .ov-problem-give-up-button');
    await solver.showSolution();
  };

  // The knight's check is not the solution, but it doesn't count as a failure either: the problem
  // can still be solved with the right result.
  const tryAnother = async () => {
    await play('h6f7');
    await solver.seesResult('32.Nf7+:Tryagain');
    await solve();
  };
  // The failure has already counted, so the solution afterwards shows a bare "check".
  const failAndRetry = async () => {
    await fail();
    await page.tap('.ov-tactics-retry-button');
    await solve();
  };
  const solveOffline = async () => {
    await connection.cut();
    await solve();
    await connection.waitFor(NEXT);
  };
  const solveWithFlick = async () => {
    await play('b3g8');
    // `flick` doesn't wait for the player's turn, as `play` does.
    await solver.ready();
    await flick(page, 'h6', 'f7');
  };
  const problems: [() => Promise<void>, RegExp][] = [
    [solve, right],
    [failAndLook, wrong],
    [tryAnother, right],
    [giveUp, wrong],
    [failAndRetry, /^check$/],
    [solveOffline, right],
    [solveWithFlick, right],
    [solve, right],
    [failAndLook, wrong],
    [solve, right],
  ];

  await openApp(page, await serve({ tactics: Array(20).fill(SMOTHERED) }), user);
  await solver.start();
  const ids = new Set<number | undefined>();
  for (const [done, [attempt, result]] of problems.entries()) {
    // Of the first seven, the first, third, sixth and seventh count as solved, which gives 4/7.
    if (user && done === 7) await changeSet(page, solver, 'Mixed', '4/7');
    if (done > 0) await page.tap(NEXT);
    await solver.ready();
    // The old result must be gone, or the check after the attempt could pass on it.
    await solver.seesResult(/^$/);
    ids.add(await page.evaluate(() => document.querySelector('chess-tactics')?.probData?.problem_id));
    await attempt();
    await solver.seesResult(result);
    // The full solution shows however the problem ended.
    await solver.seesMoves('31...Kh832.Qg8+Rxg833.Nf7#');
    await notePlace();
  }
  // The problems are copies, so only their ids tell that each "Next" brought another one.
  expect([ids.size, places.size]).toEqual([10, 1]);
  await solver.openDetails();
  // A new set begins a new count: of the last three problems, two were solved.
  if (user) await solver.seesSession('2/3');
  else await sees(page, 'chess-tactics .ov-problems-guest-text', 'Registerforfree');
});

/** Checks the count of the session, and chooses another problem set. */
async function changeSet(page: Page, solver: Solver, name: string, session: string): Promise<void> {
  await solver.openDetails();
  await seesView(page, 'sub-view-tactics-info');
  // Has to come before the choice of a set, which starts the count again.
  await solver.seesSession(session);
  await page.tap('chess-tactics .ov-problem-change-set-button');
  await page.locator('set-changer').getByText(name).tap();
  await sees(page, 'chess-tactics .ov-current-tactics-problem-set-name', name);
}

/** Drags a piece and releases it at full speed. */
async function flick(page: Page, from: string, to: string): Promise<void> {
  const square = (name: string) => middleOf(page.locator(`${BOARD} [data-square-id=${name}]`));
  const [start, end, touch] = await Promise.all([square(from), square(to), fingersOn(page)]);
  const way = [0.25, 0.5, 0.75, 1].map((part) => ({
    x: start.x + part * (end.x - start.x),
    y: start.y + part * (end.y - start.y),
  }));
  await touch('touchStart', start);
  // Doesn't wait for one event before it sends the next, so the finger has no time to slow down
  // before it lifts.
  await Promise.all([...way.map((point) => touch('touchMove', point)), touch('touchEnd')]);
}
