import { isOnBoard } from '../../chess/rules/squares.ts';
import { DragAndDrop, type DragConfig, type DragEvent, type DragEvents } from '../../foundation/input/drag.ts';
import type { LongPressEvent } from '../../foundation/input/long-press.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import type { PlayerEvent, Square } from '../contracts.ts';
import { isSameSquare } from '../view/board-geometry.ts';
import type { BoardInput } from '../view/board-input.ts';
import { type ArrowSquares, userArrowType } from './board-arrows.ts';
import { DRAWING_COLOURS, type DrawingColour } from './mark-colours.ts';

/** What the player is drawing: an arrow, or a square mark as long as both squares are one. */
interface Stroke {
  from: Square;
  to: Square;
  colour: DrawingColour;
}

/**
 * Lets a player draw arrows and mark squares: with the mouse's second button, or with a finger that first rests where
 * it can mean nothing else. Drawing a mark again removes it, and a tap on the board wipes all of his marks away.
 */
export class UserDrawing {
  private readonly _board: BoardInput;
  private readonly _finger: DragAndDrop;
  /** The press of a finger that is on the board, and draws if it stays where it is. */
  private _touch: DragEvent | undefined;
  private _stroke: Stroke | undefined;

  /** It works until `life` ends. */
  constructor(board: BoardInput, life: AbortSignal) {
    this._board = board;
    this._follow({ rightOnly: true }, life).on('dragStart', this._begin, this);
    this._finger = this._follow({ leftOnly: true }, life);
    this._finger.on('dragStart', this._touched, this);
    const squares = board.getSquaresContainer();
    squares.addEventListener('long-press', (event) => this._rested(event), { signal: life });
    squares.addEventListener('pointerup', (event) => this._lifted(event), { signal: life });
    squares.addEventListener('tap', () => this._wipe(), { signal: life });
  }

  private _follow(button: Pick<DragConfig, 'leftOnly' | 'rightOnly'>, life: AbortSignal): DragAndDrop {
    const drag = new DragAndDrop({ container: this._board.getSquaresContainer(), dontMove: true, ...button });
    drag.on('dragMove', this._moved, this);
    drag.on('dragEnd', this._end, this);
    onEnd(life, () => drag.destroy());
    return drag;
  }

  private _touched(press: DragEvent): boolean {
    if (press.pointerType === 'mouse' || this._mayMeanMove(press)) return false;
    this._touch = press;
    this._finger.setShowMovement(false); // most touches are taps, and shall cost nothing here
    return true;
  }

  private _rested(event: LongPressEvent): void {
    if (!this._touch || !this._begin(this._touch)) return;
    event.preventDefault();
    this._finger.setShowMovement(true);
  }

  /** A touch that drew nothing ends here: its drag would measure the page after the move has written to it. */
  private _lifted({ pointerId }: PointerEvent): void {
    if (this._stroke || pointerId !== this._touch?.pointerId) return;
    this._touch = undefined;
    this._finger.cancelDrag();
  }

  /**
   * Players think with a finger on a piece, also while the other side is to move. And however slow it is, a tap
   * elsewhere may name a target, choose a promotion or take a pre-move back.
   */
  private _mayMeanMove({ target, startX, startY }: DragEvent): boolean {
    const board = this._board;
    if (!board.pieceMovement) return false;
    const { column, row } = board.pixelsToColumnRow(startX, startY);
    const isFree = (target as Element).matches('.ov-square') && !board.getDisplayPieceAt(column, row);
    return !isFree || board.pieceMovement.hasSelection() || board.preMove.stored !== undefined;
  }

  private _begin(press: DragEvent): boolean {
    if (this._board.isDrawingDisabled()) return false;
    const from = this._board.pixelsToColumnRow(press.startX, press.startY);
    this._show({ from, to: from, colour: drawingColour(press) });
    return true;
  }

  private _moved({ moveX, moveY }: DragEvents['dragMove']): void {
    const stroke = this._stroke;
    const to = this._board.pixelsToColumnRow(moveX, moveY);
    if (stroke && !isSameSquare(to, stroke.to)) this._show({ ...stroke, to });
  }

  private _end({ endX, endY, cancelled }: DragEvents['dragEnd']): void {
    const stroke = this._stroke;
    this._touch = undefined;
    if (!stroke) return;
    const to = this._board.pixelsToColumnRow(endX, endY);
    this._show(undefined);
    if (cancelled || !this._counts(to)) return;
    if (isSameSquare(stroke.from, to)) this._toggleSquare(stroke);
    else this._toggleArrow({ ...stroke, to });
  }

  private _counts(end: Square): boolean {
    return isOnBoard(end.column, end.row) && !this._board.isDrawingDisabled();
  }

  /** Shows what is being drawn. The lit square also tells a finger that it has rested long enough. */
  private _show(stroke: Stroke | undefined): void {
    const { arrows, squareHighlighter } = this._board;
    this._stroke = stroke;
    arrows?.removeArrowsOfType('inProgressArrow');
    squareHighlighter?.removeHighlightsForType('inProgressSquare');
    if (!stroke || !this._counts(stroke.to)) return;
    const { from, to, colour } = stroke;
    if (isSameSquare(from, to)) squareHighlighter?.highlightSquare(from.column, from.row, colour, 'inProgressSquare');
    else arrows?.drawArrow(...squaresOf(stroke), 'inProgressArrow');
  }

  private _toggleSquare({ from: { column, row }, colour }: Stroke): void {
    const marks = this._board.squareHighlighter;
    const type = ['drawnMarkers', 'markers'].find((name) => marks?.hasHighlightsForTypeAndLocation(column, row, name));
    if (type) marks?.removeHighlightsForTypeAndLocation(column, row, type);
    else marks?.highlightSquare(column, row, colour, 'drawnMarkers');
  }

  private _toggleArrow(stroke: Stroke): void {
    const arrows = this._board.needArrows();
    const remove = (type: string) => arrows.removeArrowsOfTypeAndLocation(type, ...squaresOf(stroke)) > 0;
    if (remove(userArrowType(stroke.colour)) || remove('moveAnnotation')) return;
    for (const colour of DRAWING_COLOURS) remove(userArrowType(colour));
    arrows.drawArrow(...squaresOf(stroke), userArrowType(stroke.colour));
  }

  private _wipe(): void {
    if (this._stroke) return; // a second finger
    this._board.squareHighlighter?.removeHighlightsForType('drawnMarkers');
    for (const colour of DRAWING_COLOURS) this._board.removeArrowsOfType(userArrowType(colour));
  }
}

function squaresOf({ from, to }: Stroke): ArrowSquares {
  return [from.column, from.row, to.column, to.row];
}

/** Green, or with shift red, with ctrl yellow, with both blue. */
function drawingColour({ shiftKey, ctrlKey }: PlayerEvent): DrawingColour {
  if (shiftKey) return ctrlKey ? 'blue' : 'red';
  return ctrlKey ? 'yellow' : 'green';
}
