/*
 * Walks through the features that the home view offers, once as a guest and once as a new user,
 * and fails if the console reports an error on the way. Each feature has a `Use`, stored under the
 * name that its launch button carries in its class. The tables for guest and user are merged with
 * the common one, and the test compares their names with the buttons before it taps them in turn.
 * All uses run on one page, so what one leaves behind is there for the next.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { goTo, openApp, playMove, press, seesView, serve, test } from './journey.ts';
import { ROOK, SMOTHERED, Solver } from './solver.ts';

/** A feature's first use, from the tap on the home view to something that answers. */
type Use = (page: Page) => Promise<unknown>;

/**
 * The view is a closed one for guests, so the offer to register is the answer that counts here.
 */
const offersAccount: Use = (page) => page.locator('.ov-mobile-cta-register-button:visible').waitFor();

const seesGame = (page: Page) => page.waitForSelector('.ov-playing-playing-mode chess-board .ov-square');

/**
 * These entries are spread first into both sets below, and `Object.entries` keeps that order, so
 * they also run first.
 */
const EVERYBODY: Record<string, Use> = {
  // Must come before the problems: while one of them is open, analysing isn't allowed.
  'analysis-board': async (page) => {
    await playMove(page, 'analysis-board', 'e2e4');
    await press(page, 'Go');
    await page.waitForSelector('[data-line-id="1"] .ov-move');
  },
  tactics: async (page) => {
    await press(page, 'Start');
    await new Solver(page, 'tactics').ready();
  },
};
const GUEST: Record<string, Use> = {
  endgames: offersAccount,
  'opening-training': offersAccount,
  gtm: offersAccount,
  playing: async (page) => {
    await press(page, 'I agree not to use chess engines');
    await press(page, 'Create challenge');
    await page.getByRole('button', { name: /^Ok/ }).tap();
    await seesGame(page); // if nobody else accepts the challenge, a computer player does
  },
};
/**
 * For a signed-in user, the same names as a guest's lead to real use, and "stats" is added.
 */
const USER: Record<string, Use> = {
  endgames: async (page) => {
    await press(page, 'Start');
    await new Solver(page, 'endgames').ready();
  },
  'opening-training': async (page) => {
    await press(page, 'Input repertoire by making moves');
    await page.locator('ov-dialog input[type=text]').fill('Spanish');
    await page.locator('ov-dialog').getByRole('button', { name: 'Create' }).tap();
    await press(page, 'Ok');
    await playMove(page, '.ov-ot-chess-board', 'e2e4');
  },
  gtm: async (page) => {
    await page.getByRole('button', { name: 'Play game' }).first().tap();
    await page.waitForSelector('.ov-mobile-gtm-clock-spinner .ov-clock-ticking');
  },
  stats: (page) => page.getByText('No attempts yet').waitFor(),
  playing: async (page) => {
    await press(page, 'I agree not to use chess engines');
    // A challenge must stand in the table before there is a row to tap.
    await page.waitForSelector('.ov-seek-table .ov-dt-row');
    await page.waitForTimeout(400); // a row that has just moved ignores taps
    await page.tap('.ov-seek-table .ov-dt-row');
    await seesGame(page);
  },
};

test.for([
  { who: 'guest', username: undefined, features: { ...EVERYBODY, ...GUEST } },
  { who: 'user', username: 'nina', features: { ...EVERYBODY, ...USER } },
])('a new $who uses every feature of the home view, without an error', async ({ username, features }, { page }) => {
  const errors: string[] = [];
  // Listening begins before the app is opened, so that errors during its start count too.
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  const service = await serve({ warmEngine: true, tactics: [SMOTHERED], endgames: [ROOK] });
  await openApp(page, service, username);
  // Takes the feature's name from the class of each button: "ov-mobile-tactics-launch" gives
  // "tactics".
  const launches = await page
    .locator('.ov-home-feature-launch-button')
    .evaluateAll((buttons) => buttons.map(({ className }) => /ov-mobile-([\w-]+)-launch/.exec(className)?.[1]));
  // Fails in both directions: if a button has no `Use` here, and if a `Use` has lost its button. A
  // new feature therefore needs an entry above.
  expect(launches.toSorted()).toEqual(Object.keys(features).toSorted());
  for (const [name, use] of Object.entries(features)) {
    await page.tap(`.ov-mobile-${name}-launch`);
    await use(page);
    // Goes home inside the running app. A reload would throw away the state that earlier features
    // left.
    await goTo(page, '/');
    await seesView(page, 'home');
  }
  expect(errors).toEqual([]);
});
