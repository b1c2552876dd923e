// Measures what an hour of each pastime leaves behind: the page's memory after a short while, after half of the hour, and
// at its end. Everything that a player does in an hour is done here in a minute or two.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright';
import { BoardState } from '../../src/chess/board-state.ts';
import { WHITE } from '../../src/chess/piece.ts';
import { PHONE, quickGame, withApp } from '../bench-app.ts';
import { beginGame, enterAsGuest, enterPlaying } from '../guest-player.ts';
import { keepForDemo, storedRepertoire } from '../large-repertoire.ts';

/**
 * Only printed in the heading, like the goal for nodes: no figure is compared with it, so the
 * reader judges the result.
 */
const GOAL_MB = 10;
/** For the second half of the hour. A game's log, and the tree of a repertoire, still fill up to their full size then. */
const GOAL_NODES = 3000;
/**
 * Shared by two steps that must agree: it is stored for the demo account before the app starts,
 * and the opening answers are looked up in it.
 */
const repertoire = storedRepertoire(2000);

/** Something that players do again and again. */
interface Pastime {
  name: string;
  /** How often it is done in an hour. */
  rounds: number;
  /** Goes there from the home view. Resolves with the function for one round. */
  begin(page: Page, url: string): Promise<(round: number) => Promise<unknown>>;
}

/**
 * Each round gives a problem up, looks at its solution and asks for the next. It ends only when
 * that one is active, because the following round starts with the button for giving up.
 */
const TACTICS: Pastime = {
  name: 'tactics problems',
  rounds: 120,
  async begin(page) {
    await page.tap('.ov-mobile-tactics-launch');
    await page.getByRole('button', { name: 'Start', exact: true }).tap();
    return async () => {
      await page.tap('chess-tactics .ov-problem-give-up-button');
      await page.tap('.ov-tactics-solution-button');
      await page.tap('.ov-tactics-next-button');
      await page.waitForFunction(() => document.querySelector('chess-tactics')?.isProblemActive());
    };
  },
};

const OPENINGS: Pastime = {
  name: 'opening answers',
  rounds: 300,
  async begin(page) {
    await page.tap('.ov-mobile-opening-training-launch');
    await page.tap('.ov-start-training');
    const fenNow = () => page.evaluate<string>(`document.querySelector('.ov-ot-chess-board').toFen()`);
    let before = '';
    return async () => {
      let fen = await fenNow();
      // Polls until White is to move in a position other than the one answered last. The first
      // round accepts any position with White to move, as `before` is still empty.
      while (fen === before || !fen.includes(' w ')) fen = await fenNow();
      before = fen;
      // Takes the first move stored for the position. The lookup uses the stripped FEN, so the
      // keys of the repertoire must have the same form.
      const lalg = repertoire.positions[BoardState.fenStripMoveClockEP(fen)]?.[0]?.lalg ?? '';
      // Repeats the drag until the position changes, so a round counts only once its move is on
      // the board.
      while ((await fenNow()) === fen) {
        await drag(page, '.ov-ot-chess-board', lalg); // a board that is still changing gives the piece back
        await page.waitForTimeout(50);
      }
    };
  },
};

/**
 * The page plays White against a second guest, who is driven from this process without a browser.
 */
const GAMES: Pastime = {
  name: 'bullet games',
  rounds: 30,
  async begin(page, url) {
    const opponent = await enterAsGuest(url);
    await page.context().clearCookies(); // guests challenge only each other
    // Loads the app again, now without the session cookie that `measure` had set.
    await page.goto(url);
    await enterPlaying(page);
    return async () => {
      await beginGame(page, opponent);
      // Empties the array in place, so that the news of earlier games doesn't pile up over the
      // rounds.
      opponent.news.length = 0;
      for (const move of quickGame(40)) {
        if (move.toMove() === WHITE) await tapMove(page, 'playing-board', move.toLALG());
        else opponent.comms.sendUserMove(opponent.room, move.toLALG());
        // Waits for the news of each move, by either side, before the next one is made. This keeps
        // the moves in order.
        await opponent.hear('xmppcomms:gameMoves');
      }
      // Ends the game after its 40 moves, and the rematch button then shows that the page has
      // noticed.
      opponent.comms.sendResign(opponent.gameId);
      await page.waitForSelector('.ov-rematch-button');
    };
  },
};

const STATISTICS: Pastime = {
  name: 'views of statistics',
  rounds: 60,
  async begin(page, url) {
    await page.goto(`${url}stats/demo/`);
    await page.waitForSelector('.ov-stats-content-home .ov-stats-panel');
    // Home comes last because the page opens with it, so even the first round changes the view.
    // Round 0 shows tactics, round 3 home, round 4 tactics again.
    const views = ['tactics', 'endgames', 'books', 'home'];
    return async (round) => {
      const view = views[round % views.length];
      await page.evaluate((name) => document.querySelector<HTMLElement>(`.ov-stats-link-${name}`)?.click(), view);
      // A view counts as shown when it has a panel and none of its progress circles is still open.
      await page.waitForFunction(
        (name) =>
          document.querySelector(`.ov-stats-content-${name} .ov-stats-panel`) &&
          !document.querySelector(`.ov-stats-content-${name} circular-progress:not(.ov-circular-progress--closed)`),
        view,
      );
    };
  },
};

