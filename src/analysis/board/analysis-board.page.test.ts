/*
 * Runs the analysis board in a real page and checks what a launch shows, when replaced work is
 * offered back, and how the engine's panel and the copy buttons behave. `openBoard` makes a new
 * element before each test; a second board from `BoardDriver` often serves as the source of moves.
 * Results are read as PGN through `moves`, and from the snackbar, which outlives the element and
 * is shared by the tests.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { annotatedGame } from '../../board/notation/test-annotated-game.ts';
import { BoardDriver, BoardFinger } from '../../board/test-board.ts';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { findMove, plainPgn, readGame } from '../../chess/test-games.ts';
import { fill, html } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { EngineConnection } from '../engine/test-connection.ts';
import './analysis-board.ts';
import type { AnalysisBoard } from './analysis-board.ts';

const page = document.body.appendChild(document.createElement('section'));
let analysis: AnalysisBoard;
/**
 * Reads `analysis` at the time of the call, so it follows the element that `openBoard` made last.
 */
const moves = () => plainPgn(analysis.moveList.moveList);

function openBoard(): void {
  // The buttons belong to the same markup because the board looks for them once, when it is
  // connected. Without the attribute `analysis-panel` there would be no engine panel.
  fill(
    page,
    html`<analysis-board class="ov-hidden" analysis-panel="true"></analysis-board>
      <button id="copyToComment"></button><button id="copyCurrentMoveToComment"></button><button id="copySelectionToComment"></button>`,
  );
  analysis = page.querySelector('analysis-board') as AnalysisBoard;
}

beforeEach(() => {
  vi.stubGlobal('WebSocket', EngineConnection); // no engine ever answers
  openBoard();
});
afterEach(() => {
  analysis.destroy();
  vi.unstubAllGlobals();
});

// The third column is the move at which the source list stands. In the row with passes, everything
// up to the second pass is dropped and 4. a3 is not yet reached, which leaves 3.c4 e5.
test.each([
  ['the moves so far, with their comments', '1. e4 e5 2. Nf3 {Good} (2. f4) 2... Nc6', 'Nf3', '1.e4 e5 2.Nf3 { Good }'],
  ['a variation behind the moves before it', '1. e4 e5 2. Nf3 (2. f4 exf4) 2... Nc6', 'f4', '1.e4 e5 2.f4'],
  ['what follows the last pass', '1. e4 -- 2. d4 -- 3. c4 e5 4. a3', 'e5', '3.c4 e5'],
  ['no more than the start position', '1. e4 e5', undefined, ''],
])('a launch takes over %s', (_, pgn, last, expected) => {
  const { board, list } = BoardDriver.withGame(pgn);
  board.flipBoard();
  if (last) list.gotoMoveId(findMove(list.moveList, last).id);
  analysis.initParent(board);
  expect([moves(), analysis.board.toFen()]).toEqual([expected, board.toFen()]);
  expect(analysis.board.isFlipped()).toBe(true);
  // Without a source board White is at the bottom again, whatever the last launch showed.
  analysis.initParent();
  expect(analysis.board.isFlipped()).toBe(false);
});

