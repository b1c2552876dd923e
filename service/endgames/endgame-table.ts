import { BISHOP, KING, KNIGHT, PAWN, QUEEN, ROOK } from '../../src/chess/piece.ts';
import { BLACK_MAN, typeOf } from '../../src/chess/squares.ts';
import { attacks, NOWHERE, reach } from './men.ts';

/** 0 is White. */
export type Side = 0 | 1;

/**
 * What a position is worth to the side that is to move: 1 when it is mated, 2 when it can mate, 3 when any move lets it
 * be mated, and so on. So the odd values are lost and the even ones won.
 */
export type Value = number;
/** No game has such a position: two men share a square, or the side that has just moved is in check. */
export const IMPOSSIBLE = 0;
export const DRAWN = 255;

/**
 * Looks up a position of another ending. The men are those beside the kings; the squares begin with the white king's and
 * the black one's.
 */
export type LookUp = (men: readonly number[], squares: readonly number[], toMove: Side) => Value;

const KINGS = [KING + 1, KING + 1 + BLACK_MAN];
const PROMOTIONS = [QUEEN, ROOK, BISHOP, KNIGHT];
/** Positions are worked on in blocks of so many. */
const BLOCK = 64 * 64;

/** The squares that one man reaches. */
const targets = new Uint8Array(32);
/** The positions before and after the one at hand. */
const earlierOnes = new Int32Array(64);
const laterOnes = new Int32Array(64);
/** The values that `_findConversions` has found. */
const conversions = new Uint8Array(64);

/**
 * Every position of one ending of three or four men, with its value. The values are worked out backwards: from the mates,
 * and from what captures and promotions lead to.
 *
 * A position's index holds the squares of its men, six bits each, with the white king in front. A board can be reflected
 * without a change of value, so that this king needs only a quarter of the squares, or half of them where there is a pawn.
 */
export class EndgameTable {
  /** For each side to move. */
  private readonly _values: readonly [Uint8Array, Uint8Array];
  private readonly _men: readonly number[];
  private readonly _lookUp: LookUp;
  /** Where the square of each man stands in an index. */
  private readonly _shifts: readonly number[];
  /** The squares of the white king that positions are kept for. */
  private readonly _homes: readonly number[];
  /** For each square of the white king: his part of the index, and the bits that reflect the other men's part. */
  private readonly _homeBits = new Int32Array(64);
  private readonly _reflection = new Int32Array(64);
  private readonly _size: number;
  /** The squares of the position that is being worked on. A fourth man that isn't there stands NOWHERE. */
  private readonly _at = new Uint8Array(4).fill(NOWHERE);

  // Only while the table is made
  /** For each side, how many of a position's moves don't lose as far as is known; 0 where nobody has counted. */
  private _escapes: readonly Uint8Array[] = [];
  /** For each value the blocks that hold positions with it. */
  private _waiting = new Uint8Array(0);
  private _highest: Value = 0;
  /** The men after each kind of capture and promotion. */
  private readonly _followers: number[][][] = [];

  constructor(men: readonly number[], lookUp: LookUp) {
    this._men = [...KINGS, ...men];
    this._lookUp = lookUp;
    this._shifts = this._men.map((_, i) => (this._men.length - 1 - i) * 6);
    const [top = 0, ...others] = this._shifts;
    const hasPawn = men.some((code) => typeOf(code) === PAWN);
    const turnOf = (square: number) => (square >> 3 > 3 ? 56 : 0) | (!hasPawn && (square & 7) > 3 ? 7 : 0);
    const squares = Array.from({ length: 64 }, (_, square) => square);
    this._homes = squares.filter((square) => turnOf(square) === 0);
    for (const square of squares) {
      const turn = turnOf(square);
      this._homeBits[square] = this._homes.indexOf(square ^ turn) << top;
      this._reflection[square] = others.reduce((bits, shift) => bits | (turn << shift), 0);
    }
    this._size = this._homes.length << top;
    this._values = [new Uint8Array(this._size), new Uint8Array(this._size)];
  }

  /** The squares are those of the kings, White's first, and of the men in the table's order. */
  valueOf(squares: readonly number[], toMove: Side): Value {
    let others = 0;
    for (let i = 1; i < this._men.length; i++) others = (others << 6) | (squares[i] as number);
    return this._values[toMove][this._indexOf(squares[0] as number, others)] as Value;
  }