const BOOKS: Pastime = {
  name: 'books opened',
  rounds: 60,
  async begin(page, url) {
    await page.goto(`${url}chess-books`);
    return async () => {
      const card = page.locator('.ov-latest-books-list book-details', { hasText: 'Six Ways to Mate' });
      await card.getByRole('button', { name: 'Read' }).tap();
      await page.locator('book-move-list[data-type=inline] .ov-move-notation').first().tap();
      await page.getByRole('button', { name: 'Hide board' }).tap();
      // Returns to the list, where the next round looks for the same book again.
      await page.goBack();
    };
  },
};

/**
 * Taps the two squares of a move: "e2e4" gives e2, then e4. `force` skips Playwright's checks,
 * which would otherwise wait while something else covers the square.
 */
async function tapMove(page: Page, board: string, lalg: string): Promise<void> {
  for (const square of [lalg.slice(0, 2), lalg.slice(2, 4)]) {
    await page.tap(`${board} [data-square-id=${square}]`, { force: true });
  }
}

async function drag(page: Page, board: string, lalg: string): Promise<void> {
  // Both positions count from the top left corner of the square, in pixels.
  const grip = { force: true, sourcePosition: { x: 20, y: 20 }, targetPosition: { x: 20, y: 20 } };
  const square = (name: string) => `${board} [data-square-id=${name}]`;
  await page.dragAndDrop(square(lalg.slice(0, 2)), square(lalg.slice(2, 4)), grip);
}

/**
 * Gives each pastime a browser context of its own, so that one doesn't add to the memory of the
 * next, and prints one line for it.
 */
async function measure(browser: Browser, url: string, sid: string, pastime: Pastime): Promise<void> {
  const context = await browser.newContext({ ...PHONE, reducedMotion: 'reduce' });
  // The cookie has to be there before the first page loads, so that the app starts with this
  // session.
  await context.addCookies([{ name: 'vovo2.sid', value: sid, url }]);
  const page = await context.newPage();
  await page.goto(url);
  await page.waitForSelector('body.ov-mobile-view-home');
  const tools = await context.newCDPSession(page);
  await tools.send('Performance.enable');
  // Lets pending work settle for a second and collects garbage before reading, so that the figures
  // show what is still held and not what merely awaits collection. A metric that the browser
  // doesn't report counts as 0.
  const weigh = async () => {
    await page.waitForTimeout(1000);
    for (let i = 0; i < 3; i++) await tools.send('HeapProfiler.collectGarbage');
    const { metrics } = await tools.send('Performance.getMetrics');
    const read = (key: string) => metrics.find(({ name }) => name === key)?.value ?? 0;
    return { mb: read('JSHeapUsedSize') / 2 ** 20, nodes: read('Nodes'), listeners: read('JSEventListeners') };
  };
  const round = await pastime.begin(page, url);
  const { rounds } = pastime;
  const weights: Awaited<ReturnType<typeof weigh>>[] = [];
  for (let done = 0; done < rounds; done++) {
    // Weighs before the round, when exactly `done` rounds are over: with 120 rounds after 20 and
    // 60, with 30 after 5 and 15. The first weight already includes what loading and the first
    // rounds take, so that doesn't appear as growth.
    if ([Math.ceil(rounds / 6), Math.ceil(rounds / 2)].includes(done)) weights.push(await weigh());
    await round(done);
  }
  weights.push(await weigh());
  // Joins one figure of the three weights in the order of time, with `digits` decimals.
  const change = (key: keyof (typeof weights)[number], digits = 0) =>
    weights.map((weight) => weight[key].toFixed(digits)).join(' → ');
  console.log(
    `${`${rounds} ${pastime.name}`.padEnd(26)}${change('mb', 1)} MB, ${change('nodes')} nodes, ${change('listeners')} listeners`,
  );
  await context.close();
}

const folder = mkdtempSync(join(tmpdir(), 'bench-memory-'));
try {
  // The folder must be filled before `withApp` gets it below.
  await keepForDemo(folder, repertoire);
  await withApp(async (browser, url, signIn) => {
    const context = await browser.newContext();
    // Opens the sign-in address once, in a context that serves only to obtain the session cookie.
    // All pastimes then start with that session.
    await (await context.newPage()).goto(signIn);
    const sid = (await context.cookies()).find(({ name }) => name === 'vovo2.sid')?.value ?? '';
    console.log(`After the tenth and the thirtieth minute of each, and after an hour. The goal is to grow by less than ${GOAL_MB} MB
in all, and in the second half by less than ${GOAL_NODES} nodes`);
    for (const pastime of [TACTICS, OPENINGS, GAMES, STATISTICS, BOOKS]) await measure(browser, url, sid, pastime);
    console.log();
  }, folder);
} finally {
  // Runs after a failure too, so no folder is left among the temporary files.
  rmSync(folder, { recursive: true });
}
