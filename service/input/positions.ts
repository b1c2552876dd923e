import { BoardState } from '../../src/chess/board-state.ts';
import { Move } from '../../src/chess/move.ts';
import { parseMove } from '../../src/chess/pgn/parse-move.ts';
import { BLACK, type Colour, KING, ROOK, WHITE } from '../../src/chess/piece.ts';

/** No position has more. */
export const MAX_LEGAL_MOVES = 218;

const COLOURS = [WHITE, BLACK] as const;
const LALG = /^([a-h][1-8]){2}[qrbn]?$/;

/**
 * Reads a position from outside, and removes castling rights that don't fit it. Undefined if no game can reach the
 * position: engines crash on those.
 */
export function readPosition(fen: unknown): BoardState | undefined {
  const position = typeof fen === 'string' ? BoardState.parseFen(fen).state : undefined;
  if (!position) return undefined;
  position.castling &= heldRights(position);
  const men = position.getPieces();
  const isPossible = (colour: Colour) => men.filter((man) => man.colour === colour).length <= 16;
  return !position.isIllegal() && COLOURS.every(isPossible) ? position : undefined;
}

/** Reads a move from outside, in long algebraic form. Undefined if it isn't legal. */
export function readMove(position: BoardState, lalg: unknown): Move | undefined {
  const { move } = typeof lalg === 'string' && LALG.test(lalg) ? parseMove(lalg, position) : {};
  if (move?.toLALG() !== lalg) return undefined; // a promotion without its letter, or the other way round
  if (move?.promotionPiece) move.promotionPiece.colour = position.toMove;
  return move;
}

/** Plays a legal move, in long algebraic form. Changes the position. */
export function play(position: BoardState, lalg: string): void {
  position.playMove(Move.createFromLalg(lalg), { copyState: false });
}

/** The castling rights whose king and rook are on their first squares. */
function heldRights(position: BoardState): number {
  const stands = (column: number, colour: Colour, type: number) => {
    const piece = position.get(column, colour === WHITE ? 0 : 7);
    return piece?.pieceType === type && piece.colour === colour;
  };
  const rights = COLOURS.flatMap((colour) =>
    [7, 0].map((rook) => stands(4, colour, KING) && stands(rook, colour, ROOK)),
  );
  return rights.reduce((bits, held, bit) => bits | (held ? 1 << bit : 0), 0);
}
