/*
 * Shows a board on which moves, marks and settings can be tried by hand. The move list, board and
 * controls share the data-id "gallery", and a second section holds buttons and checkboxes that act
 * on this board. These are built from two tables, whose keys are the labels and whose values are
 * the functions to call. Labels and functions are joined by position alone, so both sides must
 * keep the tables' order.
 */
import '../../src/board/controls/board-controls.ts';
import '../../src/board/notation/move-list.ts';
import '../../src/board/view/chess-board.ts';
import type { BoardControls } from '../../src/board/controls/board-controls.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { html } from '../../src/foundation/markup.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { CheckboxElement } from '../../src/ui/controls/checkbox.ts';
import { addSection } from './section.ts';

const GAME = `1. e4 {The best by test. [%cal Gg1f3,Bf1c4][%csl Yd5,Rf7]} 1... e5 (1... c5 2. Nf3 d6) 2. Nf3 Nc6 3. Bb5 a6
  4. Ba4 Nf6 5. O-O Be7 6. Re1 b5 7. Bb3 d6 8. c3 O-O 9. h3 Nb8 10. d4 Nbd7 *`;
/** Both sides can castle and promote, and White can take en passant. */
const SPECIAL_MOVES = 'r3k2r/1P3ppp/2n5/3pP3/8/2N5/P1P2Pp1/R3K2R w KQkq d6 0 20';

/**
 * A new entry here is enough for a new button. The game loader is declared further down, which
 * works because function declarations are hoisted.
 */
const ACTIONS: Record<string, (board: ChessBoard) => void> = {
  Game: showGame,
  'Special moves': (board) => board.initFromFen(SPECIAL_MOVES),
  Flip: (board) => board.flipBoard(),
  'Save marks': (board) => board.saveBoardAnnotations(),
};

/** The checkboxes. All are off at first. */
const SWITCHES: Record<string, (board: ChessBoard, on: boolean) => void> = {
  'Confirm moves': (board, on) => board.changeConfirmMoves(on),
  'Always queen': (board, on) => board.changeAutoPromote(on ? 'always' : 'disabled'),
  'No dragging': (board, on) => board.changeDragAndDrop(!on),
  'No tapping': (board, on) => board.changeClickAndClick(!on),
  'No drawing': (board, on) => board.setDrawingDisabled(on),
  'Last move as arrow': (board, on) => board.changeMoveHighlighting('arrow', on),
  'Pre-move as squares': (board, on) => board.changePreMoveHighlighting('square-colour', on),
  'Typed moves': (_, on) => document.body.classList.toggle('ov-voiceover', on),
  // The board starts with its sounds disabled by attribute, which agrees with a checkbox that is
  // off at first.
  Sounds: (board, on) => board.changeBoardSounds(on),
};

/** Shows a board with its move list and controls, on which every way to enter a move or a mark can be tried. */
export function show(page: Element): void {
  const section = addSection(
    page,
    'Board',
    html`<div class="gallery-board"><move-list data-id="gallery"></move-list>
      <chess-board data-id="gallery" disable-sound="true" pre-moving="true" allowdrawing="true"></chess-board>
      <board-controls data-id="gallery"></board-controls></div>`,
  );
  const board = section.querySelector('chess-board') as ChessBoard;
  showGame(board);
  // These two buttons come on top of the standard controls, placed relative to the one named
  // "analyse".
  (section.querySelector('board-controls') as BoardControls).addButtons({
    after: 'analyse',
    buttons: [
      { name: 'draw', labelAsIcon: true, label: '½', title: 'Draw' },
      { name: 'resign', svgIcon: 'resign', title: 'Resign', confirmable: true },
    ],
  });
  addChoices(page, board);
}

function showGame(board: ChessBoard): void {
  // Only the first game of the text is taken. If the parser finds none, the board keeps its
  // position.
  const [game] = new PgnParser().parsePGN(GAME).pgnGames;
  if (game) board.setFromGame(game);
  board.moveList?.jumpToBeginning(); // a game comes with its cursor at the end
}

function addChoices(page: Element, board: ChessBoard): void {
  const section = addSection(
    page,
    'Try',
    html`<div class="row">${Object.keys(ACTIONS).map((label) => ButtonElement.create({ label, raised: true }))}</div>
      <div class="row">${Object.keys(SWITCHES).map((label) => CheckboxElement.create({ label }))}</div>
      <p>A move of the side that is not to move is a pre-move; a step forward answers it. Draw with a finger that first
      rests on an empty square, or with the mouse's second button, and Shift or Ctrl for other colours.
      "?" lists the keys.</p>`,
  );
  const buttons = section.querySelectorAll('ov-button');
  // Keys and values of an object come in the same order, so "Flip", the third key, is button 2 and
  // gets the third function.
  Object.values(ACTIONS).forEach((act, i) => {
    buttons[i]?.addEventListener('tap', () => act(board));
  });
  const boxes = section.querySelectorAll('ov-checkbox');
  Object.values(SWITCHES).forEach((change, i) => {
    // The state is read from the inner input at the time of the event. If there is no input, the
    // switch counts as off.
    boxes[i]?.addEventListener('change', () => change(board, boxes[i]?.querySelector('input')?.checked ?? false));
  });
}
