import { onEnd } from '../../foundation/lifetime.ts';
import type { BoardControls } from '../controls/board-controls.ts';
import { LegalMoveHandler } from '../input/legal-move-handler.ts';
import { PieceMovement } from '../input/piece-movement.ts';
import { UserDrawing } from '../marks/user-drawing.ts';
import { BoardPlay } from './board-play.ts';

/** How a player enters moves on a board: with his finger, or typed into its form. */
export abstract class BoardInput extends BoardPlay {
  /** The controls with the board's `data-id`, if the page has them. */
  controls: BoardControls | undefined;
  /** None on a board that takes no moves. */
  pieceMovement: PieceMovement | undefined;
  /** None on a board that takes no moves, and in setup mode. */
  legalMoveHandler: LegalMoveHandler | undefined;

  /** Makes what takes the player's moves and drawings; it ends with the board. */
  protected _startInput(): void {
    const options = this._options;
    const isOverridden = this.getAttribute('overridePieceMovementValue') === 'true';
    // Also on a board that takes no moves: the browser would answer the form by loading the page anew.
    this.getMoveTextMakeMoveForm().addEventListener('submit', (event) => event.preventDefault());
    if (!this.getAttr('disablePieceMovement') || isOverridden)
      this.pieceMovement = new PieceMovement(this, options.dragAndDrop, options.clickAndClick);
    if ((!options.disablePieceMovement || isOverridden) && !this.isSetupMode())
      this.legalMoveHandler = new LegalMoveHandler(this, this.moveList);
    if (options.allowDrawing) new UserDrawing(this, this._life.signal);
    this._followPosition = () => {
      this.legalMoveHandler?.cancelPromotion();
      this.pieceMovement?.followPosition();
    };
    onEnd(this._life.signal, () => {
      this.legalMoveHandler?.destroy();
      this.pieceMovement?.destroy();
    });
  }

  cancelMovesAndAnims(): void {
    this.settle();
    this.pieceMovement?.cancelMovement();
  }

  getPieceMovement(): PieceMovement | undefined {
    return this.pieceMovement;
  }

  override changeDragAndDrop(on: boolean): void {
    this.pieceMovement?.changeDragAndDrop(on);
    super.changeDragAndDrop(on);
  }

  override changeClickAndClick(on: boolean): void {
    this.pieceMovement?.changeClickAndClick(on);
    super.changeClickAndClick(on);
  }

  getMoveTextEntryField(): HTMLInputElement {
    return this.querySelector('.ov-board-make-move-form input') as HTMLInputElement;
  }

  getMoveEntryErrorField(): HTMLElement {
    return this.querySelector('.ov-board-make-move-form [role=alert]') as HTMLElement;
  }

  getMoveTextMakeMoveButton(): HTMLButtonElement {
    return this.querySelector('.ov-board-make-move-button') as HTMLButtonElement;
  }

  getMoveTextMakeMoveForm(): HTMLFormElement {
    return this.querySelector('.ov-board-make-move-form') as HTMLFormElement;
  }

  showMoveEntryError(text: string): void {
    this.getMoveEntryErrorField().textContent = text;
    this.getMoveTextEntryField().setAttribute('aria-invalid', 'true');
    this.getMoveTextEntryField().focus();
    this.getMoveTextEntryField().select(); // the next move takes its place
  }

  clearMoveEntryError(): void {
    this.getMoveEntryErrorField().textContent = '';
    this.getMoveTextEntryField().setAttribute('aria-invalid', 'false');
  }

  clearMoveEntry(): void {
    this.getMoveTextEntryField().value = '';
  }
}
