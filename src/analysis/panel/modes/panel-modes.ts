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

/** Who hears of the modes. */
interface Listener {
  /** A mode has begun or ended. */
  stateChanged(): void;
  opponentAnswered(moves: TacticMoves): void;
  /** Another screen waits long for its answer. */
  opponentIsLate(reason: string): void;
}

/**
 * What a panel can do with its engine. Each mode is an object of its own, and the engine has one search at a time: it
 * goes to the mode whose turn it is, after every change on the board and whenever a mode begins or ends. Live analysis
 * waits while another mode is on.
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
  /** One step through a game can change the board twice: only where it ends is worth a search. */
  private readonly _followSoon: () => void;
  private _isResting = false;

  /** They work until `life` ends. */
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

  /** A mode has begun or ended: its controls follow, and another mode may have the engine. */
  changed(): void {
    this._listener.stateChanged();
    this._followSoon();
  }

  /** Does the same for a mode that has ended, whose clock and lines come to rest. */
  ended(): void {
    this.figures.stop();
    this.lines.rows.settle();
    this.changed();
  }

  /** Starts live analysis, or ends what "Stop" stands for. */
  toggleAnalysis(): void {
    if (this.isAnalysing) this.stop();
    else if (this.play.isOn || this.opponent.isOn) this.live.wait();
    else this.live.start();
  }

  /** Lets the computer play the user, or ends that. */
  togglePlayAgainstUser(): void {
    this.annotation.end();
    if (this.play.isAgainstUser) this.play.end();
    else this.play.startAgainstUser();
  }

  /** Lets the computer play itself, or ends that. */
  togglePlayAgainstItself(): void {
    this.annotation.end();
    if (this.play.isAgainstItself) this.play.end();
    else this.play.startAgainstItself();
  }

  /** Annotates the game on the board, in place of everything else. */
  annotate(settings: AnnotationSettings): void {
    this.end();
    this.stop();
    if (this.board && !this.annotation.start(settings))
      snackbar.showToast(translate('There are no moves to annotate.'));
  }

  /** Ends the play against the user, else analysis and annotation. A computer that plays itself only moves at once. */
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

  /** Ends all modes but live analysis, which then goes on. */
  end(): void {
    this.play.end();
    this.annotation.end();
  }

  /** Ends everything: no engine works for this panel any more. */
  fail(): void {
    this.end();
    this.live.stop();
    if (this.engine.isSearching) this.engine.stop();
  }

  /** Stops the engine until `rest(false)`, when the mode whose turn it is goes on. Other screens keep their answers. */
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
