/*
 * Turns the options of a move list into CSS classes, inline sizes and renderer settings, and saves
 * what the user changes. `_startSettings` reads the options and applies them; later calls change
 * the page and the one `_options` object side by side. Folding and hiding variations work through
 * classes on nodes that are already drawn, whereas another notation needs the nodes rendered
 * again. `_changeOptions` is the way to the store, so a value set without it lasts only as long as
 * the element.
 */
import type { Move } from '../../chess/move.ts';
import type { NotationStyle } from '../../chess/notation/column-names.ts';
import { ResizeHandles } from '../../foundation/input/resize-handles.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';
import { type MoveListOptions, type MoveListStyle, nonPersistedOptions, readOptions } from './move-list-options.ts';
import { MoveListView } from './move-list-view.ts';

/** How a move list shows its game: folding, styles and sizes, which are kept on the device. */
export abstract class MoveListSettings extends MoveListView {
  static readonly nonPersistedOptions = nonPersistedOptions;
  private _options!: MoveListOptions;
  /** Undefined for a list without `persistId`. The user's choices then last only as long as the element. */
  private _store: LocalStore | undefined;

  /**
   * Run it after `_startView`, which creates the renderer and the container used here. Until it
   * has run there is no `_options`, and the setters and getters that need it would throw.
   */
  protected _startSettings(): void {
    const id = this.getAttr('persistId');
    const store = id ? new LocalStore(`move-list-${id}`) : undefined;
    this._options = readOptions((name) => this.getAttr(name), store);
    this._renderer.setOptions(this._options);
    const { folding, showVariations, useFigurineNotation, moveListStyle, fontSize } = this._options;
    this.classList.toggle('ov-move-list-all-folded', folding);
    this.classList.toggle('ov-move-list-hide-all-variations', !showVariations);
    this.classList.toggle('ov-move-list-figurine-enabled', useFigurineNotation);
    this.changeMoveListStyle(moveListStyle);
    // The attribute wins over the stored size: with `fontSize="18"` and 14 in the store, the list
    // shows 18 and the store keeps 14.
    this.changeFontSize(Number(this.getAttr('fontSize') ?? fontSize));
    this._store = store; // set last, because the steps above would write to it
    if (this._isResizable()) this._startResizing();
  }

  private _startResizing(): void {
    this.classList.add('ov-move-list-resizable');
    const innerElement = this.getContainer();
    const handles = (this.getAttr('resize-handles') ?? 'b').split(',');
    const resizer = new ResizeHandles(this, { handles, keepAspectRatio: false, innerElement });
    onEnd(this._life.signal, () => resizer.destroy());
    resizer.on('resized', (moveListSize) => {
      // Only the height of a drag lasts. The width goes back to `auto` on both elements, so the
      // list keeps following the layout around it.
      this.style.width = innerElement.style.width = 'auto';
      this._changeOptions({ moveListSize });
    });
    // Element and container get the same height, as a stored height of 300 makes both `300px`. The
    // stored width isn't used.
    const size = this._options.moveListSize;
    if (size) this.style.height = innerElement.style.height = `${size.height}px`;
  }

  /**
   * Changes the object in place, so whoever got it from `getOptions` sees the new values. The
   * store receives just the changed fields.
   */
  private _changeOptions(changes: Partial<MoveListOptions>): void {
    Object.assign(this._options, changes);
    this._store?.setFields('options', changes);
  }

  /** The options themselves, not a copy. */
  getOptions(): MoveListOptions {
    return this._options;
  }

  /** Folds all variations to their first moves, or shows them in full. */
  setFolding(on: boolean, temporary = false): void {
    // A temporary change switches the class but not the option. `toggleFolding` and `_reveal` read
    // the option, so they still go by the lasting choice.
    this._announceMutation();
    this.classList.toggle('ov-move-list-all-folded', on);
    if (!temporary) this._changeOptions({ folding: on });
    this.scrollToMove();
  }

  toggleFolding(): void {
    this.setFolding(!this._options.folding);
  }

