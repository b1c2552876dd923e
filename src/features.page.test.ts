/*
 * Runs the app's shell in a browser page with substitute elements in place of the real screens. A
 * test drives the shell through addresses and its launch methods, and the substitutes note in
 * `orders` which of their methods were called. The tests then compare that list, the current view,
 * the address and the history. `orders`, `busy` and `viewerBoard` are shared by the tests, and the
 * first two are reset before each one. The last tests render the panels directly and read their
 * markup.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import './features.ts';
import { PgnGame } from './chess/pgn/pgn-game.ts';
import { EventAggregator } from './foundation/events.ts';
import { fill, html } from './foundation/markup.ts';
import { endgames, tactics } from './problems/feature.ts';
import { openShell, startData } from './shell/test-shell.ts';
import { screenOf, viewPanels } from './shell/views/panels.ts';
import { DialogElement } from './ui/notices/dialog.ts';
import { snackbar } from './ui/notices/snackbar.ts';

/** The methods that were called on the screens, in their order. */
const orders: string[] = [];
/**
 * The substitutes read these flags at the moment of each call, so a test can change them after the
 * shell has opened.
 */
const busy = { solving: false, playing: false };
const viewerBoard = {
  eventHub: new EventAggregator(),
  flipped: false,
  // Refers to `viewerBoard` by name and not through `this`, so it also works when called detached
  // from the board.
  isFlipped: () => viewerBoard.flipped,
  flipBoard: () => {
    viewerBoard.flipped = !viewerBoard.flipped;
    orders.push('flipBoard');
  },
};

/** Stand-ins for the screens, by tag: the methods whose calls are noted in `orders`, and other members. */
const STAND_INS: Record<string, [orders: string[], answers?: object]> = {
  'chess-tactics': [
    ['showStartDialog', 'getProblem'],
    {
      conf: {},
      isProblemActive: () => busy.solving,
      awaited() {},
      setSolvingMode() {},
      showSolver() {},
    },
  ],
  'guess-the-move': [['displayGameSelector', 'getGame']],
  'analysis-board': [['initParent'], { initFromGame: (game: PgnGame) => void orders.push(game.getTag('White')) }],
  'game-analysis-pgn-viewer': [
    [],
    {
      board: viewerBoard,
      // Keeps the text on the element itself, as well as noting it, so that the element shows
      // which game it holds.
      setupFromPGN(this: { loadedText: string }, text: string) {
        this.loadedText = text;
        orders.push(text);
      },
    },
  ],
  'problems-history': [['refresh']],
  'playing-ui': [[], { getPlaying: () => ({ isPlayingLive: () => busy.playing }) }],
  'opening-training-ui': [
    ['setMobileUI', 'followAddress', 'showRepertoireSettingsPanel', 'showGlobalStatsPanel', 'showRepertoireStatsPanel'],
    { restored: Promise.resolve() },
  ],
};

/**
 * Makes a new class for each tag, because the registry refuses to define the same constructor
 * twice.
 */
function standIn(tag: string): void {
  const [names = [], answers] = STAND_INS[tag] ?? [];
  class Screen extends HTMLElement {}
  // The members go on the prototype, so they are there as soon as an element is created. Each
  // listed name becomes a method that notes its own name and returns undefined.
  Object.assign(Screen.prototype, answers, ...names.map((name) => ({ [name]: () => void orders.push(name) })));
  customElements.define(tag, Screen);
}
// Done once for the whole file, since a custom element can't be defined again or removed.
Object.keys(STAND_INS).forEach(standIn);

/**
 * Read before any test changes the address, so that `afterEach` can return to it.
 */
const testAddress = location.href;

// The array is emptied and the flags are overwritten in place, because the substitutes hold on to
// these very objects. `viewerBoard.flipped` is not reset here.
beforeEach(() => {
  orders.length = 0;
  Object.assign(busy, { solving: false, playing: false });
});
// The page, the address and the spies outlive a test, so they are put back here. `replaceState`
// adds no history entry.
afterEach(() => {
  document.body.replaceChildren();
  document.body.className = '';
  history.replaceState(null, '', testAddress);
  vi.restoreAllMocks();
});

// A row has the addresses to visit, separated by blanks, then the final view and all the calls
// expected on the way. Going on to an info page or returning to the statistics adds no second
// call. The repertoire's name contains an encoded slash, which must not split the address.
test.each([
  ['/guess-the-move /guess-the-move-info', 'gtm', ['displayGameSelector']],
  ['/guess-the-move/7 /guess-the-move-info', 'gtm', ['getGame']],
  ['/chess-statistics / /chess-statistics/', 'stats', ['refresh']],
  ['/chess-statistics/alice', undefined, []],
  ['/analysis-board/play-computer', 'analysis-board', ['initParent']],
  ['/game-analysis', 'game-analysis', []],
  ['/opening-trainer-settings', 'opening-trainer-settings', ['setMobileUI', 'showRepertoireSettingsPanel']],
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
])('the way %s ends in the view %s', async (way, view, given) => {
  const shell = openShell();
  for (const address of way.split(' ')) shell.pushRoute(address);
  // Polls because some calls come only after a promise, such as `restored`, has settled.
  await expect.poll(() => [shell.getView(), orders]).toEqual([view, given]);
});

