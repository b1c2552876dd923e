import { readArrows, readSquares } from '../../chess/marks.ts';
import { Move } from '../../chess/move.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import type { CommentSide, Highlighting, HighlightKind } from '../contracts.ts';
import { AnnotationDialog } from '../marks/annotation-dialog.ts';
import { BoardArrows, userArrowType } from '../marks/board-arrows.ts';
import { DRAWING_COLOURS } from '../marks/mark-colours.ts';
import { MoveMarks } from '../marks/move-marks.ts';
import { SquareHighlighter } from '../marks/square-highlighter.ts';
import { markKeeper } from '../marks/stored-marks.ts';
import { BoardPosition } from './board-position.ts';

/** The arrows and coloured squares of a board. */
export abstract class BoardMarks extends BoardPosition {
  squareHighlighter: SquareHighlighter | undefined;
  /** The overlay with the arrows; undefined until it is needed. */
  arrows: BoardArrows | undefined;
  readonly marks = new MoveMarks(this);
  protected readonly _annotationDialog = new AnnotationDialog(this, this._life.signal);
  /** The move whose stored marks are on the board. */
  private _annotated: Move | undefined;

  /** Creates what draws the marks. It is destroyed with the board. */
  protected _startMarks(): void {
    const { enableMarkers, allowDrawing } = this._options;
    this.squareHighlighter = new SquareHighlighter(this);
    const showsArrows = this.marks.lastMove.arrow || (this.isPreMoveEnabled() && this.marks.preMove.arrow);
    if (enableMarkers || allowDrawing || showsArrows) this.needArrows();
    onEnd(this._life.signal, () => {
      this.squareHighlighter?.destroy();
      this.arrows?.destroy();
    });
  }

  /** Shows the arrows and squares that a text names in comment commands. */
  protected _showMarks(commands: string): void {
    const holder = new Move();
    holder.postArrows = readArrows(commands, Move.createFromLalg);
    holder.postSquares = readSquares(commands, Move.createFromLalg);
    this.needArrows();
    this.drawMoveAnnotations(holder);
  }

  /** Returns the arrow overlay, and creates it if it is missing. */
  needArrows(): BoardArrows {
    this.arrows ??= new BoardArrows(this);
    return this.arrows;
  }

  drawMoveArrow(move: Move, type: string): void {
    this.needArrows().drawMove(move, type);
  }

  /** Like `drawMoveArrow`, but does nothing on a board without the overlay. */
  drawArrowForMove(move: Move, type = 'generic'): void {
    this.arrows?.drawMove(move, type);
  }

  removeArrowsOfType(type: string): void {
    this.arrows?.removeArrowsOfType(type);
  }

  /** Shows the marks stored for the position after a move, or with `pre` for the one before it. */
  drawMoveAnnotations(move: Move, pre = false): void {
    this._annotated = move;
    this.arrows?.drawMoveAnnotationArrows(move, pre);
    this.squareHighlighter?.highlightMoveSquares(move, pre);
  }

  /** Stores the shown arrows and square marks in the move list, for the current position. */
  saveBoardAnnotations(): void {
    const keeper = this.moveList && markKeeper(this.moveList.moveList);
    if (keeper) {
      const { move, post } = keeper;
      const last = post ? move : (move.prev ?? move);
      this._drawUnseenMarks(last);
      this.arrows?.saveBoardAnnotationsToMove(move, post);
      this.squareHighlighter?.saveBoardAnnotationsToMove(move, post);
      // Replaces the player's marks by the stored ones, which come and go with the move. The player's own would stay,
      // and be stored with the next move, too.
      this.removeDrawnMarks();
      this.drawMoveAnnotations(last);
      this.eventHub.fire('savedBoardAnnotations', { move });
    }
    this.moveList?.fire('moveListChanged', {});
  }

  /**
   * Draws a move's stored marks, unless they have been drawn already: jumps, and known moves that the player makes,
   * don't draw them. Without this, saving would delete marks that the player never saw.
   */
  private _drawUnseenMarks(last: Move): void {
    const hasMarks = last.hasAnnotations() || last.next?.hasBoardAnnotations(true);
    if (hasMarks && last !== this._annotated) this.drawMoveAnnotations(last);
  }

  /** Opens the annotation panel, in an app that has one. Without a side it shows the move before the given one. */
  launchAnnotatePanel(move = this.getCurrentMove() ?? undefined, side?: CommentSide): void {
    this._annotationDialog.launch(move, side);
  }

  /** Removes the marks that the player has drawn. */
  removeDrawnMarks(): void {
    this.squareHighlighter?.removeHighlightsForType('drawnMarkers');
    for (const colour of DRAWING_COLOURS) this.removeArrowsOfType(userArrowType(colour));
  }

  /** Removes all arrows and coloured squares, also those that mark the last move. */
  clearAnnotations(): void {
    this._annotated = undefined;
    this.arrows?.removeAll();
    this.squareHighlighter?.removeAll();
  }

  changeMoveHighlighting(kind: HighlightKind, on: boolean): void {
    this._set(`highlight-move-${kind}`, String(on));
    if (kind === 'arrow' && on) this.needArrows();
    this.marks.markLastMove(this.getCurrentMove()?.prev ?? undefined);
  }

  getMoveHighlighting(): Highlighting {
    return this.marks.lastMove;
  }
}
