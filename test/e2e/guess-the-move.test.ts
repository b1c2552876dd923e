/*
 * Plays a whole game of guessing the master's moves, with a service that has a single, prepared
 * game. The judgements in `SHORT_GAME` fix the scores that the app must show, so no engine has to
 * work them out. `choose` opens the game, `guess` waits for the user's turn and plays, and
 * `seesResult` reads the answer. The game begins on one phone and ends on another, which works
 * because both share the service and the user.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { MasterGame } from '../../service/masters/master-games.ts';
import { openApp, playMove, sees, seesView, serve, test } from './journey.ts';
import { isInReach } from './touches.ts';

/** White is to guess e4, Qh5, Bc4 and Qxf7. */
const SHORT_GAME: MasterGame = {
  ...{ white: 'Anna', black: 'Bert', date: '1900.??.??', event: 'Lesson', site: 'Here', result: 'w' },
  ...{ opening: 'Open Game', eco: 'C20', colour: 'w', depth: 12 },
  moves: 'e2e4 e7e5 d1h5 b8c6 f1c4 g8f6 h5f7',
  judged: [
    '31 e2e4 e7e5 g1f3,28 d2d4 d7d5,-95 g2g4 d7d5',
    '35 g1f3 b8c6,-20 d1h5 b8c6,-95 g2g4 d7d5',
    '10 f1c4 g7g6,-900 h5e5 c6e5',
    '#1 h5f7,0 c4f7 e8e7',
  ],
};

const TICKING = '.ov-mobile-gtm-clock-spinner .ov-clock-ticking';

/** Plays a move as soon as the clock says that it is the user's turn. */
async function guess(page: Page, move: string): Promise<void> {
  await page.waitForSelector(TICKING);
  await playMove(page, 'guess-the-move', move);
}

async function choose(page: Page, button: string): Promise<void> {
  await page.tap('.ov-mobile-gtm-launch');
  await page.getByRole('button', { name: button }).tap();
}

/**
 * Sets the font size of the root element, so that sizes which depend on it grow as with a large
 * text setting.
 */
const setTextSize = (page: Page, size: string) =>
  page.evaluate((size) => document.documentElement.style.setProperty('font-size', size), size);

const seesResult = (page: Page, text: string) => sees(page, '.ov-gtm-result', text);

test("a master's game is guessed on two phones, and looked back on", async ({ page, newPhone }) => {
  const service = await serve({ masterGames: [SHORT_GAME] });
  await openApp(page, service, 'demo');
  await choose(page, 'Play game');
  await guess(page, 'e2e4');
  await seesResult(page, 'PlayedMasterMove:1.e4');
  await guess(page, 'g2g4');
  // Both scores come from the second entry of `judged`, in hundredths: -95 for g2g4 becomes -0.95,
  // and -20 for d1h5 becomes -0.20.
  await seesResult(page, '2.g4-0.95Master:2.Qh5-0.20');
  await setTextSize(page, '200%');
  const rating = page.locator('.ov-gtm-result-rating');
  // Large text in a low window leaves the least room for the rating. The upright size comes last,
  // so that the rest of the test goes on with it.
  for (const [width, height] of [
    [667, 331],
    [390, 844],
  ] as const) {
    await page.setViewportSize({ width, height });
    await rating.scrollIntoViewIfNeeded();
    expect(await isInReach(rating)).toBe(true);
  }
  await setTextSize(page, '100%');
  await page.waitForSelector(TICKING);
  // Two steps back and two forward end at the present position, where the next guess must still be
  // possible.
  for (const step of ['back', 'back', 'forward', 'forward']) await page.tap(`guess-the-move .ov-board-action-${step}`);
  await guess(page, 'f1c4');
  await seesResult(page, '3.Bc4');

  const second = await newPhone();
  await openApp(second, service, 'demo');
  await choose(second, 'Resume game');
  // This is the fourth and last guess, so the second phone must have received the three made on
  // the first.
  await guess(second, 'h5f7');
  await sees(second, '.ov-gtm-end-of-game-dialog', 'GameCompleted');
  await second.getByRole('button', { name: 'Ok' }).tap();
  await second.tap('guess-the-move .ov-board-action-toggle-score');
  // The engine's +0.35 is the best move in the same entry, g1f3 with 35.
  await sees(second, '.ov-gtm-move-list', /MASTER:-0.20.*PLAYED:-0.95.*ENGINE:\+0.35/);
  await second.tap('guess-the-move .ov-board-action-info');
  await seesView(second, 'sub-view-gtm-info');
  // Three of four match, since only g2g4 differed from the master's move.
  await sees(second, '.ov-gtm-left-column', /Source:AnnavsBert.*MasterMatches:3\/4.*MovesPlayed:4/);

  await second.tap('.ov-mobile-gtm-select-game-button');
  await second.getByRole('button', { name: 'Replay game' }).tap();
  await seesView(second, 'sub-view-gtm-board');
  await second.getByRole('button', { name: 'Play Unrated' }).tap();
  await guess(second, 'e2e4');
  // An unrated game must leave a 0 here.
  await sees(second, '.ov-gtm-result', /User:[\d.]+\(0\[/);
  expect(await second.locator('.ov-mobile-gtm-select-game-button').isVisible()).toBe(true);
});
