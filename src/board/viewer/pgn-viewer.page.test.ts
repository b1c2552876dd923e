/*
 * Drives the viewer element in a real browser page and checks it through its DOM, its public
 * fields and spies. The tests fill one shared `main` element, so opening a viewer takes the
 * previous one off the page, and the cleanup after each test resets dialogs, page class and mocks.
 * Short texts are read within the call and checked at once, while long or fetched ones are polled
 * for. The last test registers stub elements for the engine panel and the graph, and plays the
 * engine's part by firing the panel's events.
 */
import '../../styles/app.css';
import './pgn-viewer.ts';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import type { PlyAnalysis } from '../../chess/engine-lines.ts';
import { EventAggregator } from '../../foundation/events.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { applyMixins } from '../../foundation/mixins.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { MarkdownRenderer } from '../markdown/markdown-renderer.ts';
import type { GameHeader } from './game-header.ts';
import type { PGNViewer } from './pgn-viewer.ts';

/**
 * The blank line at the end separates games, so that results can simply be joined into a text with
 * several games.
 */
const game = (white: string, moves: string) => `[White "${white}"] [Black "Tom"] [Result "*"]\n\n${moves} *\n\n`;
const GAMES = game("O'Brien", '1. e4 e5') + game('Eva', '1. d4') + game('Kim', '1. c4');
/**
 * Parsed as HTML, this would become an `img` element. The tests therefore look for elements, and
 * don't wait for the alert.
 */
const ATTACK = '<img src=x onerror=alert(1)>';

const place = document.body.appendChild(document.createElement('main'));
const chooser = () => place.querySelector('select') as HTMLSelectElement;
const shownMove = (viewer: PGNViewer) => viewer.querySelector('.ov-current-move')?.textContent.trim();

/**
 * The awaited microtask lets the viewer render, so that callers can use `board` and `moveList`
 * immediately.
 */
async function show(markup: Markup): Promise<PGNViewer> {
  fill(place, markup);
  await Promise.resolve();
  return place.querySelector('pgn-viewer') as PGNViewer;
}

const open = (body: string, attributes?: Markup) => show(html`<pgn-viewer ${attributes}>${body}</pgn-viewer>`);

// A class `ov-mobile` left on `place` would put the viewers of later tests into app mode, and a
// mocked clock or `fetch` would reach them too.
afterEach(() => {
  DialogElement.closeAllOpen();
  place.className = '';
  vi.restoreAllMocks();
});

test('several games are chosen from a list, quietly and with the wanted colour below', async () => {
  const viewer = await open(GAMES, html`color-on-bottom="black"`);
  const names = [...chooser().options].map(({ text }) => text);
  expect(names).toEqual(["1. O'Brien vs Tom *", '2. Eva vs Tom *', '3. Kim vs Tom *']);
  expect([shownMove(viewer), viewer.board.getAnimations({ subtree: true })]).toEqual(['1.e4', []]);
  // Puts White below, against the attribute. Choosing a game must turn Black to the bottom again.
  viewer.board.flipBoard();
  const endComputerGame = vi.fn();
  // `showGame` begins a task of its own, which has to end this one. Otherwise a computer opponent
  // could move in the newly chosen game.
  viewer.board.beginTask(endComputerGame);
  // Option values are indexes from 0, so '1' is the second game, Eva's.
  await page.getByRole('combobox').selectOptions('1');
  expect([shownMove(viewer), viewer.board.isFlipped()]).toEqual(['1.d4', true]);
  expect(endComputerGame).toHaveBeenCalledOnce();
  expect(viewer.gameHeader?.textContent).toBe('Eva - Tom *');
  expect(viewer.toPGN()).toContain('1.d4 *');

  viewer.setupFromPGN('1. e4 *\n\n[Black "Tom"]\n\n1. d4 *');
  expect([...chooser().options].map(({ text }) => text)).toEqual(['1. ? vs ? *', '2. ? vs Tom *']);
  // With a single game there is nothing to choose, so the panel around the list is hidden. The
  // think times go to the first game of the text.
  viewer.setupFromPGN('1. g3', false, undefined, [7]);
  expect(chooser().checkVisibility()).toBe(false);
  expect(viewer.moveList.moveList.getFirstMove().thinkTime).toBe(7);
});

