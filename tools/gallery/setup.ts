/*
 * Shows a board with its move list and controls, and adds a button that opens the set-up for the
 * current position. What the set-up hands back is written as text below the board. The loaders for
 * the set-up panel and the preferences are registered while the module loads, ahead of any click.
 */
import '../../src/board/controls/board-controls.ts';
import '../../src/board/view/chess-board.ts';
import { chunks } from '../../src/ui/chunks.ts';
import '../../src/board/notation/move-list.ts';
import type { BoardControls } from '../../src/board/controls/board-controls.ts';
import { openBoardSetup } from '../../src/board/setup/open-setup.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { html } from '../../src/foundation/markup.ts';
import { addSection } from './section.ts';

// The import stands inside a function, so the module is fetched when the loader is called and not
// at the start.
chunks.set('board-preferences', () => import('../../src/board/controls/board-preferences.ts'));
chunks.set('board-setup-panel', () => import('../../src/board/setup/board-setup-panel.ts'));

/** Shows a board whose controls open the set-up, and whose menu opens its preferences. */
export function show(page: Element): void {
  const section = addSection(
    page,
    'Set-up and preferences',
    html`<div class="gallery-board"><move-list data-id="setup" persistId="gallery"></move-list>
      <chess-board data-id="setup" persistId="gallery" disable-sound="true"></chess-board>
      <board-controls data-id="setup"></board-controls></div><p class="gallery-result">Nothing is set up yet.</p>`,
  );
  const board = section.querySelector('chess-board') as ChessBoard;
  // Replaces the previous message. A string passed to `replaceChildren` becomes plain text, not
  // markup.
  const tell = (text: string) => section.querySelector('.gallery-result')?.replaceChildren(text);
  // The position is read at each click, so the set-up starts from what the board shows then.
  const setUp = () =>
    openBoardSetup({
      parentBoard: board,
      fen: board.toFen(),
      usePositionCallback: tell,
      usePgnCallback: (game) => tell(game.getFilename()),
    });
  board.initFromFen(INITIAL_FEN);
  (section.querySelector('board-controls') as BoardControls).addButtons({
    buttons: [{ name: 'setup', icon: 'grid_on', title: 'Setup board', action: setUp }],
  });
}
