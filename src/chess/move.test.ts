/*
 * Checks a single move from text to text: reading squares against a FEN, writing SAN and PGN, and
 * taking clocks, verdicts and marks out of its comments. Moves made by `createFromLalg` stand
 * alone, while those from `readMoves` belong to a list, which gives them a side to move and
 * neighbours. Most cases are table rows that compare a whole text, so blanks and order count as
 * well.
 */
import { expect, test } from 'vitest';
import { Move } from './move.ts';
import { BLACK, PAWN, WHITE } from './piece.ts';
import { EVERYTHING, findMove, readMoves } from './test-games.ts';

/**
 * Three queens reach e1. The one on h4 shares its file with h1 and its rank with e4, so only its
 * full square names it; for h1 the rank is enough.
 */
const QUEENS = '1k6/8/8/8/4Q2Q/8/8/K6Q w - - 0 1';
/**
 * White may take en passant on d6 and may castle only on the queen's side.
 */
const EN_PASSANT = '4k3/8/8/3pP3/8/8/8/R3K3 w Q d6 0 1';
const MATING = 'k7/4P3/1K6/8/8/8/8/8 w - - 0 1';

// In the first two rows both knights reach d7, whoever is to move. In the third, the rook on f1
// pins the f6 knight to its king, so the file letter goes. Spoken names bring a blank on each
// side, hence the double blanks. A move from an empty square or with half a target reads "?".
test.each([
  ['1n2k3/8/5n2/8/8/8/8/4K3 b - - 0 1', 'b8d7', {}, 'Nbd7'],
  ['1n2k3/8/5n2/8/8/8/8/4K3 w - - 0 1', 'b8d7', {}, 'Nbd7'],
  ['1n3k2/8/5n2/8/8/8/8/4KR2 b - - 0 1', 'b8d7', {}, 'Nd7'],
  [QUEENS, 'h1e1', {}, 'Q1e1'],
  [QUEENS, 'h4xe1', {}, 'Qh4e1'],
  [QUEENS, 'e4a4', { alwaysShowSource: true }, 'Qe4a4'],
  [EN_PASSANT, 'e5d6', {}, 'exd6 e.p.'],
  [EN_PASSANT, 'e5d6', { strictPGN: true }, 'exd6'],
  [EN_PASSANT, 'e5d6', { strictPGN: true, notationStyle: 'fide' }, ' eva  takes  david 6'],
  [EN_PASSANT, 'e1c1', { notationStyle: 'nato' }, 'castle queen side'],
  [MATING, 'e7e8Q', {}, 'e8=Q#'],
  [MATING, 'e7e8q', { avoidCheckCheckmateMarker: true }, 'e8=Q'],
  [MATING, 'e7e8r', { notationStyle: 'nato' }, ' echo 8 promote  Rook  checkmate '],
  [MATING, '--', {}, '--'],
  [MATING, 'a1a2', {}, '?'],
  [MATING, 'b6xb', {}, '?'],
  ['', 'e2e4', {}, '?'],
] as const)('in %s, %s with %j reads %j', (fen, lalg, options, san) => {
  expect(Move.createFromLalg(lalg, fen).toSAN(options)).toBe(san);
});

// Squares outside the board must not pass for real ones: with eight numbers to a file, a9 would
// fall on b1, and i1 would wrap round to a1.
test('moves are equal by squares and promotion, and one can become another', () => {
  const equal = (a: string, b: string) => Move.createFromLalg(a).equals(Move.createFromLalg(b));
  expect([equal('--', '--'), equal('e7e8Q', 'e7e8q')]).toEqual([true, true]);
  expect([equal('e7e8', 'e7e8q'), equal('a9a3', 'b1a3'), equal('i1a2', 'a1a2')]).toEqual([false, false, false]);
  // `toFen` gives the position before a move. Once the null move has become e4, the later move
  // must show the new pawn, so no position from before the change may survive.
  const list = readMoves('1. -- e5');
  expect(list.getLastMove().toFen()).toContain('/8/PPPPPPPP');
  list.getFirstMove().initFromLalg('e2e4');
  expect([list.toPGN(), list.getLastMove().toFen()]).toEqual(['1.e4 e5', expect.stringContaining('/4P3/')]);
});

