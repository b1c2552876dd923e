/*
 * Measures how long a long annotated game takes to open, to be drawn whole, to be stepped through
 * and to have its diagrams drawn. All benchmarks share one list and one game, and each run
 * includes the page layout that it causes.
 */
import { bench, describe } from 'vitest';
import { loadMarkdown } from '../markdown/comment-text.ts';
import { BoardDriver } from '../test-board.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { annotatedGame } from './test-annotated-game.ts';

// Without the parser, comments would first appear unformatted and be renewed during a measurement.
await loadMarkdown();
const { list } = new BoardDriver(undefined, {}, { style: 'height: 400px; overflow: auto' });
const game = annotatedGame(800);

/** Asking for a size makes the browser lay the page out. */
const laidOut = (run: () => void) => () => {
  run();
  void list.scrollHeight;
};

describe('a game of 2,100 annotated moves on the page', () => {
  const open = () => list.setFromMoveList(game);
  const openWhole = () => {
    open();
    list.refreshMoveNode(game.getLastMove()); // an edit draws all that is still to come
  };
  // Once at the end, it alternates between one move back and one forward, so it never runs out of
  // moves.
  const step = () => (list.atEnd() ? list.backMove() : list.forwardMove());
  // A live collection: after a setup has redrawn the game, it holds the new diagrams.
  const diagrams = list.getElementsByTagName('chess-board') as HTMLCollectionOf<ChessBoard>;
  let drawn = 0;
  const drawDiagram = () => diagrams[drawn++]?.initialise();
  const fiftyTimes = { time: 0, iterations: 50, warmupTime: 0, warmupIterations: 0 };
  bench('opens', laidOut(open));
  bench('is drawn whole in one go', laidOut(openWhole));
  bench('takes a step', laidOut(step), { setup: openWhole });
  bench('draws a diagram, as scrolling does', laidOut(drawDiagram), { ...fiftyTimes, setup: laidOut(openWhole) });
});
