import { html } from '../../src/foundation/markup.ts';
import '../../src/board/controls/board-controls.ts';
import '../../src/board/notation/move-list.ts';
import '../../src/board/view/chess-board.ts';
import type { BoardControls } from '../../src/board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../src/board/notation/move-list.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { PgnParser } from '../../src/chess/pgn-parser.ts';
import { addSection } from './section.ts';

const GAME = `1. e4 {The best by test.} 1... e5 (1... c5 2. Nf3 d6) 2. Nf3 Nc6 3. Bb5 a6 4. Ba4 Nf6 5. O-O Be7
  6. Re1 b5 7. Bb3 d6 8. c3 O-O 9. h3 Nb8 10. d4 Nbd7 *`;

/** Shows a game on a board, with its move list and controls. */
export function show(page: Element): void {
  const section = addSection(
    page,
    'Board',
    html`<div class="gallery-board">
      <move-list data-id="gallery"></move-list><chess-board data-id="gallery" disable-sound="true"></chess-board>
      <board-controls data-id="gallery"></board-controls></div>`,
  );
  const [game] = new PgnParser().parsePGN(GAME).pgnGames;
  section.querySelector<ChessBoard>('chess-board')?.initFromFen(INITIAL_FEN);
  const list = section.querySelector('move-list') as MoveListDisplay;
  if (game) list.setFromGame(game);
  list.jumpToBeginning(); // a game comes with its cursor at the end
  (section.querySelector('board-controls') as BoardControls).addButtons({
    after: 'analyse',
    buttons: [
      { name: 'draw', labelAsIcon: true, label: '½', title: 'Draw' },
      { name: 'resign', svgIcon: 'resign', title: 'Resign', confirmable: true },
    ],
  });
}