  /** Works the values out in steps of a few milliseconds. With four men all of them take seconds. */
  *make(): Generator<void> {
    const blocks = this._size / BLOCK;
    this._escapes = this._values.map(() => new Uint8Array(this._size));
    this._waiting = new Uint8Array(256 * blocks);
    for (let block = 0; block < blocks; block++, yield) this._findPossible(block * BLOCK);
    for (let block = 0; block < blocks; block++, yield) {
      this._begin(0, block * BLOCK);
      this._begin(1, block * BLOCK);
    }
    for (let value = 1; value <= this._highest; value++) {
      for (let block = 0; block < blocks; block++) {
        if (!this._waiting[value * blocks + block]) continue;
        this._goBack(0, value, block * BLOCK);
        this._goBack(1, value, block * BLOCK);
        yield;
      }
    }
    this._escapes = [];
    this._waiting = new Uint8Array(0);
  }

  private _indexOf(king: number, others: number): number {
    return (this._homeBits[king] as number) | (others ^ (this._reflection[king] as number));
  }

  private _place(index: number): void {
    const at = this._at;
    at[0] = this._homes[index >> (this._shifts[0] as number)] as number;
    for (let i = 1; i < this._men.length; i++) at[i] = (index >> (this._shifts[i] as number)) & 63;
  }

  // The start

  /** Makes every position drawn that a game can have. */
  private _findPossible(start: number): void {
    const [white, black] = this._values;
    for (let index = start; index < start + BLOCK; index++) {
      this._place(index);
      if (!this._canStand()) continue;
      if (!this._isChecked(1)) white[index] = DRAWN;
      if (!this._isChecked(0)) black[index] = DRAWN;
    }
  }

  private _canStand(): boolean {
    const at = this._at;
    for (let i = 0; i < this._men.length; i++) {
      const square = at[i] as number;
      if (typeOf(this._men[i] as number) === PAWN && isLastRow(square)) return false;
      for (let k = 0; k < i; k++) if (at[k] === square) return false;
    }
    return true;
  }

  private _isChecked(side: Side): boolean {
    const at = this._at;
    const king = at[side] as number;
    for (let i = 0; i < this._men.length; i++) {
      const code = this._men[i] as number;
      if (code >> 3 === side) continue;
      if (attacks(code, at[i] as number, king, at[side ^ 1] as number, at[5 - i] ?? NOWHERE)) return true;
    }
    return false;
  }

  /** Settles the positions that are over, and those that a capture or a promotion decides. */
  private _begin(side: Side, start: number): void {
    const own = this._values[side];
    const theirs = this._values[side ^ 1] as Uint8Array;
    for (let index = start; index < start + BLOCK; index++) {
      if (own[index] === IMPOSSIBLE) continue;
      let mayBeLost = theirs[index] === IMPOSSIBLE; // in check
      for (let i = this._findConversions(side, index) - 1; i >= 0; i--) {
        const value = conversions[i] as Value;
        if (value % 2 === 0) mayBeLost ||= value !== IMPOSSIBLE;
        else if (value !== DRAWN) this._settle(side, index, value + 1);
      }
      if (mayBeLost && this._countEscapes(side, index) === 0) this._settleLost(side, index, 0);
    }
  }

  /** Counts the moves that don't lose, as long as nothing is known of those that leave the men as they are. */
  private _countEscapes(side: Side, index: number): number {
    const theirs = this._values[side ^ 1] as Uint8Array;
    let count = 0;
    for (let i = this._findNeighbours(laterOnes, side, index, false) - 1; i >= 0; i--) {
      if (theirs[laterOnes[i] as number] !== IMPOSSIBLE) count++;
    }
    for (let i = this._findConversions(side, index) - 1; i >= 0; i--) count += (conversions[i] as Value) % 2;
    return count;
  }

  /** Notes a value, unless a better one is known. */
  private _settle(side: Side, index: number, value: Value): void {
    const values = this._values[side];
    if (value >= (values[index] as Value)) return;
    values[index] = value;
    this._waiting[(value * this._size) / BLOCK + Math.floor(index / BLOCK)] = 1;
    this._highest = Math.max(this._highest, value);
  }

