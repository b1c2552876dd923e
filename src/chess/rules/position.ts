import type { Colour, Piece, PieceType } from '../piece.ts';

/** What the rules read of a position, and change when they play on it. Squares and men are those of squares.ts. */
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
  /** Looks the kings up again after `squares` was written directly. */
  findKings(): void;
  getPieces(pieceType?: PieceType | -1, colour?: Colour): Piece[];
}