// The second row has no moves, but it doesn't begin from the initial position, so it isn't blank
// and still counts as work.
test.each([
  ['the line', '1. e4 e5', '1.e4 e5'],
  ['the mere position', '[SetUp "1"]\n[FEN "4k3/8/8/8/8/8/4P3/4K3 b - - 0 1"]\n\n*', ''],
])('%s of another board can be had back when the start position has taken its place', async (_, pgn, line) => {
  const { board, list } = BoardDriver.withGame(pgn);
  board.flipBoard();
  list.jumpToEnd();
  analysis.initParent(board);
  // A launch without a board clears `_loaded` first. Even the unchanged copy therefore differs
  // from it and is offered back.
  analysis.initParent();
  expect(analysis.board.toFen()).toBe(INITIAL_FEN);
  snackbar.hide(); // the user has overlooked the offer, and gets it again at the next visit
  analysis.initParent();
  await expect.poll(() => snackbar.textContent).toContain('Restore');
  snackbar.querySelector<HTMLElement>('.ov-snackbar__action')?.click();
  expect([moves(), analysis.board.toFen(), analysis.board.isFlipped()]).toEqual([line, board.toFen(), true]);
  const isOffered = () => {
    snackbar.hide();
    analysis.initParent();
    return snackbar.classList.contains('ov-snackbar--open');
  };
  // The restored game starts with a new count of offers. The first launch replaces and offers it,
  // the next two offer it again as overlooked, and the third offer takes it off the list, so the
  // fourth launch has none.
  expect([isOffered(), isOffered(), isOffered(), isOffered()]).toEqual([true, true, true, false]);
});

test('a game that the user has overlooked can still be had back after tries on the moves of other boards', () => {
  const restore = () => snackbar.querySelector<HTMLElement>('.ov-snackbar__action')?.click();
  const { board, list } = BoardDriver.withGame('1. d4 d5');
  list.jumpToEnd();
  analysis.initParent();
  analysis.board.playMove(Move.createFromLalg('e2e4'));
  // One game of each kind is kept. The try with Nf3 takes the place of the try with c4, while
  // 1.e4, the user's own game, stays first in the list.
  for (const move of ['c2c4', 'g1f3']) {
    analysis.initParent(board);
    analysis.board.playMove(Move.createFromLalg(move));
  }
  analysis.initParent();
  restore();
  expect(moves()).toBe('1.d4 d5 2.Nf3');
  // Restoring a copy over an untouched board makes the user's own game the next offer, so the same
  // button now brings back 1.e4.
  restore();
  expect(moves()).toBe('1.e4');
});

test('work that the phone has ended with the app can be had back at three later starts, but not by another user', async () => {
  const { board, list } = BoardDriver.withGame('1. e4 e5');
  // Acts as a new start of the app. The new element has no panel yet, so its first `initParent`
  // asks `keepWork` for earlier work. The owner must be set before that, because the result
  // depends on the user.
  const startAs = (uid: number) => {
    analysis.destroy();
    openBoard();
    WebSocketClient.owner = { uid, replaced() {} };
    analysis.initParent();
  };
  onTestFinished(() => {
    WebSocketClient.owner = undefined;
  });
  list.jumpToEnd();
  startAs(1);
  analysis.initParent(board);
  analysis.board.playMove(Move.createFromLalg('g1f3'));
  analysis.initParent(); // the user overlooks the first offer
  // Listeners run during `dispatchEvent`, so the page needs to look hidden only for that one call.
  const hide = () => {
    const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
    document.dispatchEvent(new Event('visibilitychange'));
    hidden.mockRestore();
  };
  hide();
  // The snackbar may still be open with the first user's offer, so its class would prove nothing
  // here. The call itself is watched instead.
  const notice = vi.spyOn(snackbar, 'showSnackBar');
  startAs(2);
  expect(notice).not.toHaveBeenCalled();
  notice.mockRestore();
  const isOffered = () => {
    snackbar.hide();
    startAs(1);
    // Leaves the app again, so that the next start can find what this one still has to offer.
    hide();
    return snackbar.classList.contains('ov-snackbar--open');
  };
  expect([isOffered(), isOffered(), moves()]).toEqual([true, true, '']);
  // The last offer has taken the game off the list, but the button's handler still holds it.
  snackbar.querySelector<HTMLElement>('.ov-snackbar__action')?.click();
  expect(moves()).toBe('1.e4 e5 2.Nf3');
  hide();
  // The count begins anew with the restored game and carries over from start to start, although
  // each one makes a new element.
  expect([isOffered(), isOffered(), isOffered(), isOffered()]).toEqual([true, true, true, false]);
});