  /** Settles a position without an escape. `longest` is the highest value that its moves without a conversion lead to. */
  private _settleLost(side: Side, index: number, longest: Value): void {
    let highest = longest;
    for (let i = this._findConversions(side, index) - 1; i >= 0; i--) {
      highest = Math.max(highest, conversions[i] as Value);
    }
    this._settle(side, index, highest + 1);
  }

  // The way back

  /** Goes from a block's positions with a value to those that come before them. */
  private _goBack(side: Side, value: Value, start: number): void {
    const values = this._values[side];
    const before = side === 0 ? 1 : 0;
    const earlier = this._values[before];
    const escapes = this._escapes[before] as Uint8Array;
    for (let index = start; index < start + BLOCK; index++) {
      if (values[index] !== value) continue;
      for (let i = this._findNeighbours(earlierOnes, before, index, true) - 1; i >= 0; i--) {
        const from = earlierOnes[i] as number;
        if (value % 2 === 1) {
          if ((earlier[from] as Value) > value + 1) this._settle(before, from, value + 1);
        } else if (earlier[from] === DRAWN) {
          // A move that loses was an escape until now. They are counted when the first one is found.
          const left = (escapes[from] || this._countEscapes(before, from)) - 1;
          escapes[from] = left;
          if (left === 0) this._settleLost(before, from, value);
        }
      }
    }
  }

  // Moves

  /** Finds the positions that a side's moves lead to, or with `isBack` come from, while the men stay the same. */
  private _findNeighbours(out: Int32Array, side: Side, index: number, isBack: boolean): number {
    const at = this._at;
    this._place(index);
    let count = 0;
    for (let i = 0; i < this._men.length; i++) {
      const code = this._men[i] as number;
      if (code >> 3 !== side) continue;
      const shift = this._shifts[i] as number;
      const others = i === 0 ? index & ((1 << shift) - 1) : index & ~(63 << shift);
      for (let k = reach(targets, code, at, i, isBack) - 1; k >= 0; k--) {
        const to = targets[k] as number;
        out[count++] = i === 0 ? this._indexOf(to, others) : others | (to << shift);
      }
    }
    return count;
  }

  /** Finds the values of all that a side's captures and promotions lead to. */
  private _findConversions(side: Side, index: number): number {
    const at = this._at;
    this._place(index);
    let count = 0;
    for (let i = 0; i < this._men.length; i++) {
      const code = this._men[i] as number;
      if (code >> 3 !== side) continue;
      const from = at[i] as number;
      for (let taken = 2; taken < this._men.length; taken++) {
        const to = at[taken] as number;
        const isTheirs = (this._men[taken] as number) >> 3 !== side;
        if (isTheirs && attacks(code, from, to, at[0] as number, at[1] as number)) {
          count = this._follow(i, to, taken, count);
        }
      }
      if (typeOf(code) !== PAWN) continue;
      const ahead = from + (side === 0 ? 1 : -1);
      if (isLastRow(ahead) && !at.includes(ahead)) count = this._follow(i, ahead, 0, count);
    }
    return count;
  }

  /** Looks up what follows when a man goes to a square, where he may take another: 0 stands for none. */
  private _follow(mover: number, to: number, taken: number, start: number): number {
    const isWhite = (this._men[mover] as number) < BLACK_MAN;
    const squares: number[] = [];
    for (let i = 0; i < this._men.length; i++) {
      if (i === 0 || i !== taken) squares.push(i === mover ? to : (this._at[i] as number));
    }
    const key = (mover * 4 + taken) * 2 + Number(isLastRow(to));
    this._followers[key] ??= this._menAfter(mover, taken, isLastRow(to));
    let count = start;
    for (const men of this._followers[key]) conversions[count++] = this._lookUp(men, squares, isWhite ? 1 : 0);
    return count;
  }

  private _menAfter(mover: number, taken: number, isOnLastRow: boolean): number[][] {
    const code = this._men[mover] as number;
    const types = isOnLastRow && typeOf(code) === PAWN ? PROMOTIONS : [typeOf(code)];
    return types.map((type) => {
      const men = this._men.map((each, i) => (i === mover ? type + 1 + (code & BLACK_MAN) : each));
      return men.filter((_, i) => i > 1 && i !== taken);
    });
  }
}

const isLastRow = (square: number) => ((square + 1) & 7) < 2;
