/*
 * Shows a PGN viewer with an annotated game, and a button that replaces this game by one the user
 * pastes. The button opens a dialog, whose action reads the text field and hands the text to the
 * same viewer.
 */
import '../../src/board/viewer/pgn-viewer.ts';
import type { PGNViewer } from '../../src/board/viewer/pgn-viewer.ts';
import { html } from '../../src/foundation/markup.ts';
import { chunks } from '../../src/ui/chunks.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { DialogElement } from '../../src/ui/notices/dialog.ts';
import { addSection } from './section.ts';

const GAME = `[White "Guest"] [Black "Hosts"] [Result "*"]

1. e4 e5 2. Nf3 d6 {Solid, but it shuts in the dark-squared bishop.} 3. d4 Bg4 4. dxe5 Bxf3 5. Qxf3 dxe5 *`;

function askForPgn(viewer: PGNViewer): void {
  const dialog = DialogElement.create({
    title: 'Open PGN',
    formJson: { children: [{ type: 'TextField', fieldType: 'textarea', name: 'pgn', label: 'Text to open' }] },
    buttons: [
      {
        label: 'Open',
        // The text is read before the dialog closes, and a missing field counts as an empty text.
        action: () => {
          viewer.setupFromPGN(String(dialog.getFormJSON().pgn ?? ''));
          dialog.close();
        },
      },
    ],
  });
}

/** Shows a game that can be annotated by the board's menu, by a long press on a move, or by a tap on a comment. */
export function show(page: Element): void {
  // The function delays the import until the chunk is asked for. It is registered before the
  // viewer's markup is added.
  chunks.set('annotation-panel', () => import('../../src/board/annotation/annotation-panel.ts'));
  const section = addSection(
    page,
    'Annotation',
    html`<pgn-viewer board-allowdrawing="true" board-enable-markers="true" board-disable-sound="true" move-list-useFigurineNotation="true">${GAME}</pgn-viewer>
    ${ButtonElement.create({ label: 'Open PGN', raised: true })}`,
  );
  const viewer = section.querySelector('pgn-viewer') as PGNViewer;
  // The button is found by its place: it must stay the last element of the section's markup.
  section.lastElementChild?.addEventListener('click', () => askForPgn(viewer));
}
