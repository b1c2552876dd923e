/*
 * Checks when a loaded game still counts as the same one: a move added by the user keeps
 * `loadedText`, while deleting the line from the game's last move makes it undefined, though the
 * viewer still shows a board.
 */
import './game-analysis-viewer.ts';
import { expect, test } from 'vitest';
import { Move } from '../../chess/move.ts';
import { fill, html } from '../../foundation/markup.ts';
import type { GameAnalysisPGNViewer } from './game-analysis-viewer.ts';

test("the user's own moves leave the game the same, but not a deletion of its moves", async () => {
  fill(document.body, html`<game-analysis-pgn-viewer></game-analysis-pgn-viewer>`);
  await Promise.resolve();
  const viewer = document.querySelector('game-analysis-pgn-viewer') as GameAnalysisPGNViewer;
  viewer.setupFromPGN('1. e4 e5');
  viewer.board.playMove(Move.createFromLalg('d7d5'));
  expect(viewer.loadedText).toBe('1. e4 e5');
  viewer.moveList.deleteLineToEnd(viewer.moveList.moveList.getLastMove());
  expect(viewer.loadedText).toBeUndefined();
});
