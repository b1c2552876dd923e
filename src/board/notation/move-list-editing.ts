import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { isPlayable } from '../../chess/move-list-edit.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { NULL_MOVE_TEXT } from '../../chess/notation/lalg.ts';
import type { InsertOptions } from '../contracts.ts';
import { askForEval } from './eval-dialog.ts';
import { MoveListNavigation } from './move-list-navigation.ts';

/**
 * Changes to the game of a move list. Each redraws only the nodes that it touches.
 * A move that is not, or no longer, part of the game changes nothing.
 */
export abstract class MoveListEditing extends MoveListNavigation {
  /** Commands that the user may not give now. Screens may still call them. */
  suppress: Record<string, boolean> | undefined;

  areMovesAllowed(): boolean {
    return this.getAttr('making-moves-not-allowed') !== 'true';
  }

  /** Whether the user may change the lines. Some screens rely on them as they are: a problem, a game. */
  mayEditLines(): boolean {
    return !this.suppress?.deleteLineToEnd;
  }

  /** Whether he may delete a move: always a null move, which would else block his own next one. */
  mayDelete(move: Move): boolean {
    return Boolean(move.emptyMove) || this.mayEditLines();
  }

  /** Takes a move that the board plays into the game and returns the node that stands for it. */
  playMove(move: Move, options: InsertOptions & { dontFireChangeEvent?: boolean } = {}): Move {
    this._prepareChange();
    const place = this._placeOf(this.moveList.getCurrentMove());
    this.moveList.setCurrentMove(place);
    const node = this.moveList.playMove(move, options);
    const isNew = node === move && node !== place; // else the game had an equal move, and goes on with that
    if (isNew) this._nodes.add(node);
    if (options.fromInteraction) this._reveal(node);
    this.showCurrentMove();
    if (isNew) this._changed(options.dontFireChangeEvent);
    return node;
  }

  /** Passes: the other side is to move in the same position. */
  makeNullMove(): void {
    const pass = Move.createFromLalg(NULL_MOVE_TEXT);
    if (this.board) this.board.playMove(pass);
    else this.playMove(pass, { addDuplicateAsVariation: true, fromInteraction: true });
  }

  /** Deletes a move, by default the one played last, and the rest of its line. The board goes to where it stood. */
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

  /** Lets the variation that holds a move change places with the line that it hangs on. Board and cursor stay. */
  promoteVariation(move = this.moveList.getCurrentMove()): void {
    const { moveList } = this;
    const head = moveList.getHeadOfMove(move, true);
    const parent = head.variationParent;
    if (!parent || parent.atStart || !this._holds(move)) return;
    this._prepareChange();
    this._nodes.find(parent); // draws it, if it was not yet, with the line that it now has
    const cursor = moveList.getCurrentMove();
    moveList.promoteVariation(move);
    // The tree has put the cursor on the move, but the board shows the position that it had.
    moveList.setCurrentMove(cursor === parent ? head : cursor);
    this._nodes.replaceLine(parent, head);
    this._nodes.renewEnd(moveList);
    if (cursor.prev) this._reveal(cursor.prev);
    this.showCurrentMove();
    this._changed();
  }

  /**
   * Inserts copies of `count` moves of a line (-1: all), as a new variation of a move or at the end of a line.
   * They end before one that no man can make. Cursor and board stay; so a cursor at that very end then stands behind
   * the new moves, and the caller sets the board to it.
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

  /** Inserts a line where a position stands in the game. One with other rights to castle or capture is another. */
  insertMoveSequenceAtPosition(first: Move, fen: string, count = -1): void {
    const at = this.moveList.findFen({ fen })?.next;
    if (at && at.toPositionKey() === BoardState.parseFen(fen).state?.toPositionKey()) {
      this.insertMoveSequenceAtMove(first, at, count);
    }
  }

  /** Shows a move again after its text, comments or classes have changed; for the start or the end, the last comment. */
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

  /** The start has no node on the page: what happens there happens at the first move. */
  private _placeOf(node: Move): Move {
    return node.atStart ? this.moveList.getFirstMove() : node;
  }

  protected _changed(silent = false): void {
    if (!silent) this.fire('moveListChanged', {});
  }
}
