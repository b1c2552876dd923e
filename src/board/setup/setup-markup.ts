/*
 * Builds the static markup of the set-up panel: the board, a palette with castling boxes for each
 * side, the two modes, the action buttons, the fault line and the FEN field. Nothing here reacts
 * to the user. The panel finds the parts by their classes and reads the chosen tool from the
 * values of the inputs, so both have to change together with the panel's selectors.
 */
import '../../ui/controls/choice-groups.ts';
import { BoardState } from '../../chess/board-state.ts';
import { BISHOP, BLACK, type Colour, KING, KNIGHT, PAWN, Piece, QUEEN, ROOK, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { ImageRadioElement } from '../../ui/controls/choice-groups.ts';
import { IconButton } from '../../ui/controls/icon.ts';
import { TextFieldElement } from '../../ui/controls/text-field.ts';

/** The whole content of the setup panel. Its four castling boxes are in the order of a FEN's "KQkq". */
export function setupMarkup(): Markup {
  // The panel listens on the input's class and reads or writes the value through the field's
  // class. The value given here is replaced as soon as the panel shows its first position.
  const fen = TextFieldElement.create({
    label: translate('FEN'),
    classes: 'ov-board-setup-fen-field',
    inputClasses: 'ov-board-setup-fen-output',
    size: 70,
    compact: true,
    autoComplete: false,
    literal: true,
    value: BoardState.EMPTY_BOARD_FEN,
  });
  // The outer holder encloses the board and the buttons but not the FEN field: a pointerdown in it
  // makes the panel read the field, which must not happen when the user clicks into the field
  // itself.
  return html`<div class="ov-board-setup-holder"><div class="ov-board-setup-board-and-buttons-holder">
      <chess-board data-id="${uniqueId()}" setup-mode="true" auto-height="true" never-active="true" disable-sound="true"></chess-board>
      <div class="ov-board-setup-pieceButtons">
        <div class="ov-setup-piece-selectors">${palette(WHITE, 'white')}${palette(BLACK, 'black')}</div>
        <div class="ov-board-setup-button-holder">${modes()}<div class="ov-setup-action-buttons">${actions()}</div></div>
      </div>
    </div></div>
    <div class="ov-setup-illegal-board-error" role="status"></div>
    <div class="ov-setup-fen-display-holder">${fen}</div>`;
}

function palette(colour: Colour, side: string): Markup {
  const label = Piece.colourToText(colour);
  // A value such as "white-king" is split at the hyphen by the panel, into the colour and the name
  // from which it gets the piece type.
  const pieces = ImageRadioElement.create({
    name: 'setup-pieces',
    label,
    classes: 'ov-board-setup-piece-select-buttons',
    choices: [KING, QUEEN, ROOK, BISHOP, KNIGHT, PAWN].map((type) => ({
      label: Piece.presentationNames[type] ?? '',
      value: `${side}-${Piece.pieceNames[type]}`,
      className: `ov-piece-${side}${Piece.pieceNames[type]}`,
    })),
  });
  // The order matters, as the panel matches the boxes to the rights by index: White's palette
  // comes first, and in each one "O-O" stands before "O-O-O".
  const castling = ImageRadioElement.create({
    name: `${side}-castling`,
    label,
    checkType: 'checkbox',
    classes: 'ov-board-setup-castling-buttons',
    choices: ['O-O', 'O-O-O'].map((text) => ({ label: text, value: text, text })),
  });
  return html`<div class="ov-setup-piece-pallet ov-setup-${side}-pieces ov-piece-style-merida-gradient">${pieces}${castling}</div>`;
}

function modes(): Markup {
  const mode = (value: string, className: string, label: string, icon: string) => ({ value, className, label, icon });
  // The group has another name than the pieces, so the panel itself unticks the piece when a mode
  // is chosen, and the reverse. "move" is ticked because the panel begins with that tool.
  return ImageRadioElement.create({
    name: 'ov-piece-setup-modes',
    classes: 'ov-board-setup-mode-change-buttons',
    choices: [
      { ...mode('move', 'ov-setup-move-piece-button', translate('Move pieces mode'), 'open_with'), checked: true },
      mode('delete', 'ov-setup-delete-piece-button', translate('Delete pieces mode'), 'delete_forever'),
    ],
  });
}

function actions(): Markup[] {
  const button = (className: string, iconName: string, tooltip: string) =>
    IconButton.createHTML({ iconName, tooltip, className: `${className} ov-setup-action-button`, shadowDepth: 4 });
  // The first class of each button is the one that the panel's tap handlers look for.
  return [
    button('ov-setup-clear-board-button', 'layers_clear', translate('Clear board')),
    button('ov-setup-initial-position-button', 'refresh', translate('Initial position')),
    button('ov-setup-flip-board-button', 'cached', translate('Flip board')),
    button('ov-setup-board-details-button', 'settings', translate('Board details')),
  ];
}
