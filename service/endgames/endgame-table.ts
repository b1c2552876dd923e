import { KING, PAWN, PROMOTION_PIECES } from '../../src/chess/piece.ts';
import { BLACK_MAN, typeOf } from '../../src/chess/rules/squares.ts';
import { attacks, NOWHERE, reach } from './men.ts';
import { PositionIndex } from './position-index.ts';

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
/** The number of positions that are worked on in one go. */
const BLOCK = 64 * 64;

/** Buffer for the squares that one man reaches. */
const targets = new Uint8Array(32);
/** Buffers for the positions before and after the current one. */
const earlierOnes = new Int32Array(64);
const laterOnes = new Int32Array(64);
/** Buffer for the values that `_findConversions` finds. */
const conversions = new Uint8Array(64);

/**
 * Every position of one ending of three or four men, with its value. The values are worked out backwards: from the mates,
 * and from what captures and promotions lead to.
 */
export class EndgameTable {
  private readonly _men: readonly number[];
  private readonly _lookUp: LookUp;
  private readonly _index: PositionIndex;
  /** By side to move. */
  private readonly _values: readonly [Uint8Array, Uint8Array];

  // Only while the table is made
  /** By side, how many moves of each position don't lose as far as is known. 0 if they haven't been counted. */
  private _escapes: readonly Uint8Array[] = [];
  /** For each value the blocks that hold positions with it. */
  private _waiting = new Uint8Array(0);
  private _highest: Value = 0;
  /** The squares of the current position. A fourth man that doesn't exist is at `NOWHERE`. */
  private readonly _at = new Uint8Array(4).fill(NOWHERE);
  /** The men after each kind of capture and promotion. */
  private readonly _followers: number[][][] = [];

  constructor(men: readonly number[], lookUp: LookUp) {
    this._men = [...KINGS, ...men];
    this._lookUp = lookUp;
    this._index = new PositionIndex(this._men);
    this._values = [new Uint8Array(this._index.size), new Uint8Array(this._index.size)];
  }

  /** `squares` begins with those of the kings, White's first. The other men follow in the table's order. */
  valueOf(squares: readonly number[], toMove: Side): Value {
    return this._values[toMove][this._index.numberOf(squares)] as Value;
  }

  /** Works the values out in steps of a few milliseconds. With four men, this takes seconds altogether. */
  *make(): Generator<void> {
    const { size } = this._index;
    this._escapes = this._values.map(() => new Uint8Array(size));
    this._waiting = new Uint8Array((256 * size) / BLOCK);
    for (let start = 0; start < size; start += BLOCK) {
      this._findPossible(start);
      yield;
    }
    for (let start = 0; start < size; start += BLOCK) {
      this._begin(0, start);
      this._begin(1, start);
      yield;
    }
    for (let value = 1; value <= this._highest; value++) {
      for (let start = 0; start < size; start += BLOCK) {
        if (!this._waiting[(value * size + start) / BLOCK]) continue;
        this._goBack(0, value, start);
        this._goBack(1, value, start);
        yield;
      }
    }
    this._escapes = [];
    this._waiting = new Uint8Array(0);
  }

  // The start

  /** Marks all possible positions of a block as drawn, for now. */
  private _findPossible(start: number): void {
    const [white, black] = this._values;
    for (let index = start; index < start + BLOCK; index++) {
      this._index.read(index, this._at);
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

  /** Counts the legal moves, without the captures and promotions that lose. */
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
    this._waiting[Math.floor((value * this._index.size + index) / BLOCK)] = 1;
    this._highest = Math.max(this._highest, value);
  }

  /**
   * Settles a position in which every move loses. The best move delays the mate most: a capture or a promotion, or
   * another move, which leads to the value `quiet`.
   */
  private _settleLost(side: Side, index: number, quiet: Value): void {
    let highest = quiet;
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
          // This losing move is no escape any more. The escapes are counted when the first such move is found.
          const left = (escapes[from] || this._countEscapes(before, from)) - 1;
          escapes[from] = left;
          if (left === 0) this._settleLost(before, from, value);
        }
      }
    }
  }

  // Moves

  /**
   * Writes to `out` the positions that a side's moves lead to, or with `isBack` come from. Leaves out captures and
   * promotions. Returns their number.
   */
  private _findNeighbours(out: Int32Array, side: Side, index: number, isBack: boolean): number {
    const at = this._at;
    this._index.read(index, at);
    let count = 0;
    for (let i = 0; i < this._men.length; i++) {
      const code = this._men[i] as number;
      if (code >> 3 !== side) continue;
      const shift = this._index.shifts[i] as number;
      const others = i === 0 ? index & ((1 << shift) - 1) : index & ~(63 << shift);
      for (let k = reach(targets, code, at, i, isBack) - 1; k >= 0; k--) {
        const to = targets[k] as number;
        out[count++] = i === 0 ? this._index.join(to, others) : others | (to << shift);
      }
    }
    return count;
  }

  /** Writes to `conversions` the values after all captures and promotions of a side. Returns their number. */
  private _findConversions(side: Side, index: number): number {
    const at = this._at;
    this._index.read(index, at);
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

  /** Looks up the values after a man's move. `taken` is a captured man or 0. Returns the new count of `conversions`. */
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
    const types = isOnLastRow && typeOf(code) === PAWN ? PROMOTION_PIECES : [typeOf(code)];
    return types.map((type) => {
      const men = this._men.map((each, i) => (i === mover ? type + 1 + (code & BLACK_MAN) : each));
      return men.filter((_, i) => i > 1 && i !== taken);
    });
  }
}

const isLastRow = (square: number) => ((square + 1) & 7) < 2;
