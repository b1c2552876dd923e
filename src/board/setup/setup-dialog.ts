import { INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { BoardSetupPanel } from './board-setup-panel.ts';

/** Where a set-up starts, what its dialog says, and who gets the result. */
export interface SetupOptions {
  /** A board that shows the position or the game afterwards. */
  parentBoard?: ChessBoard;
  usePositionCallback?: (fen: string) => void;
  /** Without it the dialog does not offer to load a game. */
  usePgnCallback?: (game: PgnGame) => void;
  headerString?: string;
  loadPGNLabel?: string;
  usePositionLabel?: string;
  /** With an empty text the set-up starts from the parent board. */
  fen?: string;
  /** The set-up begins with Black at the bottom. */
  isFlipped?: boolean;
}

/** Opens the set-up panel in a dialog, which ends the panel when it closes. */
export function openSetupDialog({
  parentBoard,
  usePositionCallback,
  usePgnCallback,
  headerString = translate('Setup Board'),
  loadPGNLabel = translate('Load PGN'),
  usePositionLabel = translate('Use Position'),
  fen = INITIAL_FEN,
  isFlipped = false,
}: SetupOptions = {}): DialogElement {
  const attributes = [
    fen && html` data-start-fen="${fen}"`,
    parentBoard && html` parent-board-id="${parentBoard.boardId}"`,
  ];
  const dialog = DialogElement.create({
    title: headerString,
    dialogClass: 'ov-setup-board-dialog',
    onlyOne: true,
    draggable: false,
    content: html`<board-setup-panel${attributes}></board-setup-panel>`,
    buttons: [
      usePgnCallback && {
        label: loadPGNLabel,
        classes: 'ov-setup-load-pgn-button',
        raised: true,
        action: () => panel.loadPgn(dialog, usePgnCallback),
      },
      {
        label: usePositionLabel,
        classes: 'ov-setup-use-position-button',
        raised: true,
        accent: true,
        action: () => panel.usePosition() && dialog.close(),
      },
      cancelButton(),
    ],
    closeCallback: () => panel.destroy(),
  });
  const panel = dialog.querySelector('board-setup-panel') as BoardSetupPanel;
  if (usePositionCallback) panel.setUsePositionCallback(usePositionCallback);
  if (isFlipped) panel.querySelector<ChessBoard>('chess-board')?.flipBoard();
  return dialog;
}
