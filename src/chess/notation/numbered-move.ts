import { translate } from '../../foundation/i18n/translate.ts';
import type { Move } from '../move.ts';
import { WHITE } from '../piece.ts';

/** The number before a move, such as "13." or "12...". */
export function moveNumber(number: number | string, isWhite: boolean): string {
  return `${number}${isWhite ? '.' : '...'}`;
}

/**
 * A move that stands alone, such as "13.Bc4" or "12...Nf6", with the user's piece letters. `offset` is how many plies are
 * missing before its position, such as those before a problem.
 */
export function numberedMove(move: Move, offset = 0): string {
  const number = Math.floor((move.getPlyNumber() + 1 + offset) / 2);
  return moveNumber(number, move.toMove() === WHITE) + move.toSAN({ i18n: true });
}

/** Translates the piece letters of a move, which are English in the service's texts. */
export function translateSan(san: string): string {
  return san.replace(/[KQRBN]/g, translate);
}
