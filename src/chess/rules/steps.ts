/** A step across the board, in columns and rows. The order of each list is the order in which moves are offered. */
export type Step = readonly [columns: number, rows: number];

/** A queen's directions. The rules know a direction by its place in this list. */
export const DIRECTIONS: readonly Step[] = [
  [1, 0],
  [1, 1],
  [1, -1],
  [-1, 0],
  [-1, 1],
  [-1, -1],
  [0, -1],
  [0, 1],
];
export const ROOK_DIRECTIONS = [0, 3, 6, 7] as const;
export const BISHOP_DIRECTIONS = [1, 2, 4, 5] as const;

export const KNIGHT_STEPS: readonly Step[] = [
  [2, 1],
  [2, -1],
  [-2, 1],
  [-2, -1],
  [1, 2],
  [1, -2],
  [-1, 2],
  [-1, -2],
];

/** Without castling. */
export const KING_STEPS: readonly Step[] = [
  [1, 0],
  [1, 1],
  [1, -1],
  [-1, 0],
  [-1, 1],
  [-1, -1],
  [0, 1],
  [0, -1],
];

/** Every step of a sliding man, the shortest first: in the given directions, or in all. */
export function slidingSteps(directions?: readonly number[]): Step[] {
  const units = DIRECTIONS.filter((_, direction) => directions?.includes(direction) ?? true);
  return [1, 2, 3, 4, 5, 6, 7, 8].flatMap((far) => units.map(([columns, rows]): Step => [columns * far, rows * far]));
}
