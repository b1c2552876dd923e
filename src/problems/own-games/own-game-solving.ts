import { BoardState } from '../../chess/board-state.ts';
import { type AnalysedLine, makeEvalFromNextEval } from '../../chess/engine-lines.ts';
import { Move } from '../../chess/move.ts';
import { compareEvals } from '../../chess/quality/compare.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import type { Attempt } from '../screen/attempt.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import type { ScreenView } from '../screen/screen-view.ts';
import type { HiddenEngine } from './hidden-engine.ts';
import { judgeLine, type LineVerdict } from './line-verdict.ts';
import { type Beginning, isOnlyMove, positionsOf, progressOf } from './progress.ts';
import { showJudgedLines } from './solution-lines.ts';

/** The time until an engine that was interrupted is asked again. */
const RETRY_MS = 5000;

type Lines = readonly AnalysedLine[];

/** What `OwnGameSolving` needs from its screen. */
interface SolvingScreen {
  solved(): void;
  failed(move: Move): void;
}

/**
 * One attempt at a problem from the user's own games. An engine judges each move and gives the opponent's replies. If
 * the user moves before the engine's lines arrive, the move waits for them on the board.
 */
export class OwnGameSolving {
  private readonly _context: ScreenContext;
  private readonly _view: ScreenView;
  private readonly _attempt: Attempt;
  private readonly _engine: HiddenEngine;
  private readonly _screen: SolvingScreen;
  private readonly _beginning: Beginning;
  /** The engine's lines for the position in which the user is to move. Undefined while they are pending. */
  private _lines: Lines | undefined;
  /** The lines by which each of the solver's moves was judged. */
  private readonly _judged = new Map<Move, Lines>();
  /** Whether the user has given up, and the solution is waiting for the engine. */
  private _isSolutionDue = false;

  /** Call the constructor when the opening move has been played. */
  constructor(context: ScreenContext, engine: HiddenEngine, screen: SolvingScreen) {
    this._context = context;
    this._view = context.view;
    this._attempt = context.attempt;
    this._engine = engine;
    this._screen = screen;
    this._beginning = {
      officers: this._view.board.getBoardState().getMaterialBalanceNoPawns(),
      isMate: Boolean(this._attempt.record.from_user_game_best_mate),
    };
    this._attempt.lastPlayed = this._lastShown;
    this._beginTurn();
  }

  private get _lastShown(): Move | undefined {
    return this._view.moveList.moveList.getCurrentMove().prev;
  }

  /** Judges a move that the solver has made, as soon as the engine's lines are there. */
  moved(): void {
    const move = this._lastShown;
    if (!this._attempt.isActive || !move) return;
    this._attempt.lastPlayed = move;
    this._attempt.noteMove();
    this._view.clearResult();
    // A mate needs no engine.
    if (this._lines || endOfGame(move)?.isMate) this._judge(move);
    else this._view.bar.spin(true);
  }

  /** Asks for the engine's lines while the user thinks. */
  private _beginTurn(): void {
    const before = this._attempt.lastPlayed;
    const fen = this._view.board.toFen();
    this._lines = undefined;
    this._ask(fen, (lines) => {
      this._lines = lines;
      const { lastPlayed: move, isActive } = this._attempt;
      if (this._isSolutionDue) this.showSolution();
      else if (isActive && move && move !== before) {
        this._view.bar.spin(false);
        this._judge(move);
      } else if (isActive) this._lookAhead(fen, lines);
    });
  }

  /**
   * Prepares the engine for the position after the best move and its reply, so that users who find it need not wait.
   */
  private _lookAhead(fen: string, [best]: Lines = []): void {
    const [, afterReply] = positionsOf(new BoardState(fen), best?.pv.slice(0, 2) ?? []);
    if (afterReply) this._engine.prepare(afterReply.toFen());
  }

  /** Asks about the position after a move on the board. Shows the spinner, because the user has to wait. */
  private _weigh(fen: string, take: (lines: Lines) => void): void {
    this._view.bar.spin(true);
    this._ask(fen, (lines) => {
      if (!this._attempt.isActive) return;
      this._view.bar.spin(false);
      take(lines);
    });
  }

