/*
 * Plays moves on positions written as FEN, compares the FEN that results, then takes each move
 * back and expects the starting FEN again. A `Move` carries what undoing needs, so the same object
 * goes through playing and reversing.
 */
import { expect, test } from 'vitest';
import { BoardState } from '../board-state.ts';
import { Move } from '../move.ts';
import { MoveList } from '../move-list.ts';

const ROOKS = 'r3k2r/8/8/8/8/8/8/R3K2R w KQkq - 3 9';

// Between them the rows make a right or a counter change: h1h8 costs White the K right and Black
// the k right, and a pass ("--") keeps e3 while the half-move clock goes from 0 to 1.
test.each([
  ['e2e4', '4k3/8/8/8/8/8/4P3/4K3 w - - 7 9', '4k3/8/8/8/4P3/8/8/4K3 b - e3 0 9', undefined],
  ['d4e3', '4k3/8/8/8/3pP3/8/8/4K3 b - e3 0 9', '4k3/8/8/8/8/4p3/8/4K3 w - - 0 10', 'Pawn e4'],
  ['b2a1n', '4k3/8/8/8/8/8/1p6/R3K3 b Q - 0 9', '4k3/8/8/8/8/8/8/n3K3 w - - 0 10', 'Rook a1'],
  ['e1c1', ROOKS, 'r3k2r/8/8/8/8/8/8/2KR3R b kq - 4 9', undefined],
  ['h1h8', ROOKS, 'r3k2R/8/8/8/8/8/8/R3K3 b Qq - 0 9', 'Rook h8'],
  ['e1g1', '4k3/8/8/8/8/8/8/4K3 w K - 0 9', '4k3/8/8/8/8/8/8/6K1 b - - 1 9', undefined],
  ['d1d2', '4k3/8/8/8/8/8/8/3K3R w K - 0 9', '4k3/8/8/8/8/8/3K4/7R b - - 1 9', undefined],
  ['--', '4k3/8/8/8/4P3/8/8/4K3 b - e3 0 9', '4k3/8/8/8/4P3/8/8/4K3 w - e3 1 10', undefined],
])('%s leads from %s to %s and back', (lalg, before, after, taken) => {
  // Both ways of playing must be reversible: with `copyState` the move holds the position before
  // it, without it none.
  for (const copyState of [true, false]) {
    const state = new BoardState(before);
    const move = Move.createFromLalg(lalg);
    // This must leave `state` untouched, since the next line plays the same move from it.
    expect(state.getStateAfterMove(move).toFen()).toBe(after);
    expect(state.playMove(move, { copyState }).toFen()).toBe(after);
    expect(move.takenPiece?.getAccessibleText('standard')).toBe(taken);
    expect(move.getBoardState()?.toFen()).toBe(copyState ? before : undefined);
    state.reverseMove(move);
    expect(state.toFen()).toBe(before);
  }
});

test('the end of a line is no move and changes nothing', () => {
  expect(new BoardState(ROOKS).getStateAfterMove(new Move()).toFen()).toBe(ROOKS);
});

test('castling is known by its squares and a man in the corner', () => {
  const state = new BoardState('r3k3/8/8/8/8/8/8/4K3 b q - 0 1');
  const [short, long] = ['e8g8', 'e8c8'].map((lalg) => Move.createFromLalg(lalg)) as [Move, Move];
  // Black has no rook on h8, so the short move counts as castling only with the second argument.
  // That argument doesn't excuse wrong squares: e8c8 and e8g8 stay distinct.
  expect([state.isCastleKingSide(short), state.isCastleKingSide(short, true)]).toEqual([false, true]);
  expect([state.isCastleQueenSide(long), state.isCastleQueenSide(short, true)]).toEqual([true, false]);
});

test('a listed move can be taken back though only its twin was played', () => {
  const fen = 'r3k2r/8/8/3pP3/8/8/8/R3K2R w KQkq d6 0 1';
  const list = new MoveList(fen);
  const listed = list.insertNewMove(Move.createFromLalg('e5d6'));
  const state = new BoardState(fen);
  state.playMove(Move.createFromLalg('e5d6'));
  // `listed` was never played on this `state`, yet it must bring back the pawn on d5, the d6
  // target and all four rights.
  state.reverseMove(listed);
  expect(state.toFen()).toBe(fen);
});
