import { translate } from '../../foundation/i18n/translate.ts';
import { keyboardShortcuts, type ShortcutDescription } from '../../foundation/input/shortcuts.ts';
import type { ChessBoard } from '../view/chess-board.ts';

/** What a key does with the active board. Only true takes the key away from the page. */
type Command = (board: ChessBoard) => unknown;

/** Keys with their help texts, which are translated when the help shows. */
type Bindings = [key: string, help: () => string, command: Command][];

const steps = () => translate('Move back/forward one move');
const jumps = () => translate('Jump to start/end');

const NAVIGATION: Bindings = [
  ['ArrowLeft', steps, keptFromEditor(({ moveList }) => moveList?.backMove())],
  ['ArrowRight', steps, keptFromEditor(({ moveList }) => moveList?.forwardMove())],
  ['ArrowUp', () => translate('Move up variation'), ({ moveList }) => moveList?.variationUp()],
  ['ArrowDown', () => translate('Move down variation'), ({ moveList }) => moveList?.variationDown()],
  ['Shift+ArrowLeft', jumps, ({ moveList }) => moveList?.jumpToStart()],
  ['Shift+ArrowRight', jumps, ({ moveList }) => moveList?.jumpToEnd()],
  ['r', () => translate('Rotate board'), (board) => board.flipBoard()],
];

const EDITING: Bindings = [
  ['a', () => translate('Annotate'), (board) => board.launchAnnotatePanel()],
  ['E', () => translate('Add evaluation score for move'), ({ moveList }) => moveList?.addUserEvalToMove()],
  [
    'f',
    () => translate('Toggle folding on the current variation'),
    ({ moveList }) => moveList?.toggleVariationFolding(),
  ],
  ['F', () => translate('Toggle global variation folding'), ({ moveList }) => moveList?.toggleGlobalFolding()],
  ['p', () => translate('Promote variation into parent'), keptFromEditor(editing('promoteVariation'))],
  ['d', () => translate('Delete to end of line'), editing('deleteLineToEnd')],
  ['s', () => translate('Save board annotations to move'), (board) => board.saveBoardAnnotations()],
  ['N', () => translate('Insert null move'), editing('makeNullMove')],
];

let active: ChessBoard | undefined;

const shortcuts = [
  ...bind(NAVIGATION, () => translate('Move Navigation')),
  ...bind(EDITING, () => translate('Move List')),
];

/** The page's keys for boards. They act on one board, the one that the player used last, or on none. */
export const ActiveBoardKeys = {
  getActiveBoard: (): ChessBoard | undefined => active,

  setActiveBoard(board: ChessBoard | undefined): void {
    active = board;
  },

  destroy(): void {
    for (const shortcut of shortcuts) shortcut.detatch();
  },
};

function bind(bindings: Bindings, group: () => string) {
  return bindings.map(([key, help, command]) => {
    const description: ShortcutDescription = {
      get text() {
        return help();
      },
      get group() {
        return group();
      },
    };
    return keyboardShortcuts.on(key, ({ e }) => run(command, e), undefined, description);
  });
}

function run(command: Command, event: KeyboardEvent): void {
  if (event.defaultPrevented) return; // a slider, a menu or a tree has the focus and has used the key
  if (!active || command(active) !== true) return;
  event.preventDefault();
  event.stopPropagation();
}

/** A command whose key must not also reach a text editor that holds the board. */
function keptFromEditor(command: Command): Command {
  return (board) => {
    command(board);
    return board.preventMoveNav && board.moveList !== undefined;
  };
}

/** A command that changes the lines, where the user may. */
function editing(name: 'promoteVariation' | 'deleteLineToEnd' | 'makeNullMove'): Command {
  return ({ moveList }) => {
    if (moveList?.mayEditLines()) moveList[name]();
  };
}
