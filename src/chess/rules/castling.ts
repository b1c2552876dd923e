import { type Colour, KING, opponentOf, ROOK, WHITE } from '../piece.ts';
import { isAttacked } from './attacks.ts';
import type { Position } from './position.ts';
import { colourOf, EMPTY, man, typeOf } from './squares.ts';

/** Where a king must stand to castle. */
export function kingHome(colour: Colour): number {
  return colour === WHITE ? 32 : 39;
}

/** How the number of a king's square changes when he castles king side; on the queen side it falls as much. */
export const CASTLING_STEP = 16;

/** The bit of a castling right in a position's `castling`. */
export function castlingBit(colour: Colour, kingSide: boolean): number {
  return (kingSide ? 1 : 2) << (colour * 2);
}

/** The square of the rook with which a king castles. */
export function cornerOf(king: number, kingSide: boolean): number {
  return (kingSide ? 56 : 0) | (king & 7);
}

/** Whether a man who goes from one square to another is a king who castles. */
export function isCastling(mover: number, from: number, to: number): boolean {
  return typeOf(mover) === KING && Math.abs(to - from) === CASTLING_STEP && from === kingHome(colourOf(mover));
}

/** Whether a king that isn't in check may castle. */
export function canCastle(state: Position, colour: Colour, kingSide: boolean): boolean {
  const target = kingHome(colour) + (kingSide ? CASTLING_STEP : -CASTLING_STEP);
  return isCastlingOpen(state, colour, kingSide) && !isAttacked(state.squares, target, opponentOf(colour));
}

/**
 * The same, whether or not he is safe where he arrives. A right that a FEN gives holds even when the rook is missing,
 * but not with another man in his place.
 */
export function isCastlingOpen(state: Position, colour: Colour, kingSide: boolean): boolean {
  const squares = state.squares;
  const king = kingHome(colour);
  if (!(state.castling & castlingBit(colour, kingSide)) || squares[king] !== man(KING, colour)) return false;
  const corner = cornerOf(king, kingSide);
  const step = kingSide ? 8 : -8;
  for (let square = king + step; square !== corner; square += step) if (squares[square] !== EMPTY) return false;
  if (squares[corner] !== EMPTY && squares[corner] !== man(ROOK, colour)) return false;
  return !isAttacked(squares, king + step, opponentOf(colour));
}
