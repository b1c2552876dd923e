/*
 * Looks for reasons to refuse a position that was set up by hand. Each check returns a translated
 * text or undefined, and `findFault` chains them with `??`, so the first text found ends the
 * search and later checks don't run. The checks only read the position.
 */
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { BLACK, KING, opponentOf, PAWN, Piece, ROOK, WHITE } from '../piece.ts';
import { isKingSafe } from './attacks.ts';
import { castlingBit, cornerOf, kingHome } from './castling.ts';
import type { Position } from './position.ts';
import { END, typeOf } from './squares.ts';

/** The first reason why a position set up by a user can't be played, translated; undefined if there is none. */
export function findFault(state: Position): string | undefined {
  // The order decides which fault is told when there are several. The kings come first, so the
  // check test inside `kingFault` runs only with one king on each side.
  return (
    kingFault(state) ??
    enPassantFault(state) ??
    castlingFault(state, true) ??
    castlingFault(state, false) ??
    pawnFault(state)
  );
}

function kingFault(state: Position): string | undefined {
  const white = state.getPieces(KING, WHITE).length;
  const black = state.getPieces(KING, BLACK).length;
  if (white === 0) return translate(black === 0 ? 'No kings on board' : 'No white king on board');
  if (black === 0) return translate('No black king on board');
  if (white > 1) return translate('Too many white kings on board');
  if (black > 1) return translate('Too many black kings on board');
  // The side that has just moved can't have left its king attacked. With White to move it is
  // Black's king that must be safe; the king of the side to move may be in check.
  if (isKingSafe(state, opponentOf(state.toMove))) return undefined;
  return translate(
    state.toMove === WHITE ? 'White to move, but black already in check' : 'Black to move, but white already in check',
  );
}

function enPassantFault({ enpassant, toMove }: Position): string | undefined {
  // Rows count from 0, in the low three bits of a square. With White to move the target lies on
  // the sixth rank: e6 is 4 * 8 + 5 = 37, and 37 & 7 = 5. Row 2 would then belong to Black's turn.
  const [right, opposite] = toMove === WHITE ? [5, 2] : [2, 5];
  const row = enpassant & 7;
  if (enpassant === END || row === right) return undefined;
  return translate(
    row === opposite ? 'En-passant square does not match colour to move' : 'Impossible en-passant square',
  );
}

/** A pawn on the first or last rank crashes engines. */
function pawnFault(state: Position): string | undefined {
  // No colour is given, so the pawns of both sides are looked at.
  const isMisplaced = state.getPieces(PAWN).some(({ row }) => row === 0 || row === 7);
  return isMisplaced ? translate('Pawn on the first or last rank') : undefined;
}

function castlingFault({ castling, squares }: Position, kingSide: boolean): string | undefined {
  for (const colour of [WHITE, BLACK] as const) {
    const king = kingHome(colour);
    const rook = cornerOf(king, kingSide);
    // A right that isn't claimed needs no king or rook in place.
    if (!(castling & castlingBit(colour, kingSide))) continue;
    if (typeOf(squares[king] as number) === KING && typeOf(squares[rook] as number) === ROOK) continue;
    return translateSub(
      kingSide ? 'Impossible king side castling for {COLOUR}' : 'Impossible queen side castling for {COLOUR}',
      { COLOUR: Piece.colourToText(colour) },
    );
  }
  return undefined;
}
