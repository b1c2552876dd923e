/*
 * Describes the preferences form of a board and applies its changes. The two directions meet in
 * the field names: the form is built from the board's getters, and a changed field comes back with
 * its name, which selects the matching change method. No state is kept here, so a form shows the
 * values of the moment it was built. Options of the move list go to the board's `moveList`, which
 * may be missing.
 */
import type { NotationStyle } from '../../chess/notation/column-names.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import type { Markup } from '../../foundation/markup.ts';
import { SelectElement } from '../../ui/controls/select.ts';
import type { FormJson } from '../../ui/form/form.ts';
import type { FormChild } from '../../ui/form/form-types.ts';
import type { Highlighting, HighlightKind } from '../contracts.ts';
import type { MoveListDisplay } from '../notation/move-list.ts';
import type { MoveListStyle } from '../notation/move-list-options.ts';
import type { AutoPromote } from '../view/board-options.ts';
import { BOARD_STYLES } from '../view/board-styles.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { PIECE_STYLES } from '../view/piece-styles.ts';
import { boardSample, pieceSample } from './style-samples.ts';

/**
 * The value is text even for numbers, as form events deliver it. The result is ignored, so an
 * entry may return whatever its call or its `&&` gives.
 */
type Change = (board: ChessBoard, value: string, on: boolean) => unknown;

/** How each field of the form changes a board. `on` is the state of a toggle or checkbox. */
const CHANGES = {
  // Previews come through here as well as choices. The caller must change the style back when a
  // preview ends.
  boardStyleSelect: (board, name) => board.changeBoardStyle(name),
  pieceStyleSelect: (board, name) => board.changePieceStyle(name),
  coordsStyle: (board, style) => board.changeCoordsStyle(style),
  coordsSize: (board, size) => board.changeCoordsSize(size),
  dragAndDrop: (board, _, on) => board.changeDragAndDrop(on),
  clickAndClick: (board, _, on) => board.changeClickAndClick(on),
  // A board without a `legalMoveHandler` ignores this field. A change also goes to other boards
  // with the same `persistId`, so each one is asked here.
  confirmMoves: (board, _, on) => board.legalMoveHandler && board.changeConfirmMoves(on),
  // The cast checks nothing at run time. It relies on the keys of the `autoPromote` choices in
  // `movingFields`.
  autoPromote: (board, wish) => board.changeAutoPromote(wish as AutoPromote),
  pieceMovementSpeed: (board, ms) => board.changePieceMovementSpeed(Number.parseInt(ms, 10)),
  // A board that shares the options may have no move list, and then nothing happens.
  autoplaySpeed: ({ moveList }, ms) => moveList?.changeAutoplaySpeed(Number.parseInt(ms, 10)),
  // Here the value is the kind of highlighting and `on` the state of its box, so a call changes
  // one kind: ticking Arrows gives 'arrow' and true.
  moveHighlighting: (board, kind, on) => board.changeMoveHighlighting(kind as HighlightKind, on),
  preMoveHighlighting: (board, kind, on) => board.changePreMoveHighlighting(kind as HighlightKind, on),
  moveListStyle: ({ moveList }, style) => moveList?.changeMoveListStyle(style as MoveListStyle),
  figurineNotation: ({ moveList }, _, on) => moveList?.changeFigurineNotation(on, true),
  notationStyle: ({ moveList }, style) => moveList?.changeNotationStyle(style as NotationStyle),
  moveListFontSize: ({ moveList }, px) => moveList?.changeFontSize(Number.parseInt(px, 10)),
  boardSounds: (board, _, on) => board.changeBoardSounds(on),
} satisfies Record<string, Change>;

/**
 * `satisfies` keeps the literal keys, so this is the exact set of names. The builders below take a
 * `Field`, so a form field without an entry in `CHANGES` doesn't compile.
 */
type Field = keyof typeof CHANGES;

/** Applies the new value of a field to a board. */
export function changeBoard(board: ChessBoard, name: string, value: string, on: boolean): void {
  // The name comes from an event and may be empty or unknown. The lookup then gives undefined, and
  // the board stays as it is.
  const change: Change | undefined = CHANGES[name as Field];
  change?.(board, value, on);
}

