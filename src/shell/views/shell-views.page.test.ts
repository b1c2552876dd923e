import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { EventAggregator } from '../../foundation/events.ts';
import { fill, html } from '../../foundation/markup.ts';
import { Router } from '../../foundation/router/router.ts';
import { chunks } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { drawer } from '../frame/drawer.ts';
import { topBar } from '../frame/top-bar.ts';
import { routes } from '../routes.ts';
import { readLoadData, type StartData } from '../start/load-data.ts';
import { viewPanels } from './panels.ts';
import { ShellViews } from './shell-views.ts';

const PLAYER: StartData = {
  ...readLoadData({
    tacticConfig: '{"uid":7}',
    endgameConfig: '{}',
    playingConfig: '{}',
    openingTrainingConfig: '{}',
    gtmConfig: {},
    playingUsername: 'ada',
    modulesBase: '/',
  }),
  device: undefined,
};

/** What the screens were asked to do, in its order. */
const orders: string[] = [];
const busy = { solving: false, playing: false };
/**
 * One board for the viewers of all tests. The hooks below don't reset it, so its hub and its
 * orientation outlast a test.
 */
const viewerBoard = {
  eventHub: new EventAggregator(),
  flipped: false,
  isFlipped: () => viewerBoard.flipped,
  flipBoard: () => {
    viewerBoard.flipped = !viewerBoard.flipped;
    orders.push('flipBoard');
  },
};

/** The screens, as far as the shell knows them: the orders that they take, and what they answer. */
const STAND_INS: Record<string, [orders: string[], answers?: object]> = {
  'chess-tactics': [
    ['showStartDialog', 'getProblem'],
    { conf: {}, isProblemActive: () => busy.solving, setSolvingMode() {}, showSolver() {} },
  ],
  'guess-the-move': [['displayGameSelector']],
  'analysis-board': [['initParent'], { initFromGame: (game: PgnGame) => void orders.push(game.getTag('White')) }],
  'game-analysis-pgn-viewer': [['setupFromPGN'], { board: viewerBoard }],
  'problems-history': [['refresh']],
  'playing-ui': [[], { getPlaying: () => ({ isPlayingLive: () => busy.playing }) }],
  'opening-training-ui': [
    ['setMobileUI', 'followAddress', 'showRepertoireSettingsPanel', 'showGlobalStatsPanel', 'showRepertoireStatsPanel'],
  ],
};

/**
 * Gives the element a method for each order that only notes its own name, besides the fixed
 * answers. A tag that is already defined is left alone, since defining it twice would throw; this
 * lets each test ask for all tags again.
 */
function standIn(tag: string): void {
  const [names = [], answers] = STAND_INS[tag] ?? [];
  class Screen extends HTMLElement {}
  Object.assign(Screen.prototype, answers, ...names.map((name) => ({ [name]: () => void orders.push(name) })));
  if (!customElements.get(tag)) customElements.define(tag, Screen);
}

class Shell extends ShellViews {
  connectedCallback(): void {
    this._start = PLAYER;
    this._router = new Router({ routes: routes(this) });
    fill(this, viewPanels(PLAYER));
  }
}
customElements.define('test-shell', Shell);

const openShell = () => document.body.appendChild(new Shell());
/**
 * The test page's own address. The tests push addresses of the app, and `afterEach` puts this one
 * back.
 */
const testAddress = location.href;

beforeEach(() => {
  orders.length = 0;
  Object.assign(busy, { solving: false, playing: false });
});
afterEach(() => {
  document.body.replaceChildren();
  document.body.className = '';
  history.replaceState(null, '', testAddress);
  vi.restoreAllMocks();
});

// These two come first: an element that has been defined stays so.
test('features that the app lacks have no button, no entry and no address', () => {
  const shell = openShell();
  const frame = String(html`${drawer(PLAYER)}${topBar()}${viewPanels(PLAYER)}`);
  expect(frame).not.toMatch(/playing|play-chess|opening|gtm|guess|analysis|stats|tactic|endgame/i);
  shell.pushRoute('/guess-the-move');
  expect(shell.getView()).toBeUndefined();
});

test('a screen whose code comes late does only what the user still wants', async () => {
  // Replaced at once by the promise's `resolve`, because a promise runs its executor
  // synchronously. The code of the screen stays away until the test calls it.
  let arrive = () => {};
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  chunks.set('chess-tactics', () => arrived.then(() => standIn('chess-tactics')));
  const shell = openShell();
  // All three visits happen before the screen exists. The first would show the start dialog, but
  // the user has since gone home and on to problem 12, so `getProblem` is the only order left.
  for (const address of ['/chess-tactics', '/', '/chess-tactics/12']) shell.pushRoute(address);
  arrive();
  await expect.poll(() => orders).toEqual(['getProblem']);
});

function openWholeApp(): Shell {
  Object.keys(STAND_INS).forEach(standIn);
  return openShell();
}

// Each row holds the addresses to visit, separated by spaces, then the final view and the orders
// given on the whole way. The second row, for example, visits the statistics twice but expects a
// single `refresh`.
test.each([
  ['/guess-the-move /guess-the-move-info', 'gtm', ['displayGameSelector']],
  ['/chess-statistics / /chess-statistics/', 'stats', ['refresh']],
  ['/chess-statistics/alice', undefined, []],
  ['/analysis-board/play-computer', 'analysis-board', ['initParent']],
  ['/game-analysis', 'game-analysis', []],
  ['/opening-trainer-settings', 'opening-training', ['setMobileUI']],
  ['/opening-training/repertoire/A.b%2Fc', 'opening-training', ['setMobileUI', 'followAddress']],
  ['/opening-training /opening-training-manage-repertoires', 'opening-training', ['setMobileUI']],
  [
    '/opening-training /opening-trainer-settings',
    'opening-trainer-settings',
    ['setMobileUI', 'showRepertoireSettingsPanel'],
  ],
  [
    '/opening-training /opening-trainer-stats-global',
    'opening-trainer-stats-global',
    ['setMobileUI', 'showGlobalStatsPanel'],
  ],
])('the way %s ends in the view %s', (way, view, given) => {
  const shell = openWholeApp();
  for (const address of way.split(' ')) shell.pushRoute(address);
  expect([shell.getView(), orders]).toEqual([view, given]);
});

