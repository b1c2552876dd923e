import type { BoardState } from '../board-state.ts';
import { Move } from '../move.ts';
import type { MoveList } from '../move-list.ts';
import { type Colour, opponentOf } from '../piece.ts';
import { withTurn } from '../rules/find-mover.ts';
import { givesCheck, play, takeBack } from '../rules/playing.ts';
import type { Position } from '../rules/position.ts';
import { type MoveCode, NULL_MOVE } from '../rules/squares.ts';

/** An open variation: the node that it replaces, and what to go on with when it closes. */
interface Branch {
  parent: Move;
  last: Move | undefined;
  side: Colour;
}

/** A file may contain the same line twice. */
const KEEP_DUPLICATES = { ignoreIfDuplicate: false };

/**
 * Builds the tree of one game from the tokens of its text. One position serves the whole game: for a variation, moves
 * are taken back and played again. That is as fast as a copy, and takes no memory for nested variations.
 */
export class TreeBuilder {
  readonly list: MoveList;
  /** The side that makes the text's next move. The move's dots may contradict the position: "1. e4 2. d4" is a plan. */
  side: Colour;
  /** The last move of the line that is being read. */
  last: Move | undefined = undefined;
  /** Comments that aren't placed yet: that depends on what follows them. */
  comments: string[] | undefined = undefined;
  /** Whether no move has been read since the last ")". */
  isAfterVariation = false;

  private readonly _state: BoardState;
  private readonly _branches: Branch[] = [];
  /** Comments before the game's first move that a variation of it has followed. */
  private _opening: string[] | undefined = undefined;
  private _prefixNags: number[] | undefined = undefined;
  /** Whether the moves so far left no king in check. Then only the last move can have given check. */
  private _isOrderly: boolean;

  constructor(list: MoveList, areMovesLegal: boolean) {
    this.list = list;
    this._state = (list.getListStart().position as BoardState).clone();
    this.side = this._state.toMove;
    this._isOrderly = areMovesLegal && this._state.isKingSafe(opponentOf(this.side));
  }

  /** The number of open variations. */
  get depth(): number {
    return this._branches.length;
  }

  /** The position against which to read the next move. */
  get position(): Position {
    return this.side === this._state.toMove ? this._state : withTurn(this._state, this.side);
  }

  /** Keeps a NAG for the next move. */
  addPrefixNag(nag: number): void {
    this._prefixNags ??= [];
    this._prefixNags.push(nag);
  }

  addMove(code: MoveCode, nags: number[] | undefined): void {
    const { last, list } = this;
    const move = Move.fromCode(code);
    if (nags) move.nags = nags;
    if (this._prefixNags) move.nags = [...(nags ?? []), ...this._prefixNags];
    if (last && !this.isAfterVariation) this._commentLast();
    const branch = last ? undefined : this._branches.at(-1);
    if (branch) {
      list.setCurrentMove(branch.parent);
      list.insertAsVariation(move, KEEP_DUPLICATES);
    } else {
      list.insertNewMove(move);
      if (this._opening && this.depth === 0) {
        this.comments = [...this._opening, ...(this.comments ?? [])];
        this._opening = undefined;
      }
    }
    if (this.comments) move.addReadComments(this.comments, true, this._state.toMove);
    this._play(move, code);
    this.last = move;
    this.comments = this._prefixNags = undefined;
    this.isAfterVariation = false;
  }

  private _play(move: Move, code: MoveCode): void {
    const state = this._state;
    if (code === NULL_MOVE || this.side !== state.toMove) this._isOrderly = false;
    if (move.promotionPiece) move.promotionPiece.colour = this.side;
    move.undo = play(state, code);
    this.side = opponentOf(this.side);
    // With check known, most of the next move's test can be skipped. The last move tells it by two lines at most.
    if (this._isOrderly) state.checked = givesCheck(state, code, move.undo) ? 1 : 0;
  }

  /** Puts the waiting comments behind the last move. */
  private _commentLast(): void {
    if (!this.comments) return;
    this.last?.addReadComments(this.comments, false, opponentOf(this._state.toMove));
    this.comments = undefined;
  }

  /** Begins a variation: of the last move or, in a line without moves, of its first move, which is still to come. */
  openVariation(): void {
    const { last, side } = this;
    if (last) {
      this._commentLast();
      takeBack(this._state, last.code, last.undo);
      this.side = opponentOf(side);
    } else if (this.comments && this.depth === 0) {
      this._opening ??= [];
      for (const text of this.comments) this._opening.push(text);
      this.comments = undefined;
    }
    this._branches.push({ parent: last ?? this._branches.at(-1)?.parent ?? this.list.getListStart(), last, side });
    this.last = undefined;
  }

  /** Returns to the line that the innermost open variation branches off. */
  closeVariation(): void {
    const { last, side } = this._branches.pop() as Branch;
    if (this.last) this._commentLast(); // the comments of a variation without moves wait for what follows it
    for (let move = this.last; move; move = move.isVariationHead ? undefined : move.prev) {
      takeBack(this._state, move.code, move.undo);
    }
    if (last) play(this._state, last.code);
    this.list.setCurrentMove(last?.next ?? this.list.getMainEnd());
    this.last = last;
    this.side = side;
    this.isAfterVariation = true;
  }

  /** Places the comments that no move has followed. */
  finish(): void {
    const start = this.list.getListStart();
    if (this._opening) start.addReadComments(this._opening, true);
    if (!this.comments) return;
    if (this.isAfterVariation) this.list.getCurrentMove().addReadComments(this.comments, true);
    else if (this.last) this._commentLast();
    else start.addReadComments(this.comments, true);
  }
}