test('only the board tells a screen reader of a move, not the list of moves as well', () => {
  const { moveList } = analysis;
  // `closest` looks at the list itself as well as at its ancestors.
  expect(moveList.closest('[aria-live]')).toBeNull();
});

test('each launch ends what the engine did with the last game, and only then brings its own', () => {
  // Adds the panel, whose `startPlayComp` is replaced below.
  analysis.initParent();
  const asked: string[] = [];
  // Notes the moves on show at the moment of the call. That proves the order: `end` must still see
  // the old game, and `play` the new one.
  const note = (name: string) => () => void asked.push(`${name}: ${moves()}`);
  const panel = analysis.querySelector('analysis-panel') as Element;
  Object.assign(analysis.board, { beginTask: note('end') });
  Object.assign(panel, { startPlayComp: note('play') });
  const { board, list } = BoardDriver.withGame('1. e4 e5');
  list.jumpToEnd();
  analysis.initParent(board, false, true);
  const game = readGame('[White "Ada"]\n\n1. d4 d5 {[%clk 00:05:00]} *');
  analysis.initFromGame(game, game.moveList);
  expect(analysis.board.toFen()).toBe(INITIAL_FEN);
  expect(analysis.moveList.toPGN()).toContain('[White "Ada"]');
  analysis.initParent();
  expect(asked).toEqual(['end: ', 'play: 1.e4 e5', 'end: 1.e4 e5', 'end: 1.d4 d5 {[%clk 00:05:00]}']);
  // Ada's tags must not leak into the next game. The exported PGN has a result, but the list shows
  // none, because `untitled` deletes that tag.
  expect(analysis.moveList.toPGN()).toMatch(/\[White "\?"\].*\[Result "\*"\]\s+\*$/s);
  expect(analysis.moveList.textContent.trim()).toBe('');
  expect(analysis.querySelector('analysis-panel')).toBe(panel);
});

test('a game that is loaded over a long one shows its beginning', async () => {
  const list = analysis.moveList;
  list.style.cssText = 'flex: none; height: 90px';
  analysis.initFromGame(undefined, annotatedGame(60));
  list.jumpToEnd();
  // Waits until the list has really scrolled. Otherwise the 0 below could be the value from
  // before.
  await expect.poll(() => list.scrollTop).toBeGreaterThan(0);
  analysis.initFromGame(undefined, annotatedGame(60));
  await expect.poll(() => list.scrollTop).toBe(0);
});

test('the engine can be chosen below a long game, and beside what a playing computer says', () => {
  const box = (name: string) => analysis.querySelector(`.ov-${name}`)?.getBoundingClientRect() as DOMRect;
  page.style.height = '600px';
  analysis.initParent();
  analysis.initFromGame(undefined, annotatedGame(60));
  expect(box('engine-choice').top).toBeGreaterThan(box('analysis-board-eng-panel-holder').top);
  expect(box('engine-choice').bottom).toBeLessThanOrEqual(box('analysis-main-controls').top);
  analysis.initParent(null, false, true);
  // The choice begins no higher than the lower edge of the computer's output, so the two can't
  // overlap.
  expect(box('engine-choice').top).toBeGreaterThanOrEqual(box('engine-playcomp-out').bottom);
  page.style.height = '';
});

test('a player who has left the engine running sees how to stop playing against it, also in a long game', async () => {
  const button = (name: string) => analysis.querySelector(`.ov-eng-${name} button`) as HTMLElement;
  const bottom = (element: Element | null) => element?.getBoundingClientRect().bottom;
  page.style.height = '600px';
  onTestFinished(() => void page.style.removeProperty('height'));
  analysis.initParent();
  analysis.initFromGame(undefined, annotatedGame(60));
  button('go-stop').click();
  button('play-vs-computer').click();
  await nextFrame();
  await nextFrame(); // an animation that follows the layout is a frame late
  expect(button('play-vs-computer').ariaLabel).toBe('Stop play vs computer');
  // Without `checkOpacity` a button that is fully transparent would pass, too.
  expect(button('play-vs-computer').checkVisibility({ checkOpacity: true })).toBe(true);
  const panel = analysis.querySelector('.ov-analysis-board-eng-panel-holder');
  // `checkVisibility` doesn't notice a button that is cut off, so its lower edge is compared with
  // that of the panel's holder.
  expect(bottom(button('play-vs-computer'))).toBeLessThanOrEqual(bottom(panel) as number);
});

