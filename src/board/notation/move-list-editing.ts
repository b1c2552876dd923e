import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { isPlayable } from '../../chess/move-list-edit.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { NULL_MOVE_TEXT } from '../../chess/notation/lalg.ts';
import type { InsertOptions } from '../contracts.ts';
import { askForEval } from './eval-dialog.ts';
import { MoveListNavigation } from './move-list-navigation.ts';

/**
 * Changes the game of a move list. Each method redraws only the nodes that change.
 * A method does nothing for a move that isn't, or is no longer, part of the game.
 */
export abstract class MoveListEditing extends MoveListNavigation {
  /** The commands that the user can't use now. Screens may still call their methods. */
  suppress: Record<string, boolean> | undefined;

  areMovesAllowed(): boolean {
    return this.getAttr('making-moves-not-allowed') !== 'true';
  }

  /**
   * Whether the user may change the lines. Screens that rely on them forbid it, for instance those of problems and of
   * running games.
   */
  mayEditLines(): boolean {
    return !this.suppress?.deleteLineToEnd;
  }

  /** Whether the user may delete a move. Null moves can always be deleted, or they would block the user's next move. */
  mayDelete(move: Move): boolean {
    return Boolean(move.emptyMove) || this.mayEditLines();
  }

  /** Adds a move that the board plays to the game, and returns its node. */
  playMove(move: Move, options: InsertOptions & { dontFireChangeEvent?: boolean } = {}): Move {
    this._prepareChange();
    const place = this._placeOf(this.moveList.getCurrentMove());
    this.moveList.setCurrentMove(place);
    const node = this.moveList.playMove(move, options);
    const isNew = node === move && node !== place; // else the game already had an equal move
    if (isNew) this._nodes.add(node);
    if (options.fromInteraction) this._reveal(node);
    this.showCurrentMove();
    if (isNew) this._changed(options.dontFireChangeEvent);
    return node;
  }

  /** Plays a null move: the other side is to move in the same position. */
  makeNullMove(): void {
    const pass = Move.createFromLalg(NULL_MOVE_TEXT);
    if (this.board) this.board.playMove(pass);
    else this.playMove(pass, { addDuplicateAsVariation: true, fromInteraction: true });
  }

  /**
   * Deletes a move, by default the one played last, and the rest of its line. The board returns to the position before
   * it.
   */
  deleteLineToEnd(move = this.moveList.getCurrentMove().prev): void {
    const { moveList } = this;
    const first = this._placeOf(move ?? moveList.getListStart());
    if (first.atEnd || !this._holds(first)) return;
    this._prepareChange();
    this._nodes.removeLine(first);
    moveList.deleteLineToEnd(first);
    this._nodes.renewEnd(moveList);
    const cursor = moveList.getCurrentMove();
    if (first.isVariationHead) this._nodes.renewNumber(cursor);
    this.gotoMoveId((cursor.atEnd ? cursor : (cursor.prev ?? cursor)).id);
    this.scrollToMove();
    this._changed();
  }

  /** Swaps the variation that holds a move with the line that it branches off. Board and cursor stay. */
  promoteVariation(move = this.moveList.getCurrentMove()): void {
    const { moveList } = this;
    const head = moveList.getHeadOfMove(move, true);
    const parent = head.variationParent;
    if (!parent || parent.atStart || !this._holds(move)) return;
    this._prepareChange();
    this._nodes.find(parent); // if the parent isn't drawn yet, draws it with its old line
    const cursor = moveList.getCurrentMove();
    moveList.promoteVariation(move);
    // `promoteVariation` puts the cursor on the move, but the board still shows the position of the old cursor.
    moveList.setCurrentMove(cursor === parent ? head : cursor);
    this._nodes.replaceLine(parent, head);
    this._nodes.renewEnd(moveList);
    if (cursor.prev) this._reveal(cursor.prev);
    this.showCurrentMove();
    this._changed();
  }

  /**
   * Inserts copies of `count` moves of a line (-1: all), as a new variation of a move or at the end of a line. Stops
   * before a move that has no man to make it. Cursor and board stay. If the cursor was at that end, it is now after the
   * new moves, and the caller must update the board.
   */
  insertMoveSequenceAtMove(first: Move, at = this.moveList.getCurrentMove(), count = -1, silent = false): void {
    if (!this._holds(at)) return;
    this._prepareChange();
    const { moveList } = this;
    const cursor = moveList.getCurrentMove();
    moveList.setCurrentMove(this._placeOf(at));
    const inserted: Move[] = [];
    for (const move of movesOf(first)) {
      if (inserted.length === count || !isPlayable(move, moveList.getCurrentMove())) break;
      inserted.push(moveList.playMove(move.clone({ comments: true, nags: true }), { addDuplicateAsVariation: true }));
    }
    moveList.setCurrentMove(cursor);
    const [head] = inserted;
    if (!head) return;
    for (const move of head.isVariationHead ? [head] : inserted) this._nodes.add(move);
    this._highlight();
    if (cursor.atEnd && !silent) this.scrollToMove(inserted.at(-1));
    this._changed(silent);
  }

  /** Inserts a line at the node with an id. */
  insertMoveSequenceAtIndex(first: Move, id: number, count = -1, silent = false): void {
    const at = this.moveList.getMoveFromId(id);
    if (at) this.insertMoveSequenceAtMove(first, at, count, silent);
  }

  /**
   * Inserts a line where a position occurs in the game. The rights to castle and to capture en passant must be the
   * same, too.
   */
  insertMoveSequenceAtPosition(first: Move, fen: string, count = -1): void {
    const at = this.moveList.findFen({ fen })?.next;
    if (at && at.toPositionKey() === BoardState.parseFen(fen).state?.toPositionKey()) {
      this.insertMoveSequenceAtMove(first, at, count);
    }
  }

  /**
   * Draws a move again after its text, comments or classes have changed. For the start or the end, draws the last
   * comment.
   */
  refreshMoveNode(move: Move, _unused = false, silent = false): void {
    if (!this._holds(move)) return;
    this._prepareChange();
    if (move.atStart || move.atEnd) this._nodes.renewEnd(this.moveList);
    else this._nodes.renew(move);
    this._changed(silent);
  }

  /** Lets the user type the evaluation of a move, by default the one played last. */
  addUserEvalToMove(move = this._moveInFocus()): void {
    if (move.atStart || move.atEnd) return;
    askForEval((evaluation) => {
      move.eval = evaluation;
      this.board?.eventHub.fire('userEvalAdded', { move });
    });
  }

  /** The node at which a change is made. The start has no element on the page, so the first move takes its place. */
  private _placeOf(node: Move): Move {
    return node.atStart ? this.moveList.getFirstMove() : node;
  }

  protected _changed(silent = false): void {
    if (!silent) this.fire('moveListChanged', {});
  }
}