// The FEN is recognised and skipped, so the start position stays the initial one.
// `dont-jump-start` steps back from the first move, which is why the board still shows the initial
// position after '1. e4' has been loaded.
test('a FEN sets nothing up, and the attributes shape the viewer and its parts', async () => {
  const attributes = html`analysis-panel="1" eval-graph="1" use-game-header="false" buttons-above-moves="true" flip="true" dont-jump-start board-size="200px" move-list-useFigurineNotation="true"`;
  const viewer = await open('4k3/8/8/8/8/8/8/4K3 w - - 0 1', attributes);
  expect([viewer.games, viewer.toPGN(), viewer.getStartPosition()]).toEqual([[], '', INITIAL_FEN]);
  expect(viewer.querySelector('game-header, analysis-panel, eval-graph, .ov-pgn-viewer-error')).toBeNull();
  // The controls can only stand directly before the move list because the header, which would come
  // between them, is switched off.
  expect(viewer.querySelector('board-controls + .ov-move-list-figurine-enabled')).toBe(viewer.moveList);
  expect([viewer.board.offsetHeight, viewer.board.isFlipped()]).toEqual([200, true]);
  viewer.setupFromPGN('1. e4');
  expect(viewer.board.toFen()).toBe(INITIAL_FEN);
});

test('an error is shown as text in the place of the moves, and the game stays', async () => {
  const viewer = await open(GAMES);
  const fen = viewer.board.toFen();
  // The failed text must not replace `games` or touch the board. Showing a game afterwards fills
  // the move list again, in place of the error.
  viewer.setupFromPGN(`1. e4 ${ATTACK}`);
  expect(viewer.moveList.textContent).toMatch(/^PgnViewer: Error.*onerror/);
  expect([viewer.querySelector('img'), viewer.games.length, viewer.board.toFen()]).toEqual([null, 3, fen]);
  viewer.showGame(1);
  expect(shownMove(viewer)).toBe('1.d4');
});

test.each([
  `1.e4 ${ATTACK}`,
  `[White "${ATTACK}"] [Event "${ATTACK}"] [Result "${ATTACK}"] 1. e4 *\n\n[White "</select>${ATTACK}"] 1. d4 *`,
  `OVML:{"h":{"White":["${ATTACK}"]},"ml":{}}`,
  `[FEN "${ATTACK}"] 1. e4 *`,
  `1. e4 {[%cal "><b>] # ${ATTACK} [x](javascript:alert(1)) </pgn-viewer><script>alert(1)</script>} *`,
])("a stranger's game %j stays text", async (pgn) => {
  // App mode adds the details button, so the click below can also bring the tags into a dialog.
  place.className = 'ov-mobile';
  const viewer = await show(new MarkdownRenderer().render(`[pgn]\n${pgn}\n[/pgn]`));
  viewer.querySelector<HTMLElement>('.ov-board-action-info')?.click();
  // Searches the whole document, to include dialogs. Scripts are looked for only inside `main`,
  // because the test page has its own.
  expect(document.querySelector('[onerror], b, main script, a[href]')).toBeNull();
});

test('a long text is read in slices, and gives way to a later one', async () => {
  const viewer = await open('');
  let now = 0;
  // Each look at the clock costs 10 ms, more than the 8 ms of a slice, so even a fast machine has
  // to pause while parsing.
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 10));
  const long = GAMES.repeat(100);
  viewer.setupFromPGN(long);
  expect(viewer.games).toEqual([]);
  viewer.setupFromPGN(GAMES.repeat(50));
  await expect.poll(() => viewer.games.length).toBe(150);
  viewer.setupFromPGN(long);
  // The last argument makes the call synchronous: all 180 games are there when it returns, while
  // the 300 of the text before are still being parsed.
  viewer.setupFromPGN(GAMES.repeat(60), false, undefined, undefined, undefined, undefined, true);
  // Starts the same long text later than the cancelled request. Once this viewer has its 300
  // games, the cancelled one has had time to deliver, and the 180 games must still be there.
  const witness = document.body.appendChild(document.createElement('pgn-viewer')) as PGNViewer;
  witness.setupFromPGN(long);
  await expect.poll(() => witness.games.length).toBe(300);
  witness.remove();
  expect(viewer.games).toHaveLength(180);
});

test('games are fetched from a path', async () => {
  const fetch = vi.spyOn(window, 'fetch').mockResolvedValue(new Response(GAMES));
  const viewer = await open('/games.pgn', html`has-url="true"`);
  await expect.poll(() => viewer.games).toHaveLength(3);
  expect(fetch).toHaveBeenCalledWith(
    '/games.pgn',
    expect.objectContaining({ method: 'GET', credentials: 'same-origin' }),
  );
});

test('a viewer ends when it leaves the page, unless it is told not to', async () => {
  for (const [attribute, ends] of [[html``, 1] as const, [html`dont-destroy`, 0] as const]) {
    const viewer = await open(GAMES, attribute);
    const destroy = vi.spyOn(viewer.board, 'destroy');
    // Moving an element also disconnects it, so this already destroys the viewer. The removal
    // after it must not destroy the board a second time.
    place.append(viewer);
    viewer.remove();
    expect(destroy).toHaveBeenCalledTimes(ends);
  }
});

