import { squareAt, squareName } from '../../chess/rules/squares.ts';
import type { Square } from '../contracts.ts';

/** A square's share of the board's width, in percent. */
const SQUARE_SHARE = 12.5;

export function isSameSquare(one: Square, other: Square): boolean {
  return one.column === other.column && one.row === other.row;
}

/** How many squares are to the left of a square and above it, as the player sees the board. */
export function placeOf({ column, row }: Square, flipped: boolean): { left: number; top: number } {
  return flipped ? { left: 7 - column, top: row } : { left: column, top: 7 - row };
}

/** Puts a child of the squares' container on a square. */
export function putOnSquare(node: HTMLElement, square: Square, flipped: boolean): void {
  const { left, top } = placeOf(square, flipped);
  node.style.left = `${left * SQUARE_SHARE}%`;
  node.style.top = `${top * SQUARE_SHARE}%`;
}

/** The name of the square with an index, counted from the top left corner as seen. */
export function squareNameAt(place: number, flipped: boolean): string {
  const seen = flipped ? 63 - place : place;
  return squareName(squareAt(seen & 7, 7 - (seen >> 3)));
}