// Each digit stands for one half move. Qxd5 is a recapture, but Qxf3 isn't, because Nf3 took
// nothing.
test('a move knows what it does', () => {
  const list = readMoves('1. e4 d5 2. exd5 Qxd5 3. Nf3 Qxf3 4. Bb5+ c6 5. O-O');
  expect(list.movesMap(Move.prototype.isCapture).map(Number).join('')).toBe('001101000');
  expect(list.movesMap(Move.prototype.isRecapture).map(Number).join('')).toBe('000100000');
  expect(list.movesMap(Move.prototype.getCastlingType).join('')).toBe('000000001');
  expect(list.movesMap(Move.prototype.getMoveNumber).join('')).toBe('112233445');
  // En passant doesn't count as a capture here, yet the taken pawn is known, on d5 and not on the
  // target square d6.
  const passing = Move.createFromLalg('e5d6', EN_PASSANT);
  expect([passing.isCapture(), passing.takenPiece]).toMatchObject([false, { pieceType: PAWN, column: 3, row: 4 }]);
  // The end of the main line acts as a move whose position is the one after the last real move.
  const end = list.getMainEnd();
  expect([end.toLALG(), end.toSAN(), end.toFen()]).toEqual(['a1a1', 'END', list.getLastMove().toAfterMoveFen()]);
});

// Verdicts are written from White's side and kept from the mover's, so after Black's move the sign
// turns: -120 becomes 120. Whole numbers are centipawns and those with a point are pawns, while
// very large ones are read as mates. A command whose value can't be read stays in the comment as
// text.
test.each([
  ['[%clk 0:01:05] good [%emt oops]', { timeRemaining: 65, postCommentArray: ['good [%emt oops]'] }],
  ['[%clk\n1:05][%timestamp 35][%evp 1,2]', { timeRemaining: 65, thinkTime: 3.5, postCommentArray: [] }],
  ['[%emt 0:00:03.5] a [%fmt bold]', { thinkTime: 3.5, postCommentArray: ['a [%fmt bold]'] }],
  ['[%eval -120,18]', { eval: { isMate: false, score: 120, depth: 18 } }],
  ['[%eval 0.35]', { eval: { score: -35 } }],
  ['[%eval mate 3]', { eval: { isMate: true, score: -3 } }],
  ['[%eval 32765]', { eval: { isMate: true, score: -2 } }],
  ['[%eval -29996]', { eval: { isMate: true, score: 3 } }],
  ['[%eval #3,20] [%cal xyz]', { eval: { isMate: true, score: -3, depth: 20 }, postCommentArray: ['[%cal xyz]'] }],
  ['[%eval #] [%mdl 1]', { postCommentArray: ['[%eval #] [%mdl 1]'] }],
])("after Black's move, the comment %j gives %j", (comment, expected) => {
  const move = readMoves('1. e4 e5').getLastMove();
  move.setPostCommentArray([comment]);
  expect(move).toMatchObject(expected);
});

// Without a FEN the sign of the verdict can't be settled, so the command must not be lost; "evp"
// is dropped all the same.
test('a verdict stays in the comment while nobody knows whose move it is', () => {
  const move = Move.createFromLalg('e2e4');
  move.setPostCommentArray(['[%eval 35][%evp 1]']);
  expect([move.hasEval(), move.postCommentArray]).toEqual([false, ['[%eval 35]']]);
});

test('arrows and squares are read, kept, stored and replaced', () => {
  const move = Move.createFromLalg('e2e4');
  // The unknown letter X falls back to red, and the backslash before it is ignored. "xyz" is too
  // short and "#red;}{" is no hex colour, so both items are dropped.
  move.setPreCommentArray(['[%cal Ge2e4,\\Xd2d4, #00ff00g1f3,xyz,#red;}{a1a2]']);
  // A comment without marks leaves the earlier marks in place.
  move.setPreCommentArray(['words']);
  expect(move.toBoardAnno()).toBe('[%cal Ge2e4,Rd2d4,#00ff00g1f3]');
  const [stored, copy] = [new Move(), new Move()];
  stored.setBoardAnnotationsFromJson(JSON.parse(JSON.stringify(move.getBoardAnnotationsJson())));
  // This is the older stored form, a whole move instead of a text. Column 3 and row 3, counted
  // from 0, are d4.
  stored.setBoardAnnotationsFromJson({
    postSquares: [{ squareMove: { ...new Move(3, 3, 3, 3) }, squareColour: 'blue' }],
  });
  copy.copyAnnotationsFromMove(stored);
  expect(copy.toBoardAnno() + copy.toBoardAnno(false)).toBe(`${move.toBoardAnno()}[%csl Bd4]`);
  // A comment that has marks replaces the earlier ones, arrows included.
  move.setPreCommentArray(['[%csl Yd5]']);
  expect(move.arrowsAndSquaresToCodeString()).toBe('[%csl Yd5]');
});

