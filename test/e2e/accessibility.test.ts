/*
 * Walks through the app on phone pages and has each view checked for accessibility faults, then
 * solves a problem by keyboard while following the focus. A tour is a function that starts at the
 * home page, brings up one view after another and calls `look` at each. `look` checks what shows
 * at that moment, so a tour waits for a sign that the view is there before it calls it. The faults
 * of all tours go into one list, which must be empty at the end.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { findFaults } from './checker.ts';
import { goTo, openApp, openGallery, playMove, sees, seesView, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

const GAME = '[White "Anna"] [Black "Ben"] [Result "1-0"]\n\n1. e4 e5 2. Qh5 Nc6 3. Bc4 Nf6 4. Qxf7# 1-0';
/**
 * The position is the one before `prevmove`: Black is to move and the king still stands on h8.
 */
const ROOK = { position: '7k/8/5K2/8/8/8/8/R7 b - - 0 1', prevmove: 'h8g8', moves: 2, rating: 1500 };
/**
 * Leaves out a dialog with an inert direct child, since inert content can't be used or focused.
 */
const DIALOG = 'ov-dialog:not(:has(> [inert]))';

/** Checks what shows now, or only a part of it. */
type Look = (view: string, part?: string) => Promise<void>;

/**
 * An exact name is needed because names match by part otherwise: `Load` would also find `Load
 * PGN`. Tapping works only on a page with touch.
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap();

/** Opens a dialog, checks it and closes it by the key that does so everywhere. */
async function lookAtDialog(page: Page, look: Look, title: string, open: () => Promise<unknown>): Promise<void> {
  await open();
  await page.getByRole('dialog', { name: title, exact: true }).waitFor();
  await look(title, DIALOG);
  await page.keyboard.press('Escape');
  // The next step must not start while the closed dialog is still in the page, where it could be
  // taken for the new one.
  await page.waitForSelector('ov-dialog', { state: 'detached' });
}

