import { type Colour, KING, opponentOf, ROOK, WHITE } from '../piece.ts';
import { isAttacked } from './attacks.ts';
import type { Position } from './position.ts';
import { colourOf, EMPTY, man, typeOf } from './squares.ts';

/** Where a king must stand to castle. */
export function kingHome(colour: Colour): number {
  return colour === WHITE ? 32 : 39;
}

/** What castling king side adds to the number of the king's square. Queen side subtracts it. */
export const CASTLING_STEP = 16;

/** The bit of a castling right in a position's `castling`. */
export function castlingBit(colour: Colour, kingSide: boolean): number {
  return (kingSide ? 1 : 2) << (colour * 2);
}

/** The square of the rook with which a king castles. */
export function cornerOf(king: number, kingSide: boolean): number {
  return (kingSide ? 56 : 0) | (king & 7);
}

/** Whether a man's move between two squares is castling. */
export function isCastling(mover: number, from: number, to: number): boolean {
  return typeOf(mover) === KING && Math.abs(to - from) === CASTLING_STEP && from === kingHome(colourOf(mover));
}

/** Whether a king that isn't in check may castle. */
export function canCastle(state: Position, colour: Colour, kingSide: boolean): boolean {
  const target = kingHome(colour) + (kingSide ? CASTLING_STEP : -CASTLING_STEP);
  return isCastlingOpen(state, colour, kingSide) && !isAttacked(state.squares, target, opponentOf(colour));
}

/**
 * Like `canCastle`, but without testing whether the king is safe on its new square. A right from a FEN holds even if
 * the rook is missing, but not if another man stands in its place.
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
