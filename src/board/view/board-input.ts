import { onEnd } from '../../foundation/lifetime.ts';
import type { BoardControls } from '../controls/board-controls.ts';
import { LegalMoveHandler } from '../input/legal-move-handler.ts';
import { placeMoveEntry } from '../input/move-entry-place.ts';
import { PieceMovement } from '../input/piece-movement.ts';
import { UserDrawing } from '../marks/user-drawing.ts';
import { BoardPlay } from './board-play.ts';

/** The ways to enter moves on a board: by pointer, or as typed text. */
export abstract class BoardInput extends BoardPlay {
  /** The controls with the board's `data-id`, if the page has them. */
  controls: BoardControls | undefined;
  /** Undefined on a board that takes no moves. */
  pieceMovement: PieceMovement | undefined;
  /** Undefined on a board that takes no moves, and in setup mode. */
  legalMoveHandler: LegalMoveHandler | undefined;

  /** Creates the handlers of the player's moves and drawings. They are destroyed with the board. */
  protected _startInput(): void {
    const options = this._options;
    const isOverridden = this.getAttribute('overridePieceMovementValue') === 'true';
    // Needed even on a board that takes no moves: by default, the browser would submit the form and reload the page.
    this.getMoveTextMakeMoveForm().addEventListener('submit', (event) => event.preventDefault());
    placeMoveEntry(this, this._life.signal);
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
    this.getMoveTextEntryField().select(); // so that the next move replaces it
  }

  clearMoveEntryError(): void {
    this.getMoveEntryErrorField().textContent = '';
    this.getMoveTextEntryField().setAttribute('aria-invalid', 'false');
  }

  clearMoveEntry(): void {
    this.getMoveTextEntryField().value = '';
  }
}