// When both reasons hold, the problem being solved is the one that is told.
test.each([
  [{ playing: true }, 'while playing live games'],
  [{ playing: true, solving: true }, 'while a problem is being solved'],
])('the analysis board is refused for %o', (state, reason) => {
  const refuse = vi.spyOn(DialogElement, 'showError').mockImplementation(vi.fn());
  // Keeps the browser from really going back, so only the call is counted.
  const back = vi.spyOn(history, 'back').mockImplementation(() => {});
  const shell = openShell();
  for (const address of ['/chess-tactics', '/']) shell.pushRoute(address);
  // Opening the tactics has already noted calls, and only those after the refusal matter.
  orders.length = 0;
  Object.assign(busy, state);
  shell.launchAnalysis();
  // `launchAnalysis` is refused before the address changes, so there is nothing to go back from.
  // An address pushed directly has already been entered, which is why the next step expects one
  // call of `back`.
  expect([location.pathname, back.mock.calls.length]).toEqual(['/', 0]);
  shell.pushRoute('/analysis-board');
  expect(back).toHaveBeenCalledOnce();
  expect(String(refuse.mock.lastCall?.[0])).toContain(reason);
  expect([shell.getView(), orders]).toEqual(['home', []]);
});

test('of games that are still being read only the last one wanted is shown, or what is wrong with it', async () => {
  const complain = vi.spyOn(DialogElement, 'showError').mockImplementation(vi.fn());
  const shell = openShell();
  const open = (game: () => Promise<PgnGame>) => shell.launchAnalysis(null, false, { game });
  const gameOf = (player: string) => new PgnGame({ tags: new Map([['White', player]]) });
  const steps = history.length;
  // The promise's executor runs at once, so `arrive` is the real resolver well before it is
  // called.
  let arrive = (_: PgnGame) => {};
  const late = new Promise<PgnGame>((resolve) => {
    arrive = resolve;
  });
  open(() => late);
  open(async () => gameOf('Ada'));
  // The first game arrives after the second was asked for, and must be dropped. Both requests open
  // the board, hence two `initParent`, but only Ada's game is loaded.
  arrive(gameOf('Bob'));
  await expect.poll(() => orders).toEqual(['initParent', 'initParent', 'Ada']);
  // Asking twice adds a single history entry.
  expect(history.length - steps).toBe(1);

  const fail = () => Promise.reject(new Error('<b>'));
  open(fail);
  // Leaving the board makes the failure irrelevant, so no dialog may appear.
  shell.showHome();
  // Lets waiting promise callbacks run first, or the check for silence would come too early to
  // mean anything.
  await Promise.resolve();
  expect(complain).not.toHaveBeenCalled();
  open(fail);
  // The user is still on the board this time, so the error is shown, with its markup escaped.
  await expect.poll(() => complain.mock.calls.map(([text]) => String(text))).toEqual(['&lt;b&gt;']);
});

test('a finished game opens in the viewer, whose board leads on to a game against the computer', () => {
  // A new hub drops subscriptions that an earlier shell may have made on the shared board.
  viewerBoard.eventHub = new EventAggregator();
  const shell = openShell();
  const game = { pgn: '1. e4', analysis: [], thinkTimes: [], difficulty: [], nags: [], flip: true };
  shell.launchGameAnalysis(game);
  shell.launchGameAnalysis(game); // may contain comments by now
  shell.launchGameAnalysis({ ...game, pgn: '1. d4' });
  shell.showGameAnalalysis();
  // The repeated game isn't loaded again, so comments added in the viewer survive. The third has
  // another text and is loaded, but the board is turned already and `flipBoard` isn't called
  // twice. `splice(0)` also empties the list for the check after the event.
  expect([viewerBoard.flipped, orders.splice(0)]).toEqual([true, ['1. e4', 'flipBoard', '1. d4']]);
  viewerBoard.eventHub.fire('launchMobileAnalysisBoard', { playComp: true });
  expect(orders).toEqual(['initParent']);
  expect(location.pathname).toBe('/analysis-board/play-computer');
});

