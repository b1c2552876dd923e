/*
 * Shows a richly annotated game in a move list, a board and its controls, which carry the same
 * `data-id`. One table supplies both the labels of the buttons and the functions behind them,
 * paired by position. The game is given to the board, while the commands work on the move list.
 */
import '../../src/board/controls/board-controls.ts';
import '../../src/board/notation/move-list.ts';
import '../../src/board/view/chess-board.ts';
import type { MoveListDisplay } from '../../src/board/notation/move-list.ts';
import { annotatedGame } from '../../src/board/notation/test-annotated-game.ts';
import type { ChessBoard } from '../../src/board/view/chess-board.ts';
import type { PlyAnalysis } from '../../src/chess/engine-lines.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { readGame, readMoves } from '../../src/chess/test-games.ts';
import { html } from '../../src/foundation/markup.ts';
import { ButtonElement } from '../../src/ui/controls/button.ts';
import { addSection } from './section.ts';

/**
 * `String.raw` keeps the backslashes of \Qd7 and \Qf6, which a plain template would drop. The line
 * breaks and the blank line inside the last comment are part of the text too, since they form its
 * list.
 */
const GAME = String.raw`[Event "Evening game"] [Date "1858.??.??"] [White "Guest"] [Black "Hosts"] [Result "1-0"]

{A lesson in **development**.} 1. e4 e5 2. Nf3 d6 {Solid, but it shuts in the dark-squared bishop.} 3. d4 Bg4?!
(3... exd4 4. Nxd4 $14 Nf6 5. Nc3) (3... Nd7!? {keeps the centre.} 4. Bc4 c6 5. O-O (5. dxe5 dxe5 6. Ng5 (6. O-O Be7) Nh6))
4. dxe5 Bxf3 5. Qxf3 dxe5 6. Bc4 Nf6? {Walks into a double attack. Only \Qd7 or \Qf6 hold.} (6... Qf6 7. Qb3 $16 b6 8. Nc3)
7. Qb3! {[%cal Rb3b7,Rc4f7][%csl Rf7,Rb7] Two pawns hang. #} Qe7 8. Nc3 ({The greedy way is} 8. Qxb7 Qb4+ 9. Qxb4 Bxb4+ $16)
c6 9. Bg5 b5 10. Nxb5!! cxb5 11. Bxb5+ Nbd7 12. O-O-O Rd8 13. Rxd7 Rxd7 ({[%fmt lower-alpha-list]} 13... Nxd7 14. Bxe7)
({[%fmt lower-alpha-list]} 13... Qxd7 14. Bxd7+ $18) 14. Rd1 Qe6 15. Bxd7+ Nxd7 16. Qb8+!! {[#] Every piece has had its say:

- the rooks opened the file,
- the bishop holds *d8*.} Nxb8 17. Rd8# 1-0`;

/** An engine's analysis of Black's ninth move. */
const ANALYSIS: PlyAnalysis[] = Array.from({ length: 17 }, (): PlyAnalysis => ({ evals: [] })).concat({
  evals: [
    { isMate: false, score: -150, pv: ['e7c7', 'e1c1', 'f8c5'] },
    { isMate: false, score: -420, pv: ['b7b5', 'c3b5'] },
  ],
});

/**
 * The keys become the button labels, and `show` matches the functions to the buttons by index. A
 * new entry therefore needs no change elsewhere.
 */
const COMMANDS: Record<string, (list: MoveListDisplay) => void> = {
  // Switches between two styles: 'indented' becomes 'twocolumn', and whatever else is set becomes
  // 'indented'.
  Style: (list) => list.changeMoveListStyle(list.getMoveListStyle() === 'indented' ? 'twocolumn' : 'indented'),
  Fold: (list) => list.toggleFolding(),
  'Insert line': (list) => list.insertMoveSequenceAtIndex(readMoves('1. c4 e5 2. g3').getFirstMove(), firstId(list)),
  // The evaluations have to be filled in before the list can annotate from them. The filled entry
  // stands at index 17 after 17 empty ones, which is the 18th half move, 9...b5. Its second line
  // starts with that move at -420, against -150 for e7c7. These lines are written as squares,
  // hence the parser with `parseLalg`.
  Analysis: (list) => {
    list.moveList.fillEvalsFromAnalysis(ANALYSIS);
    list.annotateGameFromEvals(new PgnParser({ parseLalg: true }));
  },
  PGN: (list) => list.showPGN(),
  'Long game': (list) => {
    // This replaces the annotated game for the other buttons too, as they work on whatever the
    // list holds at the time.
    list.setFromMoveList(annotatedGame(800));
    list.jumpToBeginning();
  },
};

/**
 * Looked up at each click, because 'Long game' puts another game with its own first move into the
 * list. `COMMANDS` can refer to it before this line, since its functions run after the module has
 * loaded.
 */
const firstId = (list: MoveListDisplay) => list.moveList.getFirstMove().id;

/** Shows a game with many annotations. Buttons do with its move list what screens do. */
export function show(page: Element): void {
  const section = addSection(
    page,
    'Notation',
    html`<div class="row">${Object.keys(COMMANDS).map((label) => ButtonElement.create({ label, raised: true }))}</div>
    <div class="gallery-board gallery-notation">
      <move-list data-id="gallery" useFigurineNotation="true"></move-list>
      <chess-board data-id="gallery" disable-sound="true"></chess-board>
      <board-controls data-id="gallery"></board-controls></div>`,
  );
  const list = section.querySelector('move-list') as MoveListDisplay;
  section.querySelector<ChessBoard>('chess-board')?.setFromGame(readGame(GAME));
  list.jumpToBeginning();
  // The row has one child for each key, in the order of the keys, so index `i` finds the button
  // that belongs to `run`.
  const buttons = section.querySelectorAll('.row > *');
  Object.values(COMMANDS).forEach((run, i) => {
    buttons[i]?.addEventListener('click', () => run(list));
  });
}
