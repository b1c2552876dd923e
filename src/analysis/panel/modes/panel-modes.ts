import type { ChessBoard } from '../../../board/view/chess-board.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { batched } from '../../../foundation/util/timing.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import type { CloudEngine } from '../../engine/cloud-engine.ts';
import { LineView } from '../lines/line-view.ts';
import type { PanelOptions } from '../panel-options.ts';
import { AnnotationRun } from './annotation-run.ts';
import type { AnnotationSettings } from './annotation-settings.ts';
import { ComputerPlay } from './computer-play.ts';
import { LiveAnalysis } from './live-analysis.ts';
import { OpponentLines, type TacticMoves } from './opponent-lines.ts';
import { PanelEngine } from './panel-engine.ts';
import { PlayOutput } from './play-output.ts';
import { SearchFigures } from './search-figures.ts';

/** Called by the modes. */
interface Listener {
  /** A mode has started or ended. */
  stateChanged(): void;
  opponentAnswered(moves: TacticMoves): void;
  /** Another screen has to wait long for its lines. */
  opponentIsLate(reason: string): void;
}

/**
 * The modes in which a panel uses its engine. Each mode has its own class, but the engine has only one search at a
 * time. After every change on the board, and whenever a mode starts or ends, the mode whose turn it is gets the engine.
 * Live analysis waits while another mode is on.
 */
export class PanelModes {
  readonly options: PanelOptions;
  readonly lines: LineView;
  readonly figures: SearchFigures;
  readonly engine: PanelEngine;
  readonly live: LiveAnalysis;
  readonly annotation = new AnnotationRun(this);
  readonly play: ComputerPlay;
  readonly opponent: OpponentLines;
  private readonly _output: PlayOutput;
  private readonly _listener: Listener;
  /** Batched, because one step through a game can change the board twice. Only the last position is worth a search. */
  private readonly _followSoon: () => void;
  private _isResting = false;

  /** The modes work until `life` ends. */
  constructor(panel: Element, options: PanelOptions, client: CloudEngine, life: AbortSignal, listener: Listener) {
    this._followSoon = batched(() => this._follow(), life);
    this._listener = listener;
    this._output = new PlayOutput(panel);
    this.options = options;
    this.lines = new LineView(panel.querySelector('.ov-analysis-lines-out') as HTMLElement, life);
    this.lines.rows.reserve(options.multiPv);
    this.lines.showEmpty(options.multiPv);
    this.figures = new SearchFigures(panel, life);
    this.engine = new PanelEngine(client, life, {
      isSlow: (isConnected) => this._explainWait(isConnected),
      isHopeless: () => {
        this.fail();
        this.lines.showNotice(translate('The engine does not answer. Please try again.'));
      },
    });
    this.live = new LiveAnalysis(this, life);
    this.play = new ComputerPlay(this, this._output);
    this.opponent = new OpponentLines(this, (moves) => listener.opponentAnswered(moves));
  }

  /** The board that the panel follows. */
  get board(): ChessBoard | undefined {
    return this.lines.board;
  }

  /** The position on the board; without one, that of the last search. */
  get fen(): string {
    return this.board?.toFen() ?? this.engine.lastFen;
  }

  /** Whether "Stop" has something to stop. */
  get isAnalysing(): boolean {
    return this.live.isOn || this.annotation.isOn;
  }

  /** Call this when a mode has started or ended. Updates the controls, and lets the next mode use the engine. */
  changed(): void {
    this._listener.stateChanged();
    this._followSoon();
  }

  /** Call this instead of `changed` when a mode has ended. Also stops the clock and removes old lines. */
  ended(): void {
    this.figures.stop();
    this.lines.rows.settle();
    this.changed();
  }

  /** Whether the computer plays itself, and nobody else may move. Out of sight it rests, and the user may. */
  get playsItself(): boolean {
    return this.play.isAgainstItself && !this._isResting;
  }

  /** Starts live analysis. If "Stop" is shown, does that. */
  toggleAnalysis(): void {
    if (this.isAnalysing) this.stop();
    else if (this.play.isOn || this.opponent.isOn) this.live.wait();
    else this.live.start();
  }

  /** Lets the computer play the user, or ends that. */
  togglePlayAgainstUser(): void {
    if (this.play.isAgainstUser) this.play.end();
    else this.play.startAgainstUser();
  }

  /** Lets the computer play itself, or ends that. */
  togglePlayAgainstItself(): void {
    if (this.play.isAgainstItself) this.play.end();
    else this.play.startAgainstItself();
  }

  /** Annotates the game on the board, and ends all other modes. */
  annotate(settings: AnnotationSettings): void {
    this.board?.beginTask(() => this.annotation.end());
    this.stop();
    if (this.board && !this.annotation.start(settings))
      snackbar.showToast(translate('There are no moves to annotate.'));
  }

  /**
   * Ends play against the user, or an annotation, or live analysis. A computer that plays itself only moves at once.
   */
  stop(): void {
    if (this.play.isAgainstUser) this.play.end();
    else if (this.annotation.isOn) this.annotation.end();
    else {
      this.live.stop();
      if (this.opponent.isOn) this.opponent.cutShort();
      else if (this.play.isOn) this.engine.cutShort();
      else this.engine.stop();
    }
  }

  /** Ends all modes and the search. */
  fail(): void {
    this.play.end();
    this.annotation.end();
    this.live.stop();
    if (this.engine.isSearching) this.engine.stop();
  }

  /**
   * Stops the engine until `rest(false)`. Then the mode whose turn it is continues. Other screens keep their searches.
   */
  rest(isResting: boolean): void {
    if (isResting === this._isResting) return;
    this._isResting = isResting;
    if (!isResting) this.changed();
    else if (this.engine.isSearching && !this.opponent.isOn) this.engine.stop();
  }

  private _follow(): void {
    this.lines.leaveOldGame();
    if (this.opponent.isOn || this._isResting) return;
    if (this.annotation.isOn) this.annotation.follow();
    else if (this.play.isOn) this.play.follow();
    else this.live.follow();
  }

  private _explainWait(isConnected: boolean): void {
    const reason = isConnected ? translate('Waiting for the engine') : translate('Waiting for a connection');
    if (this.opponent.isOn) this._listener.opponentIsLate(reason);
    else if (this.play.isAgainstUser) this._output.showThinking(reason);
    else this.lines.rows.showWaiting(reason);
  }
}
