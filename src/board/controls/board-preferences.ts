import '../beside-board.css';
import './board-preferences.css';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill } from '../../foundation/markup.ts';
import type { SelectListElement } from '../../ui/controls/select-list.ts';
import { Form } from '../../ui/form/form.ts';
import { findBoard } from '../find-board.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { changeBoard, preferencesForm } from './preferences-form.ts';
import { showSamples } from './style-samples.ts';

const log = new Logger('board-prefs-component');

/**
 * The settings of the board that `data-board-id` names, and of its move list. Changes apply at once, and the board and
 * its list store them. The owner must call `destroy`.
 */
export class BoardPreferences extends HTMLElement {
  private readonly _life = new AbortController();
  private _board: ChessBoard | undefined;
  /** The chosen styles by the names of their lists. The board returns to them after a preview. */
  private readonly _committed = new Map<string, string>();
  /** The name of the list whose entry under the mouse is previewed on the board. */
  private _previewed: string | undefined;

  connectedCallback(): void {
    if (this._board) return;
    const id = this.dataset.boardId ?? '';
    const board = findBoard(id);
    if (!board) {
      log.error(id, 'no board with this id');
      return;
    }
    this._board = board;
    this._committed.set('boardStyleSelect', board.getBoardStyle()).set('pieceStyleSelect', board.getPieceStyle());
    fill(this, Form.create(preferencesForm(board)));
    this._listen(this.querySelector('ov-form') as Form);
    for (const kind of ['board', 'piece'] as const) {
      const near = showSamples(this._list(`${kind}StyleSelect`), kind);
      onEnd(this._life.signal, () => near.disconnect());
    }
  }

  destroy(): void {
    this._endPreview();
    this._life.abort();
  }

  private _listen(form: Form): void {
    const { signal } = this._life;
    listen(form, 'inputChange', ({ name, value, checked }) => this._change(name, value, checked), signal);
    listen(form, 'selectChange', ({ name, value }) => this._change(name, value), signal);
    listen(form, 'selectedListItem', ({ name, value }) => this._commit(name, value), signal);
    listen(form, 'hoverListItem', ({ name, value }) => this._preview(name, value), signal);
    listen(form, 'hoverEndListItem', () => this._endPreview(), signal);
    // A finger that only scrolls a list must not make the board flash.
    const ignoreFinger = (event: PointerEvent) => event.pointerType === 'touch' && event.stopPropagation();
    this.addEventListener('pointerover', ignoreFinger, { capture: true, signal });
  }

  private _preview(name: string, style: string): void {
    this._previewed = name;
    this._change(name, style);
  }

  private _endPreview(): void {
    if (this._previewed) this._change(this._previewed, this._committed.get(this._previewed));
    this._previewed = undefined;
  }

  private _commit(name: string, style: string): void {
    this._committed.set(name, style);
    this._change(name, style);
    // A list deselects an entry that is tapped again, but a board always has a style. Selects the entry again.
    const list = this._list(name);
    const entry = list.querySelector<HTMLElement>(`[value="${style}"]:not(.ov-select-selected)`);
    if (entry) list.select(entry, new MouseEvent('click'));
  }

  private _change(name = '', value: unknown, on = false): void {
    for (const board of this._boards()) changeBoard(board, name, String(value), on);
  }

  /** The board, and all others that share its stored options. */
  private _boards(): ChessBoard[] {
    const persistId = this._board?.persistId;
    return [...document.querySelectorAll<ChessBoard>('chess-board')].filter(
      (board) => board === this._board || (persistId && board.persistId === persistId),
    );
  }

  private _list(name: string): SelectListElement {
    return this.querySelector(`select-list[name="${name}"]`) as SelectListElement;
  }
}
customElements.define('board-preferences', BoardPreferences);
