/*
 * Writes randomly made games as PGN and as OVML, reads them back and compares the results, then
 * checks copies, move texts and positions on the same games. The tests share one array of 200
 * games, built when the module loads, each from its own seed. `content` boils a move list down to
 * one string, so that the comparison ignores which node a comment or mark stands at.
 */
import { expect, test } from 'vitest';
import type { BoardState } from '../board-state.ts';
import type { Move } from '../move.ts';
import type { MoveList } from '../move-list.ts';
import { allNodes } from '../move-list-search.ts';
import { EVERYTHING, randomGame, readGame, seeded } from '../test-games.ts';
import type { PgnGame } from './pgn-game.ts';
import { PgnParser } from './pgn-parser.ts';

const games = Array.from({ length: 200 }, (_, seed) => randomGame(seeded(seed)));

/** What each move has, and all words and marks: a text can't say to which of two moves a comment between them belongs. */
function content(list: MoveList) {
  const nodes = allNodes(list.getListStart());
  const facts = (move: Move) => {
    // A sorted copy: the order of NAGs doesn't count here, and the move's own array stays as it
    // is.
    const nags = move.nags?.toSorted((a, b) => a - b);
    return [move.toFen(), `${move}`, move.varLevel, nags, move.thinkTime, move.timeRemaining, move.eval];
  };
  const words = nodes.flatMap((node) => node.getAllComments().map((text) => text.trim()));
  const marks = nodes.flatMap((node) => node.arrowsAndSquaresToCodeString().match(/[#\w]{3,}\d/g) ?? []);
  return JSON.stringify([nodes.map(facts), words.sort(), marks.sort()]);
}

test.each([
  ['PGN', (game: PgnGame) => game.toPGN(EVERYTHING)],
  ['OVML', (game: PgnGame) => `OVML:${JSON.stringify(game.toOV())}`],
])('random games lose nothing in %s, and keep their text from the second writing on', (_form, write) => {
  for (const game of games) {
    const once = readGame(write(game));
    expect(content(once.moveList), write(game)).toBe(content(game.moveList));
    expect([once.startFen, once.getTag('Event')]).toEqual([game.startFen, game.getTag('Event')]);
    // The first reading may hand a comment to a neighbouring move, so the first text isn't
    // compared, only the second with the third.
    const second = write(once);
    expect(write(readGame(second))).toBe(second);
  }
});

test('a copy of a random game is written as the game itself', () => {
  for (const { moveList } of games) {
    expect(moveList.clone({ times: true }).toPGN(EVERYTHING)).toBe(moveList.toPGN(EVERYTHING));
  }
});

test('every legal move in the positions of random games is read back from its text', () => {
  for (const node of games.slice(0, 20).flatMap(({ moveList }) => allNodes(moveList.getListStart()))) {
    const state = node.clone({ position: true }).getBoardState() as BoardState;
    const moves = state.getCandidateMoves();
    // SAN depends on the position, for example when two knights can reach one square, so each move
    // gets it before `toSAN`.
    for (const move of moves) move.setBoardState(state);
    const read = moves.map((move) => PgnParser.parseMove(move.toSAN({ strictPGN: true }), state).move);
    expect(`${read}`, node.toFen()).toBe(`${moves}`);
  }
});

test('positions are right in whatever order the nodes of several games are looked at', () => {
  const dice = seeded(1);
  const nodes = games.slice(0, 3).flatMap(({ moveList }) =>
    allNodes(moveList.getListStart()).map((node) => {
      const state = moveList.getListStart().getAfterMoveState();
      // Leaves out `node` itself, so the expected FEN is that of the position before its move.
      for (const move of moveList.getPathToMove(node)) if (move !== node) state?.playMove(move.clone());
      return { node, fen: state?.toFen() };
    }),
  );
  for (let look = 0; look < 5000; look++) {
    const { node, fen } = nodes[dice(nodes.length)] as (typeof nodes)[number];
    // `dice(200)` is 0 about once in 200 looks, so some 25 of the 5000 go through `getBoardState`
    // and the others through `toFen`.
    expect(dice(200) ? node.toFen() : node.getBoardState()?.toFen()).toBe(fen);
  }
});
