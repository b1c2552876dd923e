import type { PgnGame } from '../../chess/pgn-game.ts';
import type { EventAggregator } from '../../foundation/events.ts';
import { listen } from '../../foundation/lifetime.ts';
import { withFeature } from '../chunks.ts';
import type { ChessBoard } from '../view/chess-board.ts';

/** What a viewer asks of the element `analysis-panel`. */
export interface ViewerAnalysisPanel
  extends Element,
    EventAggregator<{ gameAnalysisComplete: { analysis: unknown; difficulty: unknown } }> {
  setParentBoard(board: ChessBoard): void;
  requestFullGameAnalysis(lalgMoves: string[], startFen: string): void;
}

/** What a viewer asks of the element `eval-graph`. */
export interface ViewerEvalGraph extends Element {
  setParentBoard(board: ChessBoard): void;
  showEvalGraphFromAnalysis(analysis: unknown, difficulty: unknown, nags: unknown): void;
}

interface Viewer {
  board: ChessBoard;
  games: PgnGame[];
  currentGame: PgnGame | undefined;
  analysisPanel: ViewerAnalysisPanel | undefined;
  evalGraph: ViewerEvalGraph | undefined;
  showGame(index: number): void;
  setGameAnalysis(analysis: unknown, difficulty: unknown): void;
}

/** Has a viewer's games analysed by its engine panel, one after the other, and takes the results to its graph. */
export class ViewerAnalysis {
  /** The game to which the next result belongs. */
  game: PgnGame | undefined;
  private readonly _viewer: Viewer;
  private readonly _life: AbortSignal;
  /** The index of the game to analyse next; 0 for none. */
  private _pending = 0;

  /** It works until `life` ends. */
  constructor(viewer: Viewer, life: AbortSignal) {
    this._viewer = viewer;
    this._life = life;
  }

  /** Introduces panel and graph to the board. */
  join(): void {
    const { board, analysisPanel, evalGraph } = this._viewer;
    this._use(analysisPanel, (panel) => {
      panel.setParentBoard(board);
      listen(
        panel,
        'gameAnalysisComplete',
        (result) => this._completed(result.analysis, result.difficulty),
        this._life,
      );
    });
    this._use(evalGraph, (graph) => graph.setParentBoard(board));
  }

  /** Analyses the first game, which is the one shown, and with `all` the others after it. */
  start(all: boolean): void {
    this._pending = all ? 1 : 0;
    this._request();
  }

  /** Goes on to no further game. */
  stop(): void {
    this._pending = 0;
  }

  /** Keeps an analysis with its game, and draws it if that is the one shown. */
  store(analysis: unknown, difficulty: unknown, nags: unknown): void {
    const { currentGame, evalGraph } = this._viewer;
    if (!this.game) return;
    this.game.analysis = analysis;
    if (this.game !== currentGame) return;
    this._use(evalGraph, (graph) => graph.showEvalGraphFromAnalysis(analysis, difficulty, nags));
  }

  private _request(): void {
    const { board, currentGame: game, analysisPanel } = this._viewer;
    const moves = board.getMoveList()?.getLalgArray() ?? [];
    this.game = game;
    if (game) this._use(analysisPanel, (panel) => panel.requestFullGameAnalysis(moves, game.startFen));
  }

  private _completed(analysis: unknown, difficulty: unknown): void {
    this._viewer.setGameAnalysis(analysis, difficulty);
    if (this._pending === 0 || this._pending >= this._viewer.games.length) return;
    this._viewer.showGame(this._pending++);
    this._request();
  }

  /** The code of panel and graph may still be on its way. */
  private _use<Part extends Element>(part: Part | undefined, use: (part: Part) => void): void {
    if (!part) return;
    withFeature(part.localName, () => {
      if (!this._life.aborted) use(part);
    });
  }
}
