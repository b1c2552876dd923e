import { INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { BoardSetupPanel } from './board-setup-panel.ts';

export interface SetupOptions {
  /** The board that will show the position or the game. */
  parentBoard?: ChessBoard;
  usePositionCallback?: (fen: string) => void;
  /** If it is missing, the dialog doesn't offer to load a game. */
  usePgnCallback?: (game: PgnGame) => void;
  headerString?: string;
  loadPGNLabel?: string;
  usePositionLabel?: string;
  /** The position to begin with. If it is empty, begins with that of the parent board. */
  fen?: string;
  /** Whether to begin with Black at the bottom. */
  isFlipped?: boolean;
}

/** Opens the setup panel in a dialog, which destroys the panel when it closes. */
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