test('in the app the header stands in a dialog', async () => {
  place.className = 'ov-mobile';
  // Ratings are given under two different tag names, and both must be shown. The date consists of
  // question marks and must not appear.
  const tags =
    '[White "A"] [WhiteRating "1800"] [Black "B"] [BlackElo "1700"] [Site "Hall"] [Round "2"] [Date "????.??.??"]';
  const viewer = await open(`${tags} [Event "Cup"] [Result "1-0"] 1. e4 1-0`);
  expect(viewer.gameHeader).toBeUndefined();
  await page.getByRole('button', { name: 'Display game details' }).click();
  const lines = [...document.querySelectorAll('ov-dialog:last-child game-header > div')].map(
    (line) => line.textContent,
  );
  expect(lines).toEqual(['A (1800) - B (1700) 1-0', 'Cup (Hall) [2]']);
});

test('the tags of a header are edited, and an emptied one stays a tag', async () => {
  const header = (await open(GAMES)).gameHeader as GameHeader;
  header.setAttribute('can-edit', '');
  header.render((name, colour) => html`<i>${colour}${name}</i>`);
  await page.getByRole('button', { name: 'Edit game header' }).click();
  await page.getByRole('textbox', { name: 'White' }).fill('Ann');
  await page.getByRole('textbox', { name: 'Black' }).fill('');
  await page.getByRole('button', { name: 'Ok' }).last().click();
  // The emptied name is kept as an empty text instead of being deleted, and the result, which
  // wasn't edited, survives.
  expect(Object.fromEntries(header.game?.tags ?? [])).toEqual({ White: 'Ann', Black: '', Result: '*' });
  expect(header.querySelector('i')?.textContent).toMatch(/^\dAnn$/);
});

// An element stays defined, so this test comes last.
test('all games are analysed in turn, and each result is kept and drawn', async () => {
  // Both stub elements share these mocks, so `join` counts a call from the panel and one from the
  // graph.
  const [request, draw, wait, join] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  class Part extends HTMLElement {
    _handlers = new Map();
    setParentBoard = join;
    requestFullGameAnalysis = request;
    showEvalGraphFromAnalysis = draw;
    showWaiting = wait;
  }
  applyMixins(Part, EventAggregator);
  // A class can be registered for one tag only, so each tag gets its own subclass.
  for (const tag of ['analysis-panel', 'eval-graph']) customElements.define(tag, class extends Part {});
  const viewer = await open('', html`analysis-panel="1" eval-graph="1" m="1"`);
  expect(join.mock.calls).toEqual([[viewer.board], [viewer.board]]);
  viewer.setupFromPGN(GAMES, true);
  viewer.analysisPanel?.fire('gameAnalysisFailed', {}); // the engine may still come back
  expect(wait.mock.calls).toEqual([[true], [false]]);
  const games = [['e2e4', 'e7e5'], ['d2d4'], ['c2c4']];
  // The last entry has no move, like the position after the final move. The comparison with the
  // awaited game has to skip it.
  const results = games.map((moves) => [...moves.map((moveMade) => ({ moveMade, evals: [] })), { evals: [] }]);
  // Two of them belong to other games than the one that is awaited.
  for (const analysis of [results[0], results[2], results[1], results[2], results[0]]) {
    // Game 0 is awaited first and matches. Then the result of game 2 is ignored, because game 1 is
    // awaited. Games 1 and 2 follow, and the repeated result of game 0 is dropped, which leaves
    // three requests and three drawings.
    viewer.analysisPanel?.fire('gameAnalysisComplete', { analysis: analysis as PlyAnalysis[], difficulty: 1 });
  }
  expect(request.mock.calls.map(([moves]) => moves)).toEqual(games);
  expect(viewer.games.map(({ analysis }) => analysis)).toEqual(results);
  expect([chooser().value, wait.mock.lastCall]).toEqual(['2', [true]]);
  wait.mockClear();
  viewer.setupFromPGN('1. e4 -- 2. d4', true); // which no engine would take
  expect([request.mock.calls.length, wait.mock.calls.length]).toEqual([3, 0]);

  viewer.setupFromPGN(GAMES, false, 'stored', [7], 2, 'marks');
  viewer.showGame(1);
  // The analysis belongs to game 0, but game 1 is shown, so it is stored without being drawn. The
  // count of 4 is three engine results plus 'stored'.
  viewer.setGameAnalysis('late');
  expect(draw).toHaveBeenCalledTimes(4);
  viewer.showGame(0);
  // The later analysis replaces the whole stored entry, so the difficulty 2 and 'marks' are gone
  // as well.
  expect([draw.mock.calls.length, draw.mock.lastCall]).toEqual([5, ['late', undefined, undefined]]);
  expect(viewer.moveList.moveList.getFirstMove().thinkTime).toBe(7);

  const guests = await open('', html`analysis-panel="1" analysis-panel-username="guest"`);
  expect(guests.analysisPanel).toBeUndefined();
});
