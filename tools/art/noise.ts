import { randomFrom } from '../random.ts';

const SIDE = 256;
const random = randomFrom(1);
const LATTICE = Float32Array.from({ length: SIDE * SIDE }, () => random() * 2 - 1);

/** A random value from -1 to 1, always the same for a pair of whole numbers. */
export const chance = (column: number, row: number): number =>
  LATTICE[(row & (SIDE - 1)) * SIDE + (column & (SIDE - 1))] as number;

/** The value that lies the given share of the way between two others. */
export const between = (from: number, to: number, share: number): number => from + (to - from) * share;

const eased = (share: number) => share * share * (3 - 2 * share);

/** Smooth hills about one unit wide, from -1 to 1. */
export function hills(x: number, y: number): number {
  const column = Math.floor(x);
  const row = Math.floor(y);
  const upper = between(chance(column, row), chance(column + 1, row), eased(x - column));
  const lower = between(chance(column, row + 1), chance(column + 1, row + 1), eased(x - column));
  return between(upper, lower, eased(y - row));
}

/** Hills with ever smaller ones on them. Each layer is turned a little, because otherwise the lattice would show. */
export function clouds(x: number, y: number, layers = 5): number {
  if (layers === 0) return 0;
  return 0.6 * hills(x, y) + 0.52 * clouds(1.6 * x + 1.2 * y + 17, 1.6 * y - 1.2 * x + 5, layers - 1);
}

/** Cuts the plane into cells about one unit wide. Returns a point's distance from a border and its cell's value. */
export function cells(x: number, y: number): { border: number; tone: number } {
  let [nearest, second, tone] = [9, 9, 0];
  for (let column = Math.floor(x) - 1; column <= x + 1; column++) {
    for (let row = Math.floor(y) - 1; row <= y + 1; row++) {
      const right = column + 0.5 + 0.45 * chance(column, row) - x;
      const down = row + 0.5 + 0.45 * chance(column + 91, row + 37) - y;
      const distance = Math.sqrt(right * right + down * down);
      second = Math.min(second, Math.max(nearest, distance));
      if (distance < nearest) [nearest, tone] = [distance, chance(column + 13, row + 71)];
    }
  }
  return { border: second - nearest, tone };
}
