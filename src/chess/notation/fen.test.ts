/*
 * Checks how FENs are read, repaired, refused and written, through `BoardState` and its static
 * text helpers. Reading is lenient with the later fields but strict about ranks and castling
 * letters.
 */
import { expect, test } from 'vitest';
import { BoardState, INITIAL_FEN } from '../board-state.ts';
import { BLACK, WHITE } from '../piece.ts';

const KINGS = '4k3/8/8/8/8/8/8/4K3';

// Missing or unusable clocks become 0 and 1, and a side other than "w" means Black. An unknown
// sign in a rank counts as an empty square, and a ninth rank is ignored. Ply numbers count from 1:
// Black's move 12 is ply 24, and White's move 0 gives -1.
test.each([
  ['8/8/8/8/8/8/8/8', BoardState.EMPTY_BOARD_FEN, 1],
  [`${KINGS} b qK e3 5 12`, `${KINGS} b Kq e3 5 12`, 24],
  [` ${KINGS}  w\tKQ  -  x y\n`, `${KINGS} w KQ - 0 1`, 1],
  [`${KINGS} ? - e9 ${'9'.repeat(400)} 7`, `${KINGS} b - - 0 7`, 14],
  [`${KINGS} W – – 0 1`, `${KINGS} w - - 0 1`, 1],
  [`${KINGS} w - - -2 -3`, `${KINGS} w - - 0 1`, 1],
  ['4k3/8/8/3?4/8/8/8/4K3/8 w - - 0 0', `${KINGS} w - - 0 0`, -1],
])('%j is read and written', (text, fen, plyNumber) => {
  const state = new BoardState(text);
  expect([state.toFen(), state.plyNumber]).toEqual([fen, plyNumber]);
});

test.each([
  ['', 'A position has eight ranks'],
  ['8/8/8/8/8/8/8 w', 'A position has eight ranks'],
  ['8k/8/8/8/8/8/8/8 w', 'A rank has eight squares'],
  [`${KINGS} w KA`, 'Not a castling right: A'],
])('%j is refused, and a position that was to read it stays whole', (text, error) => {
  expect(BoardState.parseFen(text)).toEqual({ error });
  const state = new BoardState(INITIAL_FEN);
  // The text must be refused before the first change to the state.
  expect(() => state.initFromFen(text)).toThrow(error);
  expect(state.toFen()).toBe(INITIAL_FEN);
});

test('a FEN with any one sign changed gives an error text or a position that can be used', () => {
  const fen = 'r3k2r/1P6/8/3pP3/8/8/8/R3K2R w KQkq d6 4 20';
  for (let at = 0; at < fen.length; at++) {
    // The empty sign deletes a character; a slash or blank shifts the ranks or fields.
    for (const sign of ['', ...'Kkp189/ -é\0😀']) {
      const text = fen.slice(0, at) + sign + fen.slice(at + 1);
      const { state, error } = BoardState.parseFen(text);
      expect(BoardState.fenStripMoveClockEP(text).split(' ')).toHaveLength(4);
      expect(error ?? '').toBeTypeOf('string');
      if (!state) continue;
      const written = state.toFen();
      state.isIllegal();
      state.getCandidateMoves();
      // Asking for moves must leave the position as it was, and a written FEN must read back
      // unchanged.
      expect([state.toFen(), new BoardState(written).toFen()]).toEqual([written, written]);
    }
  }
});

test('the fields of a FEN are read and changed as text', () => {
  const fen = `${KINGS} b K e3 5 12`;
  expect([fen, INITIAL_FEN].map(BoardState.toMoveFromFen)).toEqual([BLACK, WHITE]);
  expect(BoardState.moveNumFromFen(fen)).toBe('12');
  expect(BoardState.resetFENMoveCounter(fen)).toBe(`${KINGS} b K e3 5 1`);
  // This FEN has five fields, so its clock is reset but the move number 3 is not added.
  expect(BoardState.resetFENMoveCounter(`${KINGS} b K e3 5`, '3', true)).toBe(`${KINGS} b K e3 0`);
  const others = [`${KINGS} b K e3 0 1`, `${KINGS} b K - 5 12`, `${KINGS} w K e3 5 12`, undefined];
  expect(others.map((other) => BoardState.fenSamePosition(other, fen))).toEqual([true, false, false, false]);
  expect(others.map((other) => BoardState.fenSamePosition(fen, other, true))).toEqual([true, true, false, false]);
});

// After the eighth rank only a blank or the end may follow, which rules out a ninth rank.
test('a FEN is told from other texts', () => {
  expect([INITIAL_FEN, KINGS].filter(BoardState.isStringFEN)).toHaveLength(2);
  expect(
    ['1. e4 1/2-1/2', '8/8/8 w', `${KINGS}/8`, `${KINGS}x w`, '', undefined].filter(BoardState.isStringFEN),
  ).toEqual([]);
});
