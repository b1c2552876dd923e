/*
 * Checks `BoardState` on small positions, mostly written as FEN: setting up and copying, order in
 * a game, legality, material, game stage and the spoken description. Several cases change a
 * position after it has answered a question, so that an outdated answer would show.
 */
import { expect, test } from 'vitest';
import { BoardState, INITIAL_FEN } from './board-state.ts';
import { parseMove } from './pgn/parse-move.ts';
import { BLACK, KING, Piece, WHITE } from './piece.ts';

test('a position is set up square by square', () => {
  const state = new BoardState();
  state.set(Piece.create(KING, WHITE, 0, 0));
  // Coordinates are column and row from 0, so this king stands on b1, next to the one on a1, and
  // neither is safe. The next one, in row 8, is off the board and isn't placed.
  state.set(Piece.create(KING, BLACK), 1, 0);
  state.set(Piece.create(KING, BLACK), 0, 8);
  expect([state.isKingSafe(), state.get(0, 8), state.get(-1, 0)]).toEqual([false, undefined, undefined]);
  expect(state.movePieceFromTo(1, 0, 4, 7)).toEqual(new Piece(KING, BLACK, 4, 7));
  state.setCastlingStatus([
    [false, true],
    [true, false],
  ]);
  state.setEnpassantFromFenSquare('c6');
  expect([state.toFen(), state.isKingSafe()]).toEqual(['4k3/8/8/8/8/8/8/K7 w Qk c6 0 1', true]);
  expect(state.getCastlingStatus()[BLACK][BoardState.KING_SIDE_CASTLE]).toBe(true);
  expect(state.getEnpassantSquare()).toEqual([2, 5]);
});

test('a check is seen when the side to move is changed by hand', () => {
  const state = new BoardState('4k3/p7/8/8/8/8/P7/K3R3 w - - 0 1');
  expect(parseMove('a3', state)).toHaveProperty('move');
  // The rook on e1 attacks the king on e8 along the open file. An answer about checks kept from
  // White's turn would let a6 through.
  state.toMove = BLACK;
  expect(parseMove('a6', state)).not.toHaveProperty('move');
});

test('a copy goes into a position only when that one is finished', () => {
  const start = BoardState.getInitialBoardState();
  const target = new BoardState('4k3/8/8/8/4P3/8/8/4K3 b - e3 0 9');
  expect(start.clone(target)).toBe(target);
  expect(target.toFen()).toBe(INITIAL_FEN);
  // `target` has taken its one copy, so a second clone must leave it alone and return another
  // object.
  expect(start.clone(target)).not.toBe(target);
  expect(target.clone(start)).not.toBe(start);
});

test('positions are ordered by their half move, then by the side to move', () => {
  const [first, second, turned] = ['w - - 0 1', 'b - - 0 1', 'w - - 0 1'].map(
    (rest) => new BoardState(`8/8/8/8/8/8/8/8 ${rest}`),
  ) as [BoardState, BoardState, BoardState];
  turned.toMove = BLACK;
  expect([second, turned, first, undefined].map((other) => first.beforeState(other))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  expect(second.beforeState(first)).toBe(false);
});

// Some rows have several faults, and the first one found is reported. With a rook on h1 only,
// White's queen side fails too, but Black's king side is named: king sides come first.
test.each([
  [INITIAL_FEN, false],
  ['4k3/P7/8/8/8/8/8/4K3 w - e6', false],
  ['8/8/8/8/8/8/8/8', 'No kings on board'],
  ['k7/8/8/8/8/8/8/8', 'No white king on board'],
  ['K7/8/8/8/8/8/8/8', 'No black king on board'],
  ['kk6/8/8/8/8/8/8/KK6', 'Too many white kings on board'],
  ['kk6/8/8/8/8/8/8/K7', 'Too many black kings on board'],
  ['k6R/8/8/8/8/8/8/K7 w', 'White to move, but black already in check'],
  ['k7/8/8/8/8/8/8/K6r b', 'Black to move, but white already in check'],
  ['k7/8/8/8/8/8/8/K7 b - e6', 'En-passant square does not match colour to move'],
  ['k7/8/8/8/8/8/8/K7 w K e4', 'Impossible en-passant square'],
  ['k7/8/8/8/8/8/8/K6p w', 'Pawn on the first or last rank'],
  ['k6P/8/8/8/8/8/8/K7 w', 'Pawn on the first or last rank'],
  ['4k3/8/8/8/8/8/8/4K3 w KQkq', 'Impossible king side castling for White'],
  ['4k3/8/8/8/8/8/8/4K2R w KQkq', 'Impossible king side castling for Black'],
  ['r2k4/8/8/8/8/8/8/R3K3 w Qq', 'Impossible queen side castling for Black'],
])('what is wrong with %s: %s', (fen, fault) => {
  expect(new BoardState(fen).isIllegal()).toBe(fault);
});

test('material is counted, and compared with another position', () => {
  // White has 3 + 3 + 9 = 15 and Black 5 + 3 + 1 = 9: 24 in all, a balance of 6, and 12 - 8 = 4
  // without pawns. Of the 32 squares filled at the start, 9 hold the same man; f1, with a queen
  // for a bishop, counts once among the 23 others.
  const state = new BoardState('rn2k3/p7/8/8/8/8/PPP5/2B1KQ2 w');
  expect([state.getMaterialCount(), state.getMaterialCount({ colour: BLACK, excludePawns: true })]).toEqual([24, 8]);
  expect([state.getMaterialBalance(), state.getMaterialBalanceNoPawns()]).toEqual([6, 4]);
  expect(state.countDifferences(BoardState.getInitialBoardState())).toEqual({ same: 9, different: 23 });
});

test.each([
  [INITIAL_FEN, 0, 0],
  ['8/p3k3/8/8/8/8/P3K3/8 w', 1.9375, 1.3],
  ['8/4k3/8/8/8/8/4K3/3Q4 w', 1.90625, 1.05],
  ['8/rnb1k3/8/8/8/8/RNB1K3/8 w', 2, 0.85],
])('%s scores %d as middlegame and %d as endgame', (fen, middlegame, endgame) => {
  // By default `closeTo` allows a difference below 0.005. `getGameStages` counts a stage as begun
  // above 1, so the last row is a middlegame but no endgame yet.
  expect(new BoardState(fen).getGameStageScores()).toEqual({
    middlegameScore: expect.closeTo(middlegame),
    endgameScore: expect.closeTo(endgame),
  });
});

test('a screen reader hears the men of each side by type, row and column', () => {
  const text = new BoardState('4k3/8/8/8/8/P7/7P/K5N1 b').getAccessibleDescription('standard');
  expect(
    text
      .split(/(?:\s*<[^>]+>)+/)
      .filter(Boolean)
      .join('|')
      .replaceAll('&#x2F;', '/'),
  ).toBe(
    'Accessible board description|FEN: 4k3/8/8/8/8/P7/7P/K5N1 b - - 0 1|White pieces|Pawn h2|Pawn a3|Knight g1|King a1|Black pieces|King e8|Black to move',
  );
});