  /** Asks the engine, and asks again if it was interrupted. After the attempt, `take` gets an empty list instead. */
  private _ask(fen: string, take: (lines: Lines) => void, pause = 0): void {
    const answered = (lines: Lines) => {
      if (lines.length === 0 && this._attempt.isActive) this._ask(fen, take, RETRY_MS);
      else take(lines);
    };
    this._engine.ask(fen, answered, pause);
  }

  private _judge(move: Move): void {
    const lalg = move.toLALG();
    const end = endOfGame(move);
    if (end) this._learn(end);
    const lines = this._lines ?? [];
    const own = lines.find(({ pv }) => pv[0] === lalg);
    this._judged.set(move, lines);
    if (own && (end || own.pv.length > 1)) {
      this._decide(move, own, judgeLine(lines[0] as AnalysedLine, own, this._context.conf.mateAltFollowing));
      return;
    }
    // The engine's lines don't contain the move, or not the reply to it.
    this._weigh(move.toAfterMoveFen(), ([next]) => {
      const found = makeEvalFromNextEval(lalg, next as AnalysedLine);
      this._learn(own ? { ...own, pv: found.pv } : found);
      this._judge(move);
    });
  }

  /** Adds a line for the user's position, or replaces the line that begins with the same move. */
  private _learn(line: AnalysedLine): void {
    const others = this._lines?.filter(({ pv }) => pv[0] !== line.pv[0]) ?? [];
    this._lines = [line, ...others].sort(compareEvals);
  }

  private _decide(move: Move, line: AnalysedLine, verdict: LineVerdict): void {
    if (verdict === 'fail') this._screen.failed(move);
    else if (verdict === 'retry') this._takeBack(move);
    else {
      if (verdict === 'follow') {
        this._attempt.alternatives++;
        this._view.result.showFollowAlt(this._attempt.numbered(move));
      }
      this._goOn(move, line);
    }
  }

  /** Takes back a move, and asks for another one. */
  private _takeBack(move: Move): void {
    const { board, result, distractionFree } = this._view;
    const text = this._attempt.numbered(move);
    result.showTryAgain(text);
    distractionFree.announce(translateSub('{ALT_MOVE}: Try again', { ALT_MOVE: text }));
    this._judged.delete(move);
    this._attempt.lastPlayed = move.prev;
    this._view.takeBack(move);
    this._lookAhead(board.toFen(), this._lines);
  }

  /** After a good move, ends the problem or plays the opponent's reply. */
  private _goOn(move: Move, line: AnalysedLine): void {
    const before = new BoardState(move.toFen());
    const progress = progressOf(before, line, this._beginning);
    const [, afterReply] = positionsOf(before, line.pv);
    if (progress === 'solved' || !afterReply) this._screen.solved();
    else if (progress === 'unsolved') this._reply(line);
    else if (this._isRepeated(afterReply)) this._screen.solved();
    else {
      this._weigh(afterReply.toFen(), (lines) => {
        if (isOnlyMove(lines)) this._reply(line);
        else this._screen.solved();
      });
    }
  }

  /** Whether a position was on the board before. The engine doesn't know, and would never end a perpetual check. */
  private _isRepeated(state: BoardState): boolean {
    const positions = this._view.moveList.moveList.collectPositions({ stripClockEp: true });
    return positions.has(state.toPositionKey());
  }

  /** Plays the opponent's reply in the line being solved, even if the user has stepped back in the move list. */
  private _reply({ pv }: AnalysedLine): void {
    this._view.jumpTo(this._attempt.lastPlayed);
    this._attempt.lastPlayed = this._view.board.playMove(Move.createFromLalg(pv[1] as string));
    this._beginTurn();
  }

  /** Shows the engine's lines beside the user's moves. If those for the last position are pending, waits for them. */
  showSolution(): void {
    this._isSolutionDue = !this._lines && this._engine.isAsked;
    this._view.bar.spin(this._isSolutionDue);
    if (this._isSolutionDue) return;
    this._engine.forget();
    showJudgedLines(this._context, this._judged, this._lines);
  }
}

/** The engine's line for a move that ends the game. Undefined for any other move. */
function endOfGame(move: Move): AnalysedLine | undefined {
  const after = move.getAfterMoveState();
  const line = { pv: [move.toLALG()], depth: 1 };
  if (after?.isCheckmate()) return { ...line, isMate: true, score: 1 };
  return after?.isStalemate() ? { ...line, isMate: false, isStaleMate: true, score: 0 } : undefined;
}
