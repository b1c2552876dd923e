import { BoardState } from '../../../chess/board-state.ts';
import { onEnd } from '../../../foundation/lifetime.ts';
import type { BestMove } from '../../engine/uci-line.ts';
import type { LinePlace } from '../lines/line-view.ts';
import { playBestMove } from './best-move.ts';
import type { Search } from './panel-engine.ts';
import type { PanelModes } from './panel-modes.ts';

/** If the next step comes earlier, the user is only passing through the game. A held button steps every 100 ms. */
const REST_MS = 200;

/** Searches the position on the board without a limit, and follows the board. */
export class LiveAnalysis {
  /** Whether the user wants live analysis. It stays true while another mode uses the engine. */
  isOn = false;
  /** Whether the engine stays with its position when the board changes. */
  isLocked = false;
  private readonly _panel: PanelModes;
  private _fen = '';
  /** Undefined if the game is over at that position. */
  private _search: Search | undefined;
  private _place: LinePlace = {};
  private _playsBest = false;
  /** Runs from each step until the user rests at a position. */
  private _rest: ReturnType<typeof setTimeout> | undefined;

  /** Follows the board until `life` ends. */
  constructor(panel: PanelModes, life: AbortSignal) {
    this._panel = panel;
    onEnd(life, () => clearTimeout(this._rest));
  }

  /** Starts a search in the position that the board shows. */
  start(): void {
    const { fen, figures, engine, lines, options } = this._panel;
    const position = new BoardState(fen);
    const moves = position.getCandidateMoves().length;
    this.isOn = true;
    this._playsBest = false;
    this._fen = fen;
    this._findPlace();
    figures.start();
    if (moves > 0) {
      this._search = {
        fen,
        engine: options.currentEngine,
        searchParams: { multipv: options.multiPv, threads: options.threads },
        isEndless: true,
        onLine: (line) => lines.show(line, this._place),
        onBest: (best) => this._ended(best),
      };
      engine.ask(this._search);
      lines.begin(options.multiPv, moves);
    } else {
      this._search = undefined;
      engine.stop();
      figures.stop();
      lines.showEnd(position);
    }
    this._panel.changed();
  }

  /** Call this when the board has changed, or when another mode has released the engine. */
  follow(): void {
    if (!this.isOn) return;
    const { engine, fen, lines } = this._panel;
    const isBusy = engine.isAt(this._search);
    if (isBusy && this.isLocked) return;
    if (this._fen !== fen || (this._search && !isBusy)) this._goAlong();
    else {
      // The same position, reached by other moves or in a changed game. The search goes on.
      this._findPlace();
      lines.drawArrows();
    }
  }

  /** Begins as soon as the engine is free. */
  wait(): void {
    this.isOn = true;
    this._panel.changed();
  }

  /** Starts again with changed options, if the engine is busy with this search. */
  restart(): void {
    const { engine } = this._panel;
    if (!engine.isAt(this._search)) return;
    engine.stop();
    this.start();
  }

  toggleLock(): void {
    this.isLocked = !this.isLocked;
    this._panel.changed();
  }

  stop(): void {
    if (!this.isOn) return;
    this.isOn = false;
    this._panel.ended();
  }

  /** Plays the best move found so far, and continues after it. Returns false if there is no search. */
  playBest(): boolean {
    if (!this._panel.engine.isAt(this._search)) return false;
    this._playsBest = true;
    this._panel.engine.cutShort();
    return true;
  }

  /** Starts a search at once after a first step, but not at positions that the user only passes. */
  private _goAlong(): void {
    const { engine, lines, options } = this._panel;
    const isPassing = this._rest !== undefined;
    clearTimeout(this._rest);
    this._rest = setTimeout(() => {
      this._rest = undefined;
      if (isPassing) this._panel.changed();
    }, REST_MS);
    if (!isPassing) this.start();
    else if (engine.isAt(this._search)) {
      engine.stop();
      lines.begin(options.multiPv);
    }
  }

  private _ended(best: BestMove): void {
    if (this._playsBest) {
      playBestMove(this._panel.board, best);
      this.start();
    } else this.stop(); // the user has stopped all engines, perhaps on another device
  }

  private _findPlace(): void {
    const next = this._panel.board?.getCurrentMove() ?? undefined;
    this._place = { after: next?.prev, next };
  }
}
