import type { PlyAnalysis } from '../../chess/engine-lines.ts';
import { NULL_MOVE_TEXT } from '../../chess/notation/lalg.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { EventAggregator } from '../../foundation/events.ts';
import { listen } from '../../foundation/lifetime.ts';
import { withFeature } from '../../ui/chunks.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { PGNViewer } from './pgn-viewer.ts';

/** The part of the element `analysis-panel` that a viewer needs. */
export interface ViewerAnalysisPanel
  extends Element,
    EventAggregator<{
      gameAnalysisComplete: { analysis: readonly PlyAnalysis[]; difficulty: unknown };
      gameAnalysisFailed: object;
    }> {
  setParentBoard(board: ChessBoard): void;
  requestFullGameAnalysis(lalgMoves: string[], startFen: string): void;
}

/** The part of the element `eval-graph` that a viewer needs. */
export interface ViewerEvalGraph extends Element {
  setParentBoard(board: ChessBoard): void;
  showEvalGraphFromAnalysis(analysis: unknown, difficulty: unknown, nags: unknown): void;
  /** Shows whether the game on the board is being analysed. */
  showWaiting(isWaiting: boolean): void;
}

/** Lets a viewer's engine panel analyse its games one after the other, and shows the results in its graph. */
export class ViewerAnalysis {
  /** The game to which the next result belongs. */
  game: PgnGame | undefined;
  /** The arguments with which the graph can show a game again. */
  private readonly _results = new WeakMap<PgnGame, [analysis: unknown, difficulty: unknown, nags: unknown]>();
  private _isWaiting = false;
  private readonly _viewer: PGNViewer;
  private readonly _life: AbortSignal;
  /** The index of the game to analyse next; 0 for none. */
  private _pending = 0;

  /** Works until `life` ends. */
  constructor(viewer: PGNViewer, life: AbortSignal) {
    this._viewer = viewer;
    this._life = life;
  }

  /** Connects the panel and the graph with the board. */
  join(): void {
    const { board, analysisPanel, evalGraph } = this._viewer;
    this._use(analysisPanel, (panel) => {
      panel.setParentBoard(board);
      listen(panel, 'gameAnalysisComplete', (result) => this._completed(result), this._life);
      listen(panel, 'gameAnalysisFailed', () => this._failed(), this._life);
    });
    this._use(evalGraph, (graph) => graph.setParentBoard(board));
  }

  /** Analyses the first game, which is the one shown, and with `all` the others after it. */
  start(all: boolean): void {
    this._pending = all ? 1 : 0;
    this._request();
  }

  /** Analyses no further games. */
  stop(): void {
    this._pending = 0;
    this._isWaiting = false;
  }

  /** Stores an analysis for its game, and draws it if that game is shown. */
  store(analysis: unknown, difficulty: unknown, nags: unknown): void {
    if (!this.game) return;
    this.game.analysis = analysis;
    this._results.set(this.game, [analysis, difficulty, nags]);
    if (this.game === this._viewer.currentGame) this.showKnown();
  }

  /** Draws the analysis of the shown game, or tells that it is in progress. */
  showKnown(): void {
    this._use(this._viewer.evalGraph, (graph) => {
      const game = this._viewer.currentGame;
      const result = game && this._results.get(game);
      if (result) graph.showEvalGraphFromAnalysis(...result);
      else if (game === this.game) graph.showWaiting(this._isWaiting);
    });
  }

  private _request(): void {
    const { board, currentGame: game, analysisPanel } = this._viewer;
    if (!game || !analysisPanel) return;
    const moves = board.getMoveList()?.getLalgArray() ?? [];
    if (moves.includes(NULL_MOVE_TEXT)) {
      this._goOn(); // engines can't analyse a game with a null move
      return;
    }
    this.game = game;
    this._isWaiting = true;
    this._use(analysisPanel, (panel) => {
      if (game === this.game) panel.requestFullGameAnalysis(moves, game.startFen);
    });
    this.showKnown();
  }

  /** Called when an analysis has failed. If a result still arrives, it is used. */
  private _failed(): void {
    this._isWaiting = false;
    this.showKnown();
  }

  private _completed({ analysis, difficulty }: { analysis: readonly PlyAnalysis[]; difficulty: unknown }): void {
    // A result doesn't tell to which request it belongs. It may be a late one for another game.
    const moves = analysis.flatMap(({ moveMade }) => moveMade ?? []);
    if (String(moves) !== String(this.game?.moveList.getLalgArray())) return;
    this._isWaiting = false;
    this._viewer.setGameAnalysis(analysis, difficulty);
    this._goOn();
  }

  /** Continues with the next game, if it has to be analysed, too. */
  private _goOn(): void {
    if (this._pending === 0 || this._pending >= this._viewer.games.length) return;
    this._viewer.showGame(this._pending++);
    this._request();
  }

  /** Uses the panel or the graph as soon as its code has loaded. */
  private _use<Part extends Element>(part: Part | undefined, use: (part: Part) => void): void {
    if (!part) return;
    withFeature(part.localName, () => {
      if (!this._life.aborted) use(part);
    });
  }
}
