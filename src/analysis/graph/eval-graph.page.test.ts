/*
 * Drives the evaluation graph in a browser page, wired to a real board, and checks that the two
 * stay in step through taps, slides, keys, filters and changes of game. Each test starts with a
 * fresh board and graph on the same eight-move game and feeds it a made-up analysis. Results are
 * read back from the summary text, the drawn SVG path and the board's last move. The graph follows
 * the board in a batch, so tests that move the board directly must wait a microtask before they
 * read the graph.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { BoardDriver } from '../../board/test-board.ts';
import type { PlyAnalysis } from '../../chess/engine-lines.ts';
import { findMove, readGame } from '../../chess/test-games.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import './eval-graph.ts';
import type { EvalGraph } from './eval-graph.ts';

const GAME = '1. e4 e5 (1... c5 2. Nf3) 2. f3 Nc6 3. d4 d6 4. c3 a6';
const ORDER = ['e4', 'e5', 'f3', 'Nc6', 'd4', 'd6', 'c3', 'a6'];

let driver: BoardDriver;
let graph: EvalGraph;
const chart = () => graph.querySelector('.ov-db-material-graph') as HTMLElement;
const summary = () => graph.querySelector('.ov-db-material-graph-selected-output')?.textContent;
/**
 * The list's current move is the one still to be played, so the move that led to the position is
 * its `prev`.
 */
const lastMove = () => driver.list.moveList.getCurrentMove().prev?.toSAN();
const box = (selector: string) => graph.querySelector(selector)?.getBoundingClientRect() as DOMRect;
/**
 * Each bar's path starts with one M, and splitting leaves an empty piece before the first, so this
 * is one more than the bars drawn: 9 for eight moves, 2 for a single one.
 */
const bars = () => graph.querySelector('.ov-eval-bars')?.getAttribute('d')?.split('M').length as number;

/** Each side's second move gives away three pawns, and its other moves are the engine's. */
function analyse(moves: readonly string[]): PlyAnalysis[] {
  const line = (move: string, score: number) => ({ isMate: false, score, pv: [move] });
  return [
    ...moves.map((moveMade, i) => {
      // Indexes 2 and 3 are f3 and Nc6. Their best line scores 300 and the move made 0; scores
      // count for the side to move, so 20 for Black's d6 reads as -0.20.
      const isBad = i === 2 || i === 3;
      return { moveMade, evals: isBad ? [line('a2a3', 300), line(moveMade, 0)] : [line(moveMade, 20)] };
    }),
    { evals: [] },
  ];
}

const analysis = () => analyse(driver.list.moveList.getLalgArray());

/** Where a move of the game stands on the chart. */
function placeOf(index: number) {
  // Mirrors the chart's scale, which runs from 0.5 to the number of moves plus 0.5. Index 2 of 8
  // lies at 2.5 / 8, or 31% of the width.
  const { left, right, top } = box('.ov-eval-grid');
  return {
    clientX: left + ((index + 0.5) / driver.list.moveList.getLalgArray().length) * (right - left),
    clientY: top,
  };
}

function send(type: string, index: number, down = 0): void {
  const at = placeOf(index);
  const more = { bubbles: true, pointerId: 1, isPrimary: true, clientY: at.clientY + down };
  chart().dispatchEvent(new PointerEvent(type, { ...at, ...more }));
}

beforeEach(() => {
  driver = BoardDriver.withGame(GAME);
  graph = document.createElement('eval-graph') as EvalGraph;
  document.body.prepend(graph);
  graph.setParentBoard(driver.board);
});
afterEach(() => {
  graph.destroy();
  graph.remove();
});

test('a tap goes to a move, and a slide takes the board along, one move a frame', async () => {
  graph.showEvalGraphFromAnalysis(analysis());
  await userEvent.click(chart(), { position: { x: placeOf(2).clientX - box('.ov-db-material-graph').left, y: 60 } });
  expect([lastMove(), summary()]).toEqual(['f3', '2.f3?? (0.00) Blunder']);

  await driver.atRest();
  // Browsers let a page capture only a real pointer, and number them differently.
  const capture = vi.spyOn(chart(), 'setPointerCapture').mockReturnValue();
  const shown: (string | undefined)[] = [];
  driver.board.eventHub.on('toMoveUpdated', () => void shown.push(lastMove()));
  send('pointerdown', 2);
  // All three moves fall into one frame, so only the last position, d6, may reach the board. Until
  // that frame it must stay on f3.
  for (const index of [3, 4, 5]) send('pointermove', index);
  expect(lastMove()).toBe('f3');
  await nextFrame();
  await nextFrame();
  expect([shown.includes('Nc6'), driver.glides()]).toEqual([false, []]);
  expect(capture).toHaveBeenCalledExactlyOnceWith(1);
  send('pointerup', 5);
  expect([lastMove(), summary()]).toEqual(['d6', '3...d6 (-0.20)']);
  const here = box('.ov-eval-here');
  expect(Math.abs(here.left + here.width / 2 - placeOf(5).clientX)).toBeLessThan(1);

  // The browser takes the finger to scroll the page.
  send('pointerdown', 1);
  // Straight down means no horizontal distance, so no slide begins. The cancel then forgets the
  // press, and the later move at index 7 must do nothing.
  send('pointermove', 1, 30);
  send('pointercancel', 1, 30);
  send('pointermove', 7);
  await nextFrame();
  expect(lastMove()).toBe('d6');
});

