import { translate } from '../../foundation/i18n/translate.ts';
import type { Markup } from '../../foundation/markup.ts';
import { SelectElement } from '../../ui/controls/select.ts';
import type { FormJson } from '../../ui/form/form.ts';
import type { FormChild } from '../../ui/form/form-types.ts';
import type { Highlighting } from '../contracts.ts';
import type { MoveListDisplay } from '../notation/move-list.ts';
import { BOARD_STYLES } from '../view/board-styles.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { PIECE_STYLES } from '../view/piece-styles.ts';
import { boardSample, pieceSample } from './style-samples.ts';

/** The form for a board's preferences, filled in with the current ones. Without a move list, that tab is left out. */
export function preferencesForm(board: ChessBoard): FormJson {
  const list = board.moveList;
  const tabs = [
    { label: translate('View'), active: true, children: viewFields(board) },
    { label: translate('Moving'), children: movingFields(board) },
    { label: translate('Move list'), ignoreTab: !list, children: list && moveListFields(list) },
    {
      label: translate('Other'),
      children: [toggle('boardSounds', translate('Board sounds'), board.getBoardSounds())],
    },
  ];
  return { children: [{ type: 'Tabs', tabs }] };
}

function viewFields(board: ChessBoard): FormChild[] {
  return [
    styleList('boardStyleSelect', translate('Board Styles'), board.getBoardStyle(), BOARD_STYLES, boardSample),
    styleList('pieceStyleSelect', translate('Piece Styles'), board.getPieceStyle(), PIECE_STYLES, pieceSample),
    select('coordsStyle', translate('Coordinates style'), board.getCoordsStyle(), {
      internal: translate('Internal'),
      none: translate('None'),
    }),
    select('coordsSize', translate('Coordinates size'), board.getCoordsSize(), {
      tiny: translate('Tiny'),
      small: translate('Small'),
      medium: translate('Medium'),
      large: translate('Large'),
      'very-large': translate('Very large'),
    }),
  ];
}

function movingFields(board: ChessBoard): FormChild[] {
  const speed = { type: 'SingleRangeSlider', minLabel: translate('Fast'), maxLabel: translate('Slow') };
  return [
    toggle('dragAndDrop', translate('Drag and drop moving'), board.getDragAndDrop()),
    toggle('clickAndClick', translate('Click-click moving'), board.getClickAndClick()),
    toggle('confirmMoves', translate('Confirm moves'), board.getConfirmMoves()),
    select('autoPromote', translate('Auto promote to queen'), board.getAutoPromote(), {
      disabled: translate('Disabled'),
      always: translate('Always'),
      premove: translate('On premove'),
    }),
    {
      ...speed,
      name: 'pieceMovementSpeed',
      label: translate('Piece movement speed'),
      minimum: 0,
      maximum: 1000,
      step: 2,
      initialValue: board.getPieceMovementSpeed(),
    },
    {
      ...speed,
      name: 'autoplaySpeed',
      label: translate('Autoplay speed'),
      minimum: 10,
      maximum: 5000,
      step: 10,
      initialValue: board.moveList?.getautoplaySpeed(),
      ignoreChild: !board.moveList,
    },
    highlighting('moveHighlighting', translate('Move Highlighting'), board.getMoveHighlighting()),
    highlighting('preMoveHighlighting', translate('Pre-move Highlighting'), board.getPreMoveHighlighting()),
  ];
}

function moveListFields(list: MoveListDisplay): FormChild[] {
  const purpose = translate('Used in accessible board description and move list output.');
  const advice = translate('If not using a screen reader, best left set to standard.');
  return [
    select('moveListStyle', translate('Move list style'), list.getMoveListStyle(), {
      indented: translate('Indented'),
      twocolumn: translate('Two Column'),
    }),
    toggle('figurineNotation', translate('Figurine notation'), list.getFigurineNotation()),
    {
      ...select('notationStyle', translate('Notation style'), list.getNotationStyle(), {
        standard: translate('Standard (e.g. Na3)'),
        fide: translate('FIDE (e.g. knight anna 3)'),
        nato: translate('NATO (.e.g. knight alpha 3)'),
      }),
      comment: `${purpose} ${advice}`,
    },
    {
      type: 'SingleRangeSlider',
      name: 'moveListFontSize',
      label: translate('Move List Font Size'),
      minLabel: translate('Small'),
      maxLabel: translate('Large'),
      minimum: 8,
      maximum: 22,
      initialValue: list.getMoveListFontSize(),
    },
  ];
}

function styleList<Style extends { name: string; label: string }>(
  name: string,
  label: string,
  current: string,
  styles: readonly Style[],
  sample: (style: Style) => Markup,
): FormChild {
  const choices = styles.map((style) => ({
    label: style.label,
    value: style.name,
    selected: style.name === current,
    content: sample(style),
  }));
  return { type: 'SelectList', name, label, hideLabel: true, choices };
}

function select(name: string, label: string, current: string, labels: Record<string, string>): FormChild {
  const choices = Object.entries(labels).map(([value, text]) => SelectElement.createChoice(text, value, current));
  return { type: 'Select', name, label, choices };
}

function toggle(name: string, label: string, checked: boolean): FormChild {
  return { type: 'Toggle', name, label, checked };
}

function highlighting(name: string, label: string, on: Highlighting): FormChild {
  const choices = [
    { label: translate('Square Color'), value: 'square-colour', checked: on['square-colour'] },
    { label: translate('Arrows'), value: 'arrow', checked: on.arrow },
  ];
  return { type: 'CheckboxGroup', name, label, choices };
}