  foldAll(): void {
    this._foldEvery(true);
  }

  unfoldAll(): void {
    this._foldEvery(false);
  }

  /**
   * Reverses the last command for the whole list, whatever single variations were folded or
   * unfolded since then.
   */
  toggleGlobalFolding(): void {
    this._foldEvery(!this._options.lastFoldAll);
  }

  private _foldEvery(folded: boolean): void {
    // Draws the moves that are still to come; otherwise the query below would miss their
    // variations.
    this._prepareChange();
    for (const variation of this.querySelectorAll('.ov-variation')) {
      variation.classList.toggle('ov-unfolded-variation', !folded);
    }
    this._changeOptions({ lastFoldAll: folded });
    this.scrollToMove();
  }

  /** Folds or unfolds the variation that holds a move. With `force`, always unfolds it, and those around it. */
  toggleVariationFolding(move = this._moveInFocus(), force = false, silent = false): void {
    if (move.atStart || move.atEnd) return;
    if (!silent) this._announceMutation();
    // A main-line move lies in no variation, so there is nothing to fold.
    if (move.isMainLine()) return;
    if (force) this._nodes.unfold(move);
    else this._nodes.findVariation(move)?.classList.toggle('ov-unfolded-variation');
    this.scrollToMove();
  }

  /** If variations are folded, unfolds the one with a move that the user has just made or changed. */
  protected _reveal(move: Move): void {
    if (this._options.folding) this.toggleVariationFolding(move, true, true);
  }

  showVariations(on: boolean): void {
    this.classList.toggle('ov-move-list-hide-all-variations', !on);
    this._changeOptions({ showVariations: on });
    this.scrollToMove();
  }

  toggleShowVariations(): void {
    this.showVariations(!this._options.showVariations);
  }

  changeAutoplaySpeed(ms: number): void {
    this._changeOptions({ autoplaySpeed: ms });
  }

  getautoplaySpeed(): number {
    return this._options.autoplaySpeed;
  }

  changeFontSize(px: number): void {
    this.style.fontSize = `${px}px`;
    this._changeOptions({ fontSize: px });
  }

  getMoveListFontSize(): number {
    return this._options.fontSize;
  }

  changeMoveListStyle(style: MoveListStyle): void {
    // The option still names the old style here. Were it changed first, the old class would stay
    // beside the new one.
    this.classList.remove(`ov-move-list-style-${this._options.moveListStyle}`);
    this.classList.add(`ov-move-list-style-${style}`);
    this._changeOptions({ moveListStyle: style });
  }

  getMoveListStyle(): MoveListStyle {
    return this._options.moveListStyle;
  }

  changeNotationStyle(style: NotationStyle): void {
    this._changeOptions({ notationStyle: style });
    this._redraw();
  }

  getNotationStyle(): NotationStyle {
    return this._options.notationStyle;
  }

  changeFigurineNotation(on: boolean, announce = false): void {
    this.classList.toggle('ov-move-list-figurine-enabled', on);
    this._changeOptions({ useFigurineNotation: on });
    this._redraw();
    if (announce) this.fire('figurineNotationChanged', { useFigurineNotation: on });
  }

  /**
   * The renderer must get the options before the nodes are renewed, or they would be drawn in the
   * old notation.
   */
  private _redraw(): void {
    this._renderer.setOptions(this._options);
    this._nodes.renewAll(this.moveList);
  }

  getFigurineNotation(): boolean {
    return this._options.useFigurineNotation;
  }

  /**
   * Sets the option directly, so the choice isn't stored, and renews no nodes.
   */
  setCommentBoardColourOnBottom(colour = 'w'): void {
    this._options.commentBoardColourOnBottom = colour;
    this._renderer.setOptions(this._options);
  }

  /**
   * The renderer alone holds this number; it is neither an option nor stored.
   */
  setMoveNumOffset(offset: number): void {
    this._renderer.setMoveNumOffset(offset);
  }

  getMoveNumOffset(): number {
    return this._renderer.getMoveNumOffset();
  }
}