async function visitAsGuest(page: Page, look: Look): Promise<void> {
  await look('home');
  await page.tap('.ov-drawer-button');
  await page.tap('#ov-lang-selector-small');
  await page.getByRole('menuitem', { name: 'Deutsch' }).waitFor();
  await look('drawer with languages', '.ov-side-menu');
  await page.keyboard.press('Escape');
  await page.tap('#ov-login-show-drawer-button');
  await page.getByRole('tabpanel', { name: 'Log in' }).waitFor();
  await look('login');
  await page.getByRole('tab', { name: 'Register' }).tap();
  await look('registration', 'login-register');
  // The selector serves twice: its element shows that the page has arrived, and the check is
  // limited to it.
  for (const [path, panel] of Object.entries({
    '/privacy': 'privacy-policy',
    '/tos': 'terms-of-service',
    '/chess-endgames': '.ov-endgames-mobile-panel',
  })) {
    await goTo(page, path);
    await page.locator(panel).waitFor();
    await look(path, panel);
  }
  await goTo(page, '/game-analysis');
  await press(page, 'Load PGN');
  await page.getByRole('textbox', { name: 'PGN' }).fill(GAME);
  await look('PGN entry', DIALOG);
  await press(page, 'Load');
  // Text that starts with `1.e4(` shows that the entered game has reached the graph.
  await sees(page, '.ov-db-material-graph-selected-output', /^1\.e4\(/);
  await look('analysed game');
}

async function analyse(page: Page, look: Look): Promise<void> {
  // Expects the menu to be closed, since the same button opens and closes it. That is why it is
  // tapped a second time after the look at the open menu.
  const choose = async (name: string) => {
    await page.tap('analysis-board fab-menu');
    await page.tap(`analysis-board .ov-board-action-${name}`);
  };
  await page.tap('.ov-mobile-analysis-board-launch');
  await playMove(page, 'analysis-board', 'e2e4');
  await press(page, 'Go');
  // A move in the first line shows that the analysis has begun to give results.
  await page.waitForSelector('[data-line-id="1"] .ov-move');
  await page.tap('analysis-board fab-menu');
  await look('analysis board with menu');
  await page.tap('analysis-board fab-menu');
  await press(page, 'Stop');
  await lookAtDialog(page, look, 'Annotations', async () => {
    await choose('annotate');
    await page.getByRole('tab', { name: 'Symbols' }).tap();
  });
  await lookAtDialog(page, look, 'Board Settings', () => choose('settings'));
  await lookAtDialog(page, look, 'Game PGN', () => choose('showPgn'));
  await lookAtDialog(page, look, 'Setup Board', () => press(page, 'Setup board'));
}

async function solve(page: Page, look: Look): Promise<void> {
  const solver = new Solver(page, 'tactics');
  await page.tap('.ov-mobile-tactics-launch');
  await page.getByRole('button', { name: 'Start', exact: true }).waitFor();
  await look('offer to start');
  await press(page, 'Start');
  await solver.ready();
  // The service hands out the same problem twice. The first is solved with b3g8 and h6f7, the
  // second failed on purpose with b3b7, so both results are seen.
  await solver.play('b3g8');
  await solver.ready();
  await solver.play('h6f7');
  await solver.seesResult(/^check/);
  await page.waitForSelector('.ov-notice');
  await look('solved, with a badge');
  await page.tap('.ov-tactics-next-button');
  await solver.ready();
  await solver.play('b3b7');
  await solver.seesResult(/^close/);
  await look('failed', 'chess-tactics');
  await solver.openDetails();
  // `all()` below doesn't wait but takes the headers that exist at that moment, so the details
  // have to be there first.
  await page.locator('chess-tactics .ov-tag').waitFor();
  for (const header of await page.locator('chess-tactics .ov-collapsible-header-icon:visible').all())
    await header.tap();
  await look('details');
  await lookAtDialog(page, look, 'Sacrifice', () => page.tap('chess-tactics .ov-tag button'));
  await lookAtDialog(page, look, 'Add tag', () => press(page, 'Add tag'));
  await lookAtDialog(page, look, 'Change problem set', () => press(page, 'Change set'));
  await goTo(page, '/');
  await new Solver(page, 'endgames').start();
  await new Solver(page, 'endgames').ready();
  await press(page, 'Give Up');
  await page.waitForSelector('endgame-scores tr[id]');
  await look('endgame');
}

async function guess(page: Page, look: Look): Promise<void> {
  await page.tap('.ov-mobile-gtm-launch');
  await page.getByRole('button', { name: 'Play game' }).first().waitFor();
  await look('choice of a game to guess', DIALOG);
  await page.getByRole('button', { name: 'Play game' }).first().tap();
  // The ticking clock tells that the game has started and the choice of games is over.
  await page.waitForSelector('.ov-mobile-gtm-clock-spinner .ov-clock-ticking');
  await look('guessing');
  await page.tap('guess-the-move .ov-board-action-info');
  await seesView(page, 'sub-view-gtm-info');
  await look('details of guessing');
}

async function manage(page: Page, look: Look): Promise<void> {
  await page.tap('.ov-mobile-stats-launch');
  await page.getByText('No attempts yet').waitFor();
  await look('history');
  await goTo(page, '/settings');
  // Needed before `all()`, which would give an empty list, and so no checks, if the tabs weren't
  // there yet.
  await page.getByRole('tab', { name: 'Account' }).waitFor();
  for (const tab of await page.getByRole('tab').all()) {
    await tab.tap();
    await look(`settings, ${await tab.innerText()}`, '.ov-active-tab-panel');
  }
}

test('the checker finds no fault in any view, dark or light', async ({ newPhone }) => {
  // Collected instead of asserted one by one, so a single run reports the faults of all views.
  const faults: string[] = [];
  const lookerAt =
    (page: Page): Look =>
    async (view, part) =>
      void faults.push(...(await findFaults(page, view, part)));
  // The motif gives the problem its tag, which `solve` taps to open the dialog `Sacrifice`.
  const problem = { ...SMOTHERED, motifs: ['Sacrifice'] };
  const service = await serve({ tactics: [problem, problem], endgames: [ROOK] });
  // Gives each visit a page of its own and runs its tours one after another, going home after
  // each, where the next one expects to start.
  const visit = async (username: string | undefined, ...tours: (typeof solve)[]) => {
    const page = await newPhone();
    await openApp(page, service, username);
    for (const tour of tours) {
      await tour(page, lookerAt(page));
      await goTo(page, '/');
    }
  };
  const readMotifs = async () => {
    const page = await newPhone();
    await openGallery(page, 'motifs');
    await page.locator('ov-motifs-new pgn-viewer').first().waitFor();
    // One motif stands for all. Each board brings headings of its own, after which those of the next seem out of order.
    await lookerAt(page)('motifs', '.ov-motif-contents, .ov-motif-description:nth-child(3)');
  };
  // The visits run side by side against one service. `manage` waits for `No attempts yet`, so it
  // needs another user than the one who solves.
  await Promise.all([
    visit(undefined, visitAsGuest),
    visit(undefined, analyse),
    visit('anna', solve),
    visit('berta', manage, guess),
    readMotifs(),
  ]);
  expect(faults).toEqual([]);
});

test('a player solves with the keyboard alone, and the focus is never lost', async ({ page }) => {
  const solver = new Solver(page, 'tactics');
  // Waits until the element that has the focus bears the name, either as the start of its
  // `aria-label` or as its exact text.
  const focused = (name: string) => page.locator(`:focus:is([aria-label^="${name}"], :text-is("${name}"))`).waitFor();
  await openApp(page, await serve({ tactics: [{ ...SMOTHERED, motifs: ['Sacrifice'] }] }), 'demo');
  // `press` on a locator focuses the element before it sends the key. What is tested is where the
  // focus goes afterwards.
  await page.getByRole('button', { name: 'Tactics' }).press('Enter');
  await page.locator(':focus', { hasText: 'Start' }).press('Enter');
  await focused('Chess Tactics');
  await solver.ready();
  for (const key of ['Tab', 'Tab']) await page.keyboard.press(key); // past the description of the position
  // The line break is sent as the Enter key, which enters the move.
  await page.keyboard.type('b3g8\n');
  await solver.ready();
  // Typed without going back to the field, so this works only if the focus has stayed there
  // through the first move and its answer.
  await page.keyboard.type('h6f7\n');
  await solver.seesResult(/^check/);
  await page.getByRole('button', { name: 'Display problem details' }).press('Enter');
  await focused('Problem details');
  await page.getByRole('button', { name: 'Vote up' }).press('Enter');
  // The first vote opened this dialog. After the second, the focus must be on the button whose
  // name now has the new count.
  await page.getByRole('dialog', { name: 'Sacrifice' }).getByRole('button', { name: 'Vote up' }).press('Enter');
  await focused('Vote up: +3');
  await page.getByRole('button', { name: 'Back', exact: true }).press('Enter');
  // Leaving the details must bring the focus back to the button that opened them.
  await focused('Display problem details');
});
