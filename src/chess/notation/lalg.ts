import { Piece, pieceLetter } from '../piece.ts';

/** The long algebraic text of a node that is no move. */
export const END_LALG = 'a1a1';
/** How a null move is written, in every notation. */
export const NULL_MOVE_TEXT = '--';

/** The character code of the first file's letter. */
export const FILE_A = 'a'.charCodeAt(0);
/** The character code of the first rank's digit. */
export const RANK_1 = '1'.charCodeAt(0);

/** The column of a file's letter. Nothing is checked. */
export function charToColumn(letter: string): number {
  return letter.charCodeAt(0) - FILE_A;
}

/** Column and row of a square such as "e4". Nothing is checked. */
export function squareToColumnRow(square: string): { column: number; row: number } {
  return { column: charToColumn(square), row: square.charCodeAt(1) - RANK_1 };
}

/** The squares and the promotion of a move, as in long algebraic notation. */
export interface MoveSquares {
  fromColumn: number | undefined;
  fromRow: number | undefined;
  toColumn: number | undefined;
  toRow: number | undefined;
  promotionPiece: Piece | null;
  /** A null move. */
  emptyMove?: boolean | undefined;
}

/** Sets a move's squares and promotion from "e2e4", "e2xe4" or "e7e8q". Nothing is checked. */
export function readLalg(move: MoveSquares, lalg: string): void {
  const to = lalg.charAt(2) === 'x' ? 3 : 2;
  move.fromColumn = lalg.charCodeAt(0) - FILE_A;
  move.fromRow = lalg.charCodeAt(1) - RANK_1;
  move.toColumn = lalg.charCodeAt(to) - FILE_A;
  move.toRow = lalg.charCodeAt(to + 1) - RANK_1;
  move.promotionPiece = Piece.createFromChar(lalg.charAt(to + 2), undefined, move.toColumn, move.toRow) ?? null;
}

/** A move as "e2e4" or "e7e8q". */
export function writeLalg({
  fromColumn,
  fromRow = 0,
  toColumn = 0,
  toRow = 0,
  promotionPiece,
  emptyMove,
}: MoveSquares): string {
  if (fromColumn === undefined) return emptyMove ? NULL_MOVE_TEXT : END_LALG;
  const squares = String.fromCharCode(FILE_A + fromColumn, RANK_1 + fromRow, FILE_A + toColumn, RANK_1 + toRow);
  return promotionPiece ? squares + pieceLetter(promotionPiece.pieceType).toLowerCase() : squares;
}