/** The form for a board's preferences, filled in with the current ones. Without a move list, that tab is left out. */
export function preferencesForm(board: ChessBoard): FormJson {
  // This also guards the children of the tab: `moveListFields` reads from the list at once, so it
  // must not run without one.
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

/**
 * `BoardPreferences` finds the two style lists by these field names, so a new name must be changed
 * there too. The keys of the other choices, such as 'very-large', are the values that the board
 * gets.
 */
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

/**
 * The autoplay speed belongs to the move list though it is shown here, so its slider is left out
 * when there is no list. Both speeds are durations, which is why the low end is labelled as fast.
 */
function movingFields(board: ChessBoard): FormChild[] {
  return [
    toggle('dragAndDrop', translate('Drag and drop moving'), board.getDragAndDrop()),
    toggle('clickAndClick', translate('Click-click moving'), board.getClickAndClick()),
    toggle('confirmMoves', translate('Confirm moves'), board.getConfirmMoves()),
    select('autoPromote', translate('Auto promote to queen'), board.getAutoPromote(), {
      disabled: translate('Disabled'),
      always: translate('Always'),
      premove: translate('On premove'),
    }),
    slider('pieceMovementSpeed', translate('Piece movement speed'), {
      minLabel: translate('Fast'),
      maxLabel: translate('Slow'),
      minimum: 0,
      maximum: 1000,
      step: 2,
      initialValue: board.getPieceMovementSpeed(),
    }),
    slider('autoplaySpeed', translate('Autoplay speed'), {
      minLabel: translate('Fast'),
      maxLabel: translate('Slow'),
      minimum: 10,
      maximum: 5000,
      step: 10,
      initialValue: board.moveList?.getautoplaySpeed(),
      ignoreChild: !board.moveList,
    }),
    highlighting('moveHighlighting', translate('Move Highlighting'), board.getMoveHighlighting()),
    highlighting('preMoveHighlighting', translate('Pre-move Highlighting'), board.getPreMoveHighlighting()),
  ];
}

/**
 * The caller makes sure that there is a list. `select` has no parameter for a comment, so the
 * notation field is spread into a new object that adds one.
 */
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
    slider('moveListFontSize', translate('Move List Font Size'), {
      minLabel: translate('Small'),
      maxLabel: translate('Large'),
      minimum: 8,
      maximum: 22,
      initialValue: list.getMoveListFontSize(),
    }),
  ];
}

/**
 * The type parameter lets `sample` receive the full style, such as the `type` that a board sample
 * needs, while this method uses only name and label.
 */
function styleList<Style extends { name: string; label: string }>(
  name: Field,
  label: string,
  current: string,
  styles: readonly Style[],
  sample: (style: Style) => Markup,
): FormChild {
  // The style's name becomes the entry's value, by which its style sheet is loaded and the entry
  // is found again. If `current` matches no style, no entry is selected.
  const choices = styles.map((style) => ({
    label: style.label,
    value: style.name,
    selected: style.name === current,
    content: sample(style),
  }));
  return { type: 'SelectList', name, label, hideLabel: true, choices };
}

/**
 * The choices appear in the order of the keys in `labels`. Keys that look like whole numbers would
 * move to the front.
 */
function select(name: Field, label: string, current: string, labels: Record<string, string>): FormChild {
  const choices = Object.entries(labels).map(([value, text]) => SelectElement.createChoice(text, value, current));
  return { type: 'Select', name, label, choices };
}

/**
 * `rest` is spread last, so a field can replace the default width. Its type leaves out the three
 * properties that are set here.
 */
function slider(name: Field, label: string, rest: Omit<FormChild, 'type' | 'name' | 'label'>): FormChild {
  return { type: 'SingleRangeSlider', name, label, width: 'min(300px, 100%)', ...rest };
}

function toggle(name: Field, label: string, checked: boolean): FormChild {
  return { type: 'Toggle', name, label, checked };
}

/**
 * Both boxes share the field's name, so the value tells them apart. It must equal the kind that
 * the board expects. With 'square-colour' true and `arrow` false, only the first box starts
 * ticked.
 */
function highlighting(name: Field, label: string, on: Highlighting): FormChild {
  const choices = [
    { label: translate('Square Color'), value: 'square-colour', checked: on['square-colour'] },
    { label: translate('Arrows'), value: 'arrow', checked: on.arrow },
  ];
  return { type: 'CheckboxGroup', name, label, choices };
}
