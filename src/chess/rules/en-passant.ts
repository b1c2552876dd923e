import { type Colour, opponentOf, PAWN, WHITE } from '../piece.ts';
import type { Position } from './position.ts';
import { man } from './squares.ts';

/** The square of the pawn that is captured en passant: on the target's column and the mover's row. */
export function squareBeside(from: number, to: number): number {
  return (to & 56) | (from & 7);
}

/** Whether a pawn's diagonal step takes en passant. A FEN may name a square that no pawn has passed. */
export function isEnPassant(state: Position, from: number, to: number, colour: Colour): boolean {
  if (to !== state.enpassant || (from & 7) !== (colour === WHITE ? 4 : 3)) return false;
  return state.squares[squareBeside(from, to)] === man(PAWN, opponentOf(colour));
}
