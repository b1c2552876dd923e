/*
 * Opens the dialog with a board's preferences and ties its life to that board: it closes when the
 * board is no longer shown, and closing it cleans up the watcher and the preferences.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { withFeature } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import { closeWithBoard, isShown } from '../close-with-board.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { BoardPreferences } from './board-preferences.ts';

/** Opens a board's preferences below or beside it, as soon as their code has loaded. */
export function openBoardSettings(board: ChessBoard): void {
  // The board may have gone while the code was loading, so this looks only afterwards.
  withFeature('board-preferences', () => isShown(board) && showDialog(board));
}

function showDialog(board: ChessBoard): void {
  const dialog = DialogElement.create({
    title: translate('Board Settings'),
    dialogClass: 'ov-board-settings-dialog ov-dialog-beside-board',
    onlyOne: true,
    dimming: false,
    draggable: false,
    closeButton: false,
    content: html`<board-preferences data-board-id="${board.boardId}"></board-preferences>`,
    buttons: [okButton()],
    // `watcher` gets its value after the dialog is created, so this must not run during `create`.
    // Destroying the preferences also ends a style preview.
    closeCallback: () => {
      watcher.disconnect();
      dialog.querySelector<BoardPreferences>('board-preferences')?.destroy();
    },
  });
  const watcher = closeWithBoard(dialog, board);
}
