import { BoardState } from '../../../chess/board-state.ts';
import { type Colour, opponentOf } from '../../../chess/piece.ts';
import type { BestMove, EngineLine } from '../../engine/uci-line.ts';
import { describeEnd } from '../lines/game-end.ts';
import { playBestMove } from './best-move.ts';
import type { Search } from './panel-engine.ts';
import type { PanelModes } from './panel-modes.ts';
import type { PlayOutput } from './play-output.ts';
import { WholeMoves } from './whole-moves.ts';

/** After this many half-moves without a capture or a pawn move, the game is drawn. */
const FIFTY_MOVES = 100;

/** Lets the computer play: one side against the user, or both sides. */
export class ComputerPlay {
  /** Seconds for each move. */
  thinkTime = 5;
  readonly steps = new WholeMoves();
  private readonly _panel: PanelModes;
  private readonly _output: PlayOutput;
  private _side: Colour | 'both' | undefined;
  private _search: Search | undefined;

  constructor(panel: PanelModes, output: PlayOutput) {
    this._panel = panel;
    this._output = output;
  }

  get isOn(): boolean {
    return this._side !== undefined;
  }

  get isAgainstUser(): boolean {
    return this.isOn && !this.isAgainstItself;
  }

  get isAgainstItself(): boolean {
    return this._side === 'both';
  }

  /** The user gets the side to move, which is turned to the bottom of the board. */
  startAgainstUser(): void {
    const { board, fen, lines } = this._panel;
    board?.beginTask(() => this.end());
    const { toMove } = new BoardState(fen);
    this._side = opponentOf(toMove);
    lines.clear();
    lines.clearArrows();
    board?.setColourToBottom(toMove);
    this._output.open(toMove);
    this._panel.changed();
  }

  startAgainstItself(): void {
    this._panel.board?.beginTask(() => this.end());
    this._side = 'both';
    this._panel.lines.clearArrows();
    this._panel.figures.start();
    this._panel.changed();
  }

  /** Whether it is the computer's turn in a game with the user, who then can't move. */
  refusesMoves(): boolean {
    return this.isOn && this._side === this._panel.board?.toMove();
  }

  /** Call this when the board has changed. Starts the computer's search, or shows that it is the user's turn. */
  follow(): void {
    const { board, engine, fen } = this._panel;
    const position = new BoardState(fen);
    const canMove = position.getCandidateMoves(position.toMove, true).length > 0;
    const isOurs = this.isAgainstItself || this._side === position.toMove;
    if (this.steps.complete(board, isOurs)) return; // this has changed the board again
    if (!isOurs) {
      if (engine.isSearching) engine.stop();
      this._output.showTurn(canMove ? undefined : describeEnd(position));
    } else if (!canMove || (this.isAgainstItself && position.halfMoveNumber >= FIFTY_MOVES)) {
      this.end();
      this._panel.lines.showEnd(position);
    } else if (!engine.isAt(this._search) || this._search?.fen !== fen) this._ask(fen);
  }

  end(): void {
    if (!this.isOn) return;
    this._side = undefined;
    this._panel.engine.stop();
    this._output.close();
    this._panel.ended();
  }

  private _ask(fen: string): void {
    const { engine, lines, options } = this._panel;
    this._search = {
      fen,
      engine: options.currentEngine,
      searchParams: { movetime: this.thinkTime, multipv: 1 },
      onLine: (line) => this._showLine(line),
      onBest: (best) => this._play(best),
    };
    engine.ask(this._search);
    if (this.isAgainstUser) this._output.showThinking();
    else lines.begin(1);
  }

  private _showLine(line: EngineLine): void {
    const { lines } = this._panel;
    if (this.isAgainstItself) lines.show(line);
    else if (line.multiPv === 1) this._output.showScore(lines.renderer.scoreText(line, true), line.depth);
  }

  private _play(best: BestMove): void {
    // If the board still shows the same position, the engine was stopped before it could find a move.
    if (!playBestMove(this._panel.board, best) && best.fen === this._panel.fen) this.end();
    else this._panel.changed();
  }
}
