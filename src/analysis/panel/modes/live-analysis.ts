import { BoardState } from '../../../chess/board-state.ts';
import { onEnd } from '../../../foundation/lifetime.ts';
import type { BestMove } from '../../engine/uci-line.ts';
import type { LinePlace } from '../lines/line-view.ts';
import { playBestMove } from './best-move.ts';
import type { Search } from './panel-engine.ts';
import type { PanelModes } from './panel-modes.ts';

/** Milliseconds. A player who steps on sooner is on his way through the game; a held button takes 100 for a step. */
const REST_MS = 200;

/** Searches the position on the board without end, and goes with the board. */
export class LiveAnalysis {
  /** Set while the player wants it, also while another mode has the engine. */
  isOn = false;
  /** The engine stays with its position, wherever the board goes. */
  isLocked = false;
  private readonly _panel: PanelModes;
  private _fen = '';
  /** Nothing while the game is over at that position. */
  private _search: Search | undefined;
  private _place: LinePlace = {};
  private _playsBest = false;
  /** Runs from each step until the player has come to rest. */
  private _rest: ReturnType<typeof setTimeout> | undefined;

  /** It follows the board until `life` ends. */
  constructor(panel: PanelModes, life: AbortSignal) {
    this._panel = panel;
    onEnd(life, () => clearTimeout(this._rest));
  }

  /** Begins at the position that the board shows. */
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

  /** The board has changed, or another mode has let go of the engine. */
  follow(): void {
    if (!this.isOn) return;
    const { engine, fen, lines } = this._panel;
    const isBusy = engine.isAt(this._search);
    if (isBusy && this.isLocked) return;
    if (this._fen !== fen || (this._search && !isBusy)) this._goAlong();
    else {
      // The same position, reached in another way or in a changed game: the search goes on.
      this._findPlace();
      lines.drawArrows();
    }
  }

  /** Begins as soon as the engine is free. */
  wait(): void {
    this.isOn = true;
    this._panel.changed();
  }

  /** Begins anew with other options, if it has the engine. */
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

  /** Plays the best move that has been found so far, and goes on from there. False without a search. */
  playBest(): boolean {
    if (!this._panel.engine.isAt(this._search)) return false;
    this._playsBest = true;
    this._panel.engine.cutShort();
    return true;
  }

  /** Begins at once after a first step, but not at the positions that the player only passes. */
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
    } else this.stop(); // the player has stopped all his engines, perhaps elsewhere
  }

  private _findPlace(): void {
    const next = this._panel.board?.getCurrentMove() ?? undefined;
    this._place = { after: next?.prev, next };
  }
}
