import type { Move } from '../../chess/move.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { html } from '../../foundation/markup.ts';
import { withFeature } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import { unlessLeft } from '../../ui/notices/unless-left.ts';
import type { AnnotationPanel } from '../annotation/annotation-panel.ts';
import { closeWithBoard } from '../close-with-board.ts';
import type { CommentSide } from '../contracts.ts';

const PANEL = 'annotation-panel';

/** Shows a board's moves in the annotation panel: in the one on the board's screen, or else in a dialog. */
export class AnnotationDialog {
  private readonly _board: HTMLElement;
  private readonly _life: AbortSignal;
  private _dialog: DialogElement | undefined;

  /** The dialog closes when `life` ends, or when the board is no longer shown. */
  constructor(board: HTMLElement, life: AbortSignal) {
    this._board = board;
    this._life = life;
    onEnd(life, () => this.close());
  }

  close(): void {
    this._dialog?.close();
  }

  /**
   * Shows a move in the panel as soon as the panel's code has loaded, unless the user has left the view. Does nothing in
   * an app without that code.
   */
  launch(move: Move | undefined, side: CommentSide | undefined): void {
    const show = () => {
      if (!this._life.aborted) this._show(move, side);
    };
    withFeature(PANEL, unlessLeft(show));
  }

  private _show(move: Move | undefined, side: CommentSide | undefined): void {
    const boardId = this._board.dataset.id ?? '';
    const id = `anno-board-${boardId}`;
    const placed = this._dialog ? null : (document.getElementById(id) as AnnotationPanel | null);
    (placed ?? this._open(id, boardId)).setCurrentMove(move, side);
  }

  private _open(id: string, boardId: string): AnnotationPanel {
    const noComments = this._board.hasAttribute('no-annotation-comments') && html` no-comments="true"`;
    this.close();
    this._dialog = DialogElement.create({
      dimming: false,
      draggable: false,
      modal: false,
      dialogClass: 'ov-annotation-dialog ov-dialog-beside-board',
      title: translate('Annotations'),
      content: html`<annotation-panel id="${id}" data-board-id="${boardId}"${noComments}></annotation-panel>`,
      buttons: [okButton()],
      closeCallback: () => {
        this._dialog = undefined;
        watcher.disconnect();
        panel.destroy();
        panel.removeAttribute('id'); // else `_show` might find this panel while the dialog fades
      },
    });
    const watcher = closeWithBoard(this._dialog, this._board);
    const panel = this._dialog.querySelector(PANEL) as AnnotationPanel;
    return panel;
  }
}