// The move starts as "a|ab,b". An index past the end appends. Matching is by part of the text
// unless equality is asked for, so replacing "b" hits "ab", and only that first match. A comment
// that stripping leaves empty disappears.
test.each<[string, (move: Move) => void, string]>([
  ['change', (move) => move.changeCommentAtIndex('new [%csl Ya1]', false, 1), 'a|ab,new'],
  ['change a missing one', (move) => move.changeCommentAtIndex('new', true, 5), 'a,new|ab,b'],
  ['prepend', (move) => move.prependPreComment('new'), 'new,a|ab,b'],
  ['delete', (move) => move.deleteComment(0, false), 'a|b'],
  ['remove equal ones', (move) => move.removeCommentsMatchingString('b', false, true), 'a|ab'],
  ['replace', (move) => move.replaceCommentMatchingString('b', 'new', false), 'a|new,b'],
  ['remove by text', (move) => move.removeAllComments('a'), '|b'],
  ['remove all', (move) => move.removeAllComments(), '|'],
  ['strip', (move) => move.stripCommentsMatchingRegex(/b/, 1), 'a|a'],
])('comments: %s', (_name, edit, expected) => {
  const move = readMoves('{a} 1. e4 {ab} {b}').getFirstMove();
  edit(move);
  expect(`${move.preCommentArray}|${move.postCommentArray}`).toBe(expected);
});

test('a comment as plain text', () => {
  expect(Move.stripPGNFormatComments('[%clko 1] a[#] #b ## [%fmt x]\n c&ZeroWidthSpace; [%mdl 1] d')).toBe('ab ## c d');
});

test('verdicts as texts and as numbers', () => {
  const [pawns, mate] = [
    { isMate: false, score: 35 },
    { isMate: true, score: 2 },
  ];
  // The same score changes its sign with the side that it belongs to.
  expect([Move.evalToString(pawns, WHITE, true), Move.evalToString(pawns, BLACK, true)]).toEqual(['+0.35', '-0.35']);
  expect([Move.evalToString(mate, BLACK, false, true), Move.evalToString(undefined)]).toEqual(['mate -2', undefined]);
  expect([pawns, mate, undefined].map(Move.normalisedEvalScore)).toEqual([35, 1200, 0]);

  // f3 has no verdict and counts as 0. By default scores are in pawns from White's side, but mates
  // are not divided by 100. With both options off, Black's -250 reads 250.
  const list = readMoves(
    '1. f3 e5 {[%eval -250]} (1... e6 {[%eval mate -3]}) 2. g4 {[%eval mate -1]} Qh4# {[%eval -9]}',
  );
  expect(list.getEvalScores()).toEqual([0, -2.5, -29998, -0.09]);
  expect(list.getEvalScores({ whiteViewEval: false, centiPawn: false })).toEqual([0, 250, -29998, 9]);
  // The mate on the board decides the score at the main line's end, not the -9 noted on the last
  // move.
  expect([list.getMainEnd().getEvalScore(), findMove(list, 'e6').next?.getEvalScore()]).toEqual([-29999, -29997]);
});

// NAGs come out sorted and marks outermost. The clock before the move remains comment text and
// shows only along with move times; 65.7 seconds lose their fraction. An offset of 21 half moves
// adds 11 to the number, giving 12.
test.each([
  [
    EVERYTHING,
    '{[%csl Ye4]} { before } { [%clk 9] } 1.Nf3 $1 $14 { after } {[%emt 3.5]} {[%clk 00:01:05]} {[%eval 35,20]} {[%cal Ge2e4]}',
  ],
  [{ offsetMoveNumber: 21 }, '{ before } 12.Nf3 $1 $14 { after }'],
  [{ noMoveNumber: true, ignoreComments: true, outputNumericalNag: false }, 'Nf3!⩲'],
])('with %j a move reads %s', (options, text) => {
  const pgn = '{before [%csl Ye4]} {[%clk 9]} 1. Nf3 $14 $1 {[%cal Ge2e4][%eval 35,20][%clk 65.7][%emt 3.5] after}';
  expect(readMoves(pgn).getFirstMove().toPGN(options)).toBe(text);
});