test('the keys go along the graph, and the mark stays where a side line leaves the game', async () => {
  graph.showEvalGraphFromAnalysis(analysis());
  chart().focus();
  // End and PageDown overshoot and are held at the ends: ten steps back from c3, the seventh move,
  // land on e4.
  const steps: [key: string, move: string][] = [
    ['{ArrowRight}', 'e4'],
    ['{End}', 'a6'],
    ['{ArrowLeft}', 'c3'],
    ['{PageDown}', 'e4'],
  ];
  for (const [key, move] of steps) {
    await userEvent.keyboard(key);
    expect(lastMove()).toBe(move);
  }
  await expect.element(page.getByRole('slider')).toHaveAttribute('aria-valuetext', '1.e4 (+0.20)');
  // Nf3 belongs to the side line that replaces 1...e5, so it has no point of its own and the mark
  // stays on e4.
  driver.list.gotoMoveId(findMove(driver.list.moveList, 'Nf3').id);
  await Promise.resolve();
  expect([lastMove(), summary()]).toEqual(['Nf3', '1.e4 (+0.20)']);
  driver.list.jumpToBeginning();
  await Promise.resolve();
  expect(summary()).toContain('Slide along');
});

test('chosen marks are the only moves shown, and the board goes to one of them', async () => {
  graph.showEvalGraphFromAnalysis(analysis());
  expect(bars()).toBe(ORDER.length + 1);
  await page.getByRole('button', { name: 'Black: Blunders = 1' }).click();
  expect([bars(), lastMove()]).toEqual([2, 'Nc6']);
  // Nc6 is still among the chosen moves, so the board stays there while f3 joins the graph.
  await page.getByRole('button', { name: 'White: Blunders = 1' }).click();
  expect([bars(), lastMove()]).toEqual([3, 'Nc6']);
  chart().focus();
  await userEvent.keyboard('{ArrowLeft}');
  expect(lastMove()).toBe('f3');
  await page.getByRole('button', { name: 'Reset Filters' }).click();
  expect(bars()).toBe(ORDER.length + 1);
});

test('the graph follows the board to other games, and each is analysed and annotated once', async () => {
  graph.showWaiting();
  expect(graph.textContent).toContain('analysing the game');
  graph.showEvalGraphFromAnalysis(analysis());
  expect(graph.textContent).not.toContain('analysing the game');
  expect(graph.querySelector('[role="status"]')?.textContent).toBe('The analysis is ready.');
  expect(driver.list.moveList.toPGN().match(/\$4/g)).toHaveLength(2);
  const stored = [{ nag: 4 as const, text: 'Known' }, { nag: 0 as const }];
  graph.showEvalGraphFromAnalysis(analysis(), null, stored);
  expect(page.getByRole('button', { name: 'White: Blunders = 1' }).query()).not.toBeNull();
  expect(driver.list.moveList.toPGN()).not.toContain('Known');

  driver.board.setFromGame(readGame('1. d4'));
  // Goes to the position after the first move, as the summary shows, whereas `jumpToBeginning`
  // above goes before it.
  driver.list.jumpToStart();
  await Promise.resolve();
  expect([summary(), bars(), graph.textContent?.includes('Not analysed')]).toEqual(['1.d4', 2, true]);
  expect(box('.ov-db-eval-requires-eval-section').height).toBe(0);

  driver.board.setFromGame(readGame('1. c4 {[%eval 30]}'));
  driver.list.jumpToStart();
  await Promise.resolve();
  expect(summary()).toBe('1.c4 (+0.30)');
  expect(page.getByRole('table').query()).toBeNull(); // no analysis, nothing to compare

  driver.board.setFromGame(readGame('*'));
  await Promise.resolve();
  expect(graph.checkVisibility()).toBe(false);
});

test('a graph that was drawn while hidden, or that is turned with the phone, fits its place', async () => {
  graph.style.display = 'none';
  graph.showEvalGraphFromAnalysis(analysis());
  for (const width of [300, 600]) {
    graph.style.display = '';
    graph.style.width = `${width}px`;
    // Nothing is drawn while the width is 0. The resize observer draws later, once the element has
    // a size, hence the polling.
    await expect.poll(() => graph.querySelector('svg')?.clientWidth).toBe(width);
  }
});