test('who asks for another problem or set than the one that he is solving learns why it does not come', () => {
  const tell = vi.spyOn(snackbar, 'showToast');
  const shell = openShell();
  shell.pushRoute('/chess-problems/12');
  // Set only after the first problem was opened, so that opening it isn't held up. Three more
  // addresses follow, and two of them are expected to bring the message.
  busy.solving = true;
  for (const address of ['/chess-tactics', '/chess-problems/12', '/chess-tactics/set/3']) shell.pushRoute(address);
  expect(tell.mock.calls).toEqual([['Finish this problem first.'], ['Finish this problem first.']]);
});

test('a new problem takes the user from the details to the board, and replaces the last one in the history', async () => {
  const shell = openShell();
  shell.pushRoute('/chess-tactics/5');
  shell.infoClicked(0);
  // Loading announced with 1 leaves the details open. With 0, the number also given to
  // `infoClicked`, the shell returns to the board.
  shell.aboutToLoadProblem(1);
  expect(location.pathname).toBe('/chess-tactics-info');
  shell.aboutToLoadProblem(0);
  expect([location.pathname, orders]).toEqual(['/chess-tactics', ['getProblem']]);
  vi.spyOn(performance, 'now').mockReturnValue(performance.now()); // the same moment, however slow the machine is
  const places: string[] = [];
  const moved = () => {
    places.push(location.pathname);
    // Only the first event answers with a step back; doing so each time would never end.
    if (places.length === 1) history.back(); // the user has pressed "Back" to leave the details, at the same moment
  };
  // `popstate` comes from moving through the history, not from `pushState` or `replaceState`, so
  // `places` holds just those moves.
  window.addEventListener('popstate', moved);
  // Removes the listener even if an expectation fails.
  onTestFinished(() => window.removeEventListener('popstate', moved));
  await expect.poll(() => places).toEqual(['/chess-tactics', '/', '/chess-tactics']); // the last one undoes the user's
  expect(shell.getView()).toBe('tactics');
  expect(document.body.className).toBe('ov-mobile-view-tactics ov-mobile-view-sub-view-tactics-board');
});

/**
 * Would end a script element, open a tag and close a quoted attribute if it were inserted raw. The
 * entity at its end shows whether a text is decoded or escaped once too often.
 */
const HOSTILE = 'A</script><img src=x onerror="document.title=1">&amp;';

/** Shows the panels of all views, and the trainers, which are placed there when they are opened. */
function show(config: object, playing: object = {}): void {
  const start = startData(config, playing, HOSTILE);
  fill(document.body, html`${viewPanels(start)}${[tactics, endgames].map((trainer) => screenOf(trainer, start))}`);
}

test('names that users made reach the screens unchanged and make no markup', () => {
  show({ uid: 1, problemSetName: HOSTILE });
  const screen = document.querySelector('chess-tactics');
  // If the element is missing, parsing the empty text throws, so the test can't pass by accident.
  expect(JSON.parse(screen?.querySelector('.ov-config-data')?.textContent ?? '').problemSetName).toBe(HOSTILE);
  expect(screen?.getAttribute('analysis-panel-user')).toBe(HOSTILE);
  expect(document.querySelector('img')).toBeNull();
});

test('every screen gets the same port, 3000 when the service names none', () => {
  // A set drops equal values, so one entry means that all the screens agree.
  const ports = () =>
    new Set([...document.querySelectorAll('[websocketPort]')].map((e) => e.getAttribute('websocketPort')));
  show({ uid: 1, wsPort: 0 });
  expect(ports()).toEqual(new Set(['3000']));
  show({ uid: 1, wsPort: 4000 });
  expect(ports()).toEqual(new Set(['4000']));
});

test('guests and people without an account id lack different screens', () => {
  const present = () =>
    ['chess-tactics', 'chess-endgames', 'guess-the-move', '.ov-mobile-stats-launch'].filter((s) =>
      document.querySelector(s),
    );
  // A guest gets the tactics alone. Without an account id but not as a guest, only the endgames
  // are lacking.
  show({ isGuest: true, uid: 0 });
  expect(present()).toEqual(['chess-tactics']);
  show({ uid: 0 });
  expect(present()).toEqual(['chess-tactics', 'guess-the-move', '.ov-mobile-stats-launch']);
});

test('an engine panel gets a setting only when there is one', () => {
  // Covers a setting that is on, one that is 0 and one that isn't given. The last two must leave
  // no attribute at all.
  show({ uid: 1 }, { engine_arrow_type: 'two-moves', engine_playcomp_thinktime: 0, engine_board_preview: true });
  const names = document.querySelector('analysis-board')?.getAttributeNames() ?? [];
  expect(names).toContain('analysis-panel-board-preview');
  expect(names).not.toContain('analysis-panel-comp-think-time');
  expect(names).not.toContain('analysis-panel-white-based-eval');
});
