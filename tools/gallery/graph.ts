/*
 * Shows three viewers with an evaluation graph, which differ in the analysis they are given. A
 * text file supplies both moves and evaluations, and the PGN is rebuilt from those moves, so game
 * and graph can't disagree.
 */
import '../../src/analysis/graph/eval-graph.ts';
import '../../src/board/viewer/pgn-viewer.ts';
import type { EvalGraph } from '../../src/analysis/graph/eval-graph.ts';
import type { PGNViewer } from '../../src/board/viewer/pgn-viewer.ts';
import type { PlyAnalysis } from '../../src/chess/engine-lines.ts';
import { MoveList } from '../../src/chess/move-list.ts';
import { normaliseAnalysis } from '../../src/chess/quality/normalise.ts';
import { seeded } from '../../src/chess/test-games.ts';
import { html } from '../../src/foundation/markup.ts';
import game from './analysed-game.txt?raw';
import { addSection } from './section.ts';

/** Shows a game with its analysis, one whose analysis is still to come, and one without any. */
export function show(page: Element): void {
  const { pgn, analysis, moves } = readAnalysedGame();
  const dice = seeded(3);
  // There is one time for each move. The product of two rolls makes most later times short and a
  // few very long.
  const thinkTimes = moves.map((_, i) => (i < 10 ? dice(6) : 2 + dice(12) * dice(12)));
  viewer(page, 'An analysed game').setupFromPGN(pgn, false, analysis, thinkTimes);
  const waiting = viewer(page, 'The engine is at work');
  waiting.setupFromPGN(pgn);
  (waiting.evalGraph as unknown as EvalGraph).showWaiting();
  viewer(page, 'Never analysed').setupFromPGN('1. e4 e5');
}

function viewer(page: Element, title: string): PGNViewer {
  const attributes = html`eval-graph="true" buttons-above-moves="true" move-list-folding="true" use-game-header="false"`;
  // The section holds the heading first and the viewer after it, so the last child is the viewer.
  return addSection(page, title, html`<pgn-viewer ${attributes}></pgn-viewer>`).lastElementChild as PGNViewer;
}

/** Each line of the file has a move and the engine's best lines, "35 e2e4 e7e5", with "#3" for a mate. */
function readAnalysedGame() {
  // The parts of a line are split at "|". From "e2e4 | 35 e7e5 | #-3 d8h4" come the move e2e4, a
  // score of 35 with the line e7e5, and a mate with the score -3 and the line d8h4.
  const analysis = game.split('\n').map((text): PlyAnalysis => {
    const [moveMade, ...lines] = text.split('|').map((part) => part.trim());
    const evals = lines.map((line) => {
      const [score = '', ...pv] = line.split(' ');
      return { isMate: score.startsWith('#'), score: Number(score.replace('#', '')), depth: 12, pv };
    });
    // An empty first part leaves `moveMade` out of the object altogether.
    return { ...(moveMade && { moveMade }), evals };
  });
  normaliseAnalysis(analysis);
  // Entries without a move add nothing, so `moves` can be shorter than `analysis`.
  const moves = analysis.flatMap(({ moveMade }) => moveMade ?? []);
  const list = new MoveList();
  list.setFromLalgArray(moves);
  return { pgn: list.toPGN(), analysis, moves };
}
