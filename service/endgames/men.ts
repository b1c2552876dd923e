import { BISHOP, KING, KNIGHT, type PieceType, QUEEN, ROOK } from '../../src/chess/piece.ts';
import { END, LINE, squareAt } from '../../src/chess/rules/squares.ts';
import { DIRECTIONS, KNIGHT_STEPS, type Step } from '../../src/chess/rules/steps.ts';

// What a man reaches and attacks beside up to three others. Men that don't exist are at `NOWHERE`.

export const NOWHERE = 64;

/** The steps of each man, and how many it can make in one move. Pawns have their own rules. */
const STEPS: [PieceType, readonly Step[], far: number][] = [
  [KING, DIRECTIONS, 1],
  [QUEEN, DIRECTIONS, 7],
  [ROOK, DIRECTIONS.filter(([columns, rows]) => columns * rows === 0), 7],
  [BISHOP, DIRECTIONS.filter(([columns, rows]) => columns * rows !== 0), 7],
  [KNIGHT, KNIGHT_STEPS, 1],
];

// By a man's code without the colour
/**
 * The squares that a man can go to, from index `from * 64` on, the nearest first in each direction. One `NOWHERE` ends
 * a direction, two end the list.
 */
const WAYS: Uint8Array[] = [];
/** 1 at index `from * 64 + to` if a man attacks the square while nothing stands between. */
const SEEN: Uint8Array[] = [];
for (const [type, steps, far] of STEPS) {
  const ways = new Uint8Array(64 * 64).fill(NOWHERE);
  const seen = new Uint8Array(64 * 64);
  for (let from = 0; from < 64; from++) {
    let place = from * 64;
    for (const [columns, rows] of steps) {
      const start = place;
      for (let i = 1; i <= far; i++) {
        const to = squareAt((from >> 3) + columns * i, (from & 7) + rows * i);
        if (to === END) break;
        ways[place++] = to;
        seen[from * 64 + to] = 1;
      }
      if (place > start) place++;
    }
  }
  WAYS[type + 1] = ways;
  SEEN[type + 1] = seen;
}
/** The direction that joins two squares, at index `from * 65 + to`. 0 if there is none, as with `NOWHERE`. */
const LINES = new Uint8Array(65 * 65);
for (let from = 0; from < 64; from++) LINES.set(LINE.subarray(from * 64, from * 64 + 64), from * 65);

/** How many squares a pawn can go ahead, and how many it can have come, by its row from its own side. */
const [AHEAD, BACK] = [new Uint8Array([0, 2, 1, 1, 1, 1, 0, 0]), new Uint8Array([0, 0, 1, 2, 1, 1, 1, 0])];

/**
 * Writes to `out` the free squares that one of four men can go to, or with `isBack` come from. Returns their number.
 * Pawns stop before the last row.
 */
export function reach(out: Uint8Array, code: number, at: Uint8Array, place: number, isBack: boolean): number {
  const from = at[place] as number;
  const [x, y, z] = [at[(place + 1) & 3], at[(place + 2) & 3], at[(place + 3) & 3]];
  const ways = WAYS[code & 7];
  let count = 0;
  if (!ways) {
    const step = code < 8 !== isBack ? 1 : -1;
    const row = code < 8 ? from & 7 : 7 - (from & 7);
    const steps = (isBack ? BACK : AHEAD)[row] as number;
    for (let to = from + step; count < steps && to !== x && to !== y && to !== z; to += step) out[count++] = to;
    return count;
  }
  for (let i = from * 64, to = ways[i] as number; to !== NOWHERE; to = ways[++i] as number) {
    while (to !== NOWHERE && to !== x && to !== y && to !== z) {
      out[count++] = to;
      to = ways[++i] as number;
    }
    while (to !== NOWHERE) to = ways[++i] as number;
  }
  return count;
}

/** Whether a man attacks a square. Only men at `x` and `y` can stand between. */
export function attacks(code: number, from: number, to: number, x: number, y: number): boolean {
  const seen = SEEN[code & 7];
  if (!seen) return Math.abs((from >> 3) - (to >> 3)) === 1 && (to & 7) === (from & 7) + (code < 8 ? 1 : -1);
  if (seen[from * 64 + to] === 0) return false;
  const line = LINES[from * 65 + to];
  return line === 0 || !(isBetween(from, x, to, line) || isBetween(from, y, to, line));
}

function isBetween(from: number, square: number, to: number, line: number | undefined): boolean {
  return LINES[from * 65 + square] === line && LINES[square * 65 + to] === line;
}

export const areNeighbours = (a: number, b: number): boolean => SEEN[KING + 1]?.[a * 64 + b] === 1;
