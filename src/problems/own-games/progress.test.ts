/*
 * Checks progressOf and isOnlyMove on positions in FEN and engine lines written as short strings,
 * which a helper turns into score, mate flag and moves. Each row of the first table runs twice, as
 * given and with the colours changed, and both runs must give the same result.
 */
import { expect, test } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { isOnlyMove, progressOf } from './progress.ts';

/** Reads "350 d1d7 c8f8" or "mate3 d1d7 c8f8". */
function line(text: string) {
  const [score = '', ...pv] = text.split(' ');
  return { isMate: score.startsWith('mate'), score: Number(score.replace('mate', '')), pv };
}

const ROOK_TO_TAKE = 'r6k/6p1/7p/8/8/8/5PPP/R5K1 w - - 0 1';
const ROOK_TO_FORK = '4r1k1/5ppp/8/8/8/2N5/5PPP/6K1 w - - 0 1';
/** Four pawns' worth ahead, two of them in officers. */
const AHEAD = 'n6k/6p1/8/8/8/8/5PPP/R5K1 w - - 0 1';
/** The same officers, but two pawns' worth behind. */
const FEW_PAWNS = 'n6k/1pppp1p1/8/8/8/8/7P/R5K1 w - - 0 1';
/**
 * The knight falls on White's third move, so after the first reply 3 pawns' worth of officers is
 * still to come, above progressOf's limit of 2.
 */
const WINS_KNIGHT = 'a1b1 h8h7 b1b8 h7h6 b8a8';

/** The same with the colours changed: a position's ranks, or the moves of a line. */
const mirror = {
  fen(fen: string): string {
    const [squares = '', ...rest] = fen.split(' ');
    const swapped = squares.replace(/[a-z]/gi, (man) => (man < 'a' ? man.toLowerCase() : man.toUpperCase()));
    // The side to move always becomes Black, so the position given must have White to move.
    return [swapped.split('/').reverse().join('/'), 'b', ...rest.slice(1)].join(' ');
  },
  line(text: string): string {
    // The score is kept out of the row swap, which would turn mate3 into mate6.
    const [score, ...moves] = text.split(' ');
    return [score, ...moves.map((move) => move.replace(/[1-8]/g, (row) => String(9 - Number(row))))].join(' ');
  },
};

// With a lead of 4, a value of 2.49 is off by 1.51 against a margin of 0.85, while 2.50 is off by
// 1.50 against 1.65 and passes.
test.each([
  ['a mate', '6k1/5ppp/8/8/8/8/8/R5K1 w - - 0 1', 'mate1 a1a8', 'solved'],
  ['the best move before a mate by the opponent', '4r2k/8/8/8/8/8/P5PP/7K w - - 0 1', 'mate-1 a2a3 e8e1', 'solved'],
  ['a stalemate', '7k/8/5K2/8/8/8/8/6Q1 w - - 0 1', '0 g1g6', 'solved'],
  ['the last rook taken, with a long way to the mate', ROOK_TO_TAKE, 'mate9 a1a8 h8h7', 'solved'],
  ['the same with a short way', ROOK_TO_TAKE, 'mate3 a1a8 h8h7', 'perhaps'],
  ['the same without a mate', ROOK_TO_TAKE, '520 a1a8 h8h7', 'perhaps'],
  ['a move that will win a rook', ROOK_TO_FORK, '300 c3d5 g7g6 d5c7 g8g7 c7e8', 'unsolved'],
  ['a move that keeps a level game', ROOK_TO_TAKE, '10 a1b1 a8b8', 'perhaps'],
  ['a move worth 2.49 with a lead of 4, and a knight to win', AHEAD, `249 ${WINS_KNIGHT}`, 'unsolved'],
  ['one worth 2.50', AHEAD, `250 ${WINS_KNIGHT}`, 'perhaps'],
  ['one worth 5.84', AHEAD, `584 ${WINS_KNIGHT}`, 'perhaps'],
  ['one worth 5.86', AHEAD, `586 ${WINS_KNIGHT}`, 'unsolved'],
  ['the same with no knight to win', AHEAD, '586 a1b1 h8h7', 'perhaps'],
  ['a move that mates later, with a lead of 4 and a knight to win', AHEAD, `mate5 ${WINS_KNIGHT}`, 'unsolved'],
  ['the same with no knight', AHEAD, 'mate5 a1b1 h8h7', 'perhaps'],
  ['a move worth 2.60 with two more in officers', FEW_PAWNS, '260 a1b1 h8h7', 'perhaps'],
  ['one worth 2.80', FEW_PAWNS, '280 a1b1 h8h7', 'unsolved'],
  ['the knight taken, with many pawns to fight', FEW_PAWNS, '900 a1a8 h8h7', 'perhaps'],
])('after %s', (_, fen, text, progress) => {
  for (const [start, moves] of [
    [new BoardState(fen), text],
    [new BoardState(mirror.fen(fen)), mirror.line(text)],
  ] as const) {
    // Taken just before the move, so only what the move and its reply win counts as gained.
    const beginning = { officers: start.getMaterialBalanceNoPawns(), isMate: false };
    expect(progressOf(start, line(moves), beginning)).toBe(progress);
  }
});

test('a problem that began with a mate goes on until the mate', () => {
  // The rook taken would be enough for "perhaps" if the problem hadn't begun with a mate.
  const beginning = { officers: 0, isMate: true };
  expect(progressOf(new BoardState(ROOK_TO_TAKE), line('mate3 a1a8 h8h7'), beginning)).toBe('unsolved');
});

// A gap of 210 is enough and 190 isn't. A gap of 330 fails too when the second score is 270, as
// that must be below 265.
test.each([
  [['300 a1a8', '90 a1a2'], true],
  [['300 a1a8', '110 a1a2'], false],
  [['600 a1a8', '270 a1a2'], false],
  [['-50 a1a8', 'mate-3 a1a2'], true],
  [['mate2 a1a8', '90 a1a2'], false],
  [['300 a1a8'], false],
])('with the lines %j there is only one good move: %s', (lines, isOnly) => {
  expect(isOnlyMove(lines.map(line))).toBe(isOnly);
});
