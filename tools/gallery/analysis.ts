/*
 * Puts a move list, a board, its controls and an analysis panel into one gallery section and loads
 * a short game. The first three share the data-id "analysis", while the panel gets its board by a
 * direct call. The session request is awaited first, so the panel isn't created before the service
 * has replied.
 */
import '../../src/analysis/panel/analysis-panel.ts';
import '../../src/board/controls/board-controls.ts';
import '../../src/board/notation/move-list.ts';
import '../../src/board/view/chess-board.ts';
import type { AnalysisPanel } from '../../src/analysis/panel/analysis-panel.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import { readGame } from '../../src/chess/test-games.ts';
import { html } from '../../src/foundation/markup.ts';
import { addSection } from './section.ts';

const GAME = '1. e4 e5 2. Nf3 d6 3. Bc4 Bg4 4. Nc3 g6 5. Nxe5 Bxd1 6. Bxf7+ Ke7 7. Nd5#';

/** Shows the engine panel below a board, with the engines of the local service. */
export async function show(page: Element): Promise<void> {
  await fetch('/api/get_mobile_load_data', { method: 'POST', body: '{}' }); // begins a guest's session
  const { lastElementChild: place } = addSection(
    page,
    'Engine panel',
    html`<div class="gallery-board"><move-list data-id="analysis"></move-list>
      <chess-board data-id="analysis" disable-sound="true"></chess-board>
      <board-controls data-id="analysis"></board-controls>
      <analysis-panel session-type="new" comp-think-time="1"></analysis-panel></div>`,
  );
  const board = place?.querySelector('chess-board') as ChessBoard;
  board.setFromGame(readGame(GAME));
  // The cursor goes back to the start, so that the game can be stepped through from its first
  // move.
  board.getMoveListDisplay()?.jumpToBeginning();
  place?.querySelector<AnalysisPanel>('analysis-panel')?.setParentBoard(board);
}
