/*
 * Shows the game viewer in the gallery with two games, inside a rendered comment and with a faulty
 * text, and then a game header on its own. The texts are constants, and the first game serves both
 * a viewer and the header.
 */
import '../../src/board/viewer/pgn-viewer.ts';
import { MarkdownRenderer } from '../../src/board/markdown/markdown-renderer.ts';
import type { GameHeader } from '../../src/board/viewer/game-header.ts';
import { readGame } from '../../src/chess/test-games.ts';
import { html } from '../../src/foundation/markup.ts';
import { addSection } from './section.ts';

const FIRST = `[Event "Club championship"] [Site "Town hall"] [Date "2024.03.09"] [Round "4"] [ECO "C41"]
[White "O'Brien, Ann"] [WhiteElo "1840"] [Black "Berg, Tom"] [BlackElo "1795"] [Result "1-0"]

1. e4 e5 2. Nf3 d6 3. Bc4 Bg4 4. Nc3 g6? {Too slow. [moves]1. e4 e5 2. Nf3 d6 3. d4[/moves] is the main line.}
(4... Nf6) 5. Nxe5! Bxd1 6. Bxf7+ Ke7 7. Nd5# 1-0`;

/**
 * Has fewer tags than the first game, with no event, date or ratings, so the page shows both
 * cases.
 */
const SECOND = '[White "Berg, Tom"] [Black "Novak, Eva"] [Result "0-1"]\n\n1. f3 e5 2. g4?? Qh4# 0-1';

/**
 * The answer is Ra8, as Black's own pawns shut the king in.
 */
const COMMENT = 'White mates in one: [fen]6k1/5ppp/8/8/8/8/8/R3K3 w - - 0 1[/fen] Do you see it?';

/** Shows viewers as screens and comments use them, and a header that can be edited. */
export function show(page: Element): void {
  addSection(page, 'Two games', html`<pgn-viewer>${FIRST}\n\n${SECOND}</pgn-viewer>`);
  addSection(page, 'In a comment', new MarkdownRenderer().render(COMMENT));
  // The brace opens a comment that nothing closes, which is the error to be shown.
  addSection(page, 'A text with an error', html`<pgn-viewer board-size="200px">1. e4 {never closed</pgn-viewer>`);
  const header = addSection(page, 'Header', html`<game-header can-edit></game-header>`).lastElementChild as GameHeader;
  // The header is in the page before it has a game, so it is rendered again once the game is set.
  header.game = readGame(FIRST);
  header.render();
}
