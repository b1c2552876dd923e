import { PAWN } from '../../src/chess/piece.ts';
import { typeOf } from '../../src/chess/rules/squares.ts';

/**
 * Numbers the positions of an ending. A number holds the squares of the men, six bits each, with the first king in
 * front. Reflecting the board doesn't change what a position is worth. So this king needs only a quarter of the
 * squares, or half of them if there is a pawn.
 */
export class PositionIndex {
  readonly size: number;
  /** By how many bits the square of each man is shifted in a number. */
  readonly shifts: readonly number[];
  /** The squares that the first king needs. */
  private readonly _homes: readonly number[];
  /** For each square of the first king: its part of the number, and the bits that reflect the other men's part. */
  private readonly _homeBits = new Int32Array(64);
  private readonly _reflection = new Int32Array(64);

  constructor(men: readonly number[]) {
    this.shifts = men.map((_, i) => (men.length - 1 - i) * 6);
    const [top = 0, ...others] = this.shifts;
    const hasPawn = men.some((code) => typeOf(code) === PAWN);
    const turnOf = (square: number) => (square >> 3 > 3 ? 56 : 0) | (!hasPawn && (square & 7) > 3 ? 7 : 0);
    const squares = Array.from({ length: 64 }, (_, square) => square);
    this._homes = squares.filter((square) => turnOf(square) === 0);
    this.size = this._homes.length << top;
    for (const square of squares) {
      const turn = turnOf(square);
      this._homeBits[square] = this._homes.indexOf(square ^ turn) << top;
      this._reflection[square] = others.reduce((bits, shift) => bits | (turn << shift), 0);
    }
  }

  /** The number of a position with the first king on a square. `others` holds the other men's part. */
  join(king: number, others: number): number {
    return (this._homeBits[king] as number) | (others ^ (this._reflection[king] as number));
  }

  numberOf(squares: readonly number[]): number {
    let others = 0;
    for (let i = 1; i < this.shifts.length; i++) others = (others << 6) | (squares[i] as number);
    return this.join(squares[0] as number, others);
  }

  /** Writes the squares of a position into `at`. */
  read(index: number, at: Uint8Array): void {
    at[0] = this._homes[index >> (this.shifts[0] as number)] as number;
    for (let i = 1; i < this.shifts.length; i++) at[i] = (index >> (this.shifts[i] as number)) & 63;
  }
}
