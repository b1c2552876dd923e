import type { Colour, Piece, PieceType } from '../piece.ts';

/** The part of a position that the rules read and change. Squares and men are numbers; see squares.ts. */
export interface Position {
  /** A man's code for each square. */
  readonly squares: Int8Array;
  toMove: Colour;
  plyNumber: number;
  halfMoveNumber: number;
  castling: number;
  enpassant: number;
  readonly whiteKing: number;
  readonly blackKing: number;
  checked: number;
  clone(): Position;
  copyFrom(other: Position): this;
  /** Finds the kings again. Call it after writing to `squares`. */
  findKings(): void;
  getPieces(pieceType?: PieceType | -1, colour?: Colour): Piece[];
}