// The launches are wrapped in functions because `analysis` is set only in `beforeEach`, after this
// table has been built.
test.each([
  ['a launch', '', () => analysis.initParent()],
  ['a loaded game', '1.d4', () => analysis.initFromGame(undefined, readGame('1. d4 *').moveList)],
])('what the player has added to a game can be had back after %s', async (_, next, replace) => {
  const offer = vi.spyOn(snackbar, 'showSnackBar');
  onTestFinished(() => offer.mockRestore());
  const { board, list } = BoardDriver.withGame('1. e4 e5');
  list.jumpToEnd();
  analysis.initParent(board);
  // Replaces an unchanged copy by another. Its PGN still equals `_loaded`, so there is nothing to
  // offer.
  analysis.initParent(board);
  expect(offer).not.toHaveBeenCalled();
  analysis.scrollIntoView();
  const finger = new BoardFinger(analysis.board);
  finger.tap('g1');
  finger.tap('f3');
  replace();
  expect([moves(), offer.mock.calls.length]).toEqual([next, 1]);
  await expect.poll(() => snackbar.classList.contains('ov-snackbar--open')).toBe(true);
  snackbar.querySelector<HTMLElement>('.ov-snackbar__action')?.click();
  await expect.poll(moves).toBe('1.e4 e5 2.Nf3');
});

test('what the player has done can also be had back after the first of several games has taken its place', async () => {
  analysis.initParent();
  analysis.board.playMove(Move.createFromLalg('e2e4'));
  analysis.querySelector<HTMLElement>('.ov-analysis-board-load button')?.click();
  const field = document.querySelector('ov-dialog textarea') as HTMLTextAreaElement;
  // The board takes the first of the two games, and `_show` offers 1.e4 back before 1.d4 replaces
  // it.
  field.value = '1. d4 *\n\n[Event "Second"]\n\n1. c4 *';
  await userEvent.click(document.querySelector('ov-dialog .ov-dialog-action-button') as Element);
  await expect.poll(moves).toBe('1.d4');
  expect(snackbar.textContent).toContain('Restore');
});

// After `jumpToEnd` the current move is Nf3. The selection covers only Black's e5, which is
// therefore written as 1...e5.
test.each([
  ['copyToComment', '1.e4 e5 2.Nf3'],
  ['copyCurrentMoveToComment', '2.Nf3'],
  ['copySelectionToComment', '1...e5'],
])('the button "%s" of a page takes moves into a comment on the board that they came from', async (id, expected) => {
  const copies: string[] = [];
  const { board, list } = BoardDriver.withGame('1. e4 e5 2. Nf3');
  // The holder is set on the source board and not on the analysis board, so a text that arrives
  // here has found its way back.
  board.setCommentHolder({ copyPGNToComment: (moves: string) => copies.push(moves.trim()) });
  list.jumpToEnd();
  analysis.initParent(board);
  const { id: moveId } = findMove(analysis.moveList.moveList, 'e5');
  // The buttons' code comes later than the board, which may be drawn once more until then.
  const copy = () => {
    getSelection()?.selectAllChildren(analysis.querySelector(`[data-move-id="${moveId}"] .ov-move-move`) as Element);
    document.getElementById(id)?.click();
    // Polling may click several times and add more copies. The first one counts.
    return copies[0];
  };
  await expect.poll(copy).toBe(expected);
});
