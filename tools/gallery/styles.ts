import '../../src/board/view/chess-board.ts';
import { BOARD_STYLES } from '../../src/board/view/board-styles.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { PIECE_STYLES } from '../../src/board/view/piece-styles.ts';
import { html } from '../../src/foundation/markup.ts';
import { addSection } from './section.ts';

const POSITION = 'r1bqk2r/pppp1ppp/2n2n2/2b1p3/2B1P3/2P2N2/PP1P1PPP/RNBQK2R w KQkq - 1 5';
const MARKS = { g8: 'ov-from-square', f6: 'ov-to-square', d2: 'ov-board-square-selected' };

function addBoards(page: Element, title: string, styles: readonly { name: string; label: string }[], option: string) {
  const boards = styles.map(
    ({ name, label }) => html`<figure><chess-board ${option}="${name}" fen="${POSITION}" never-active="true"
      disablePieceMovement="true" disable-sound="true"></chess-board><figcaption>${label}</figcaption></figure>`,
  );
  addSection(page, title, html`<div class="gallery-styles">${boards}</div>`);
}

/** Shows every style of pieces and of squares on a board of its own, with a last move and a selected square. */
export function show(page: Element): void {
  addBoards(page, 'Piece styles', PIECE_STYLES, 'pieceStyle');
  addBoards(page, 'Board styles', BOARD_STYLES, 'boardStyle');
  for (const board of page.querySelectorAll<ChessBoard>('chess-board')) {
    board.style.touchAction = 'auto'; // the boards fill the screen, and a finger has to scroll it
    for (const [square, mark] of Object.entries(MARKS)) {
      board.querySelector(`[data-square-id="${square}"]`)?.classList.add(mark);
    }
  }
}