// In the second row both reasons apply. The shell asks the tactics screen before the playing one,
// so the problem is what the user is told about.
test.each([
  [{ playing: true }, 'while playing live games'],
  [{ playing: true, solving: true }, 'while a problem is being solved'],
])('the analysis board is refused for %o', (state, reason) => {
  const refuse = vi.spyOn(DialogElement, 'showError').mockImplementation(vi.fn());
  const back = vi.spyOn(history, 'back').mockImplementation(() => {});
  const shell = openWholeApp();
  shell.pushRoute('/');
  Object.assign(busy, state);
  // A launch by button is refused before the address changes, so there is nothing to go back from.
  // The address pushed below has already changed when the refusal comes, and needs `history.back`.
  shell.launchAnalysis();
  expect([location.pathname, back.mock.calls.length]).toEqual(['/', 0]);
  shell.pushRoute('/analysis-board');
  // The mocked `back` fires no `popstate`, for which the second refusal waits. The message checked
  // next is therefore the one from `launchAnalysis`.
  expect(back).toHaveBeenCalledOnce();
  expect(String(refuse.mock.lastCall?.[0])).toContain(reason);
  expect([shell.getView(), orders]).toEqual(['home', []]);
});

test('of files that the phone hands over only the last one wanted is shown, or what is wrong with it', async () => {
  const complain = vi.spyOn(DialogElement, 'showError').mockImplementation(vi.fn());
  const shell = openWholeApp();
  const gameOf = (player: string) => new PgnGame({ tags: new Map([['White', player]]) });
  const steps = history.length;
  let arrive = (_: PgnGame) => {};
  const late = new Promise<PgnGame>((resolve) => {
    arrive = resolve;
  });
  const first = shell.analyseGame(() => late);
  // The second launch takes the place of the first while that one still waits for its file. Bob's
  // game then arrives for a launch that is no longer the latest, and is dropped. The history grows
  // by one step only, as the board was already open and the address is replaced.
  await shell.analyseGame(async () => gameOf('Ada'));
  arrive(gameOf('Bob'));
  await first;
  expect([orders, history.length - steps]).toEqual([['initParent', 'initParent', 'Ada'], 1]);

  const fail = () => Promise.reject(new Error('<b>'));
  const left = shell.analyseGame(fail);
  // Leaves before the failure is handled, so the error no longer concerns the user and no dialog
  // appears.
  shell.showHome();
  await left;
  expect(complain).not.toHaveBeenCalled();
  await shell.analyseGame(fail);
  expect(String(complain.mock.lastCall?.[0])).toBe('&lt;b&gt;');
});

test('a finished game opens in the viewer, whose board leads on to a game against the computer', () => {
  // The viewer's board is shared, and a shell of an earlier test may still listen on the old hub.
  // It would answer the event below as well.
  viewerBoard.eventHub = new EventAggregator();
  const shell = openWholeApp();
  const game = { pgn: '1. e4', analysis: [], thinkTimes: [], difficulty: [], nags: [], flip: true };
  shell.launchGameAnalysis(game);
  shell.launchGameAnalysis(game);
  shell.showGameAnalalysis();
  // The second launch finds the board turned already, so there is one `flipBoard`, and opening the
  // view without a game adds no order. `splice` also empties the list for the next check.
  expect([viewerBoard.flipped, orders.splice(0)]).toEqual([true, ['setupFromPGN', 'flipBoard', 'setupFromPGN']]);
  viewerBoard.eventHub.fire('launchMobileAnalysisBoard', { playComp: true });
  // A single `initParent` after three openings shows that the shell listens to the board from the
  // first visit only.
  expect(orders).toEqual(['initParent']);
  expect(location.pathname).toBe('/analysis-board/play-computer');
});

test('who asks for another problem than the one that he is solving learns why it does not come', () => {
  const tell = vi.spyOn(snackbar, 'showToast');
  const shell = openWholeApp();
  shell.pushRoute('/chess-problems/12');
  busy.solving = true;
  for (const address of ['/chess-tactics', '/chess-problems/12']) shell.pushRoute(address);
  // Compares all calls, so a toast for each of the two addresses would fail here.
  expect(tell.mock.calls).toEqual([['Finish this problem first.']]);
});

test('a dialog goes with the view that it lies over, but stays on the pages of that view', () => {
  const shell = openWholeApp();
  shell.pushRoute('/chess-tactics');
  const dialog = DialogElement.showInfo('');
  shell.pushRoute('/chess-tactics-info');
  expect(dialog.closed).toBe(false);
  shell.pushRoute('/');
  expect(dialog.closed).toBe(true);
});

test('a new problem takes the user from the details to the board, without a step in the history', () => {
  const shell = openWholeApp();
  shell.infoClicked(0);
  shell.aboutToLoadProblem(1);
  expect(location.pathname).toBe('/chess-tactics-info');
  shell.aboutToLoadProblem(0);
  expect([location.pathname, orders]).toEqual(['/chess-tactics', []]);
  // Compares the whole class name, so a class left over from the details would show up.
  expect(document.body.className).toBe('ov-mobile-view-tactics ov-mobile-view-sub-view-tactics-board');
});
