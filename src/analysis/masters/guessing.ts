import type { Move } from '../../chess/move.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { ask } from '../../foundation/net/ask.ts';
import { SECOND } from '../../foundation/time/units.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { GuessContext } from './guess-context.ts';
import type { GuessedGame } from './guessed-game.ts';
import { guessMessages } from './messages.ts';
import type { GtmHistoryMove, GtmScoreMoveRequest, GtmScoreResult } from './records.ts';
import type { JudgedMove } from './solution.ts';
import { verdictComment } from './verdict-text.ts';

/** What to do when there is no next guess. */
interface GuessingOwner {
  /** Called when the last move has been guessed. */
  finish(history: readonly GtmHistoryMove[]): void;
  /** Called if it is unknown whether the last guess has counted. */
  reload(): void;
}

/** For the moves of master and opponent, so that the user can follow. */
const SLOW_MOVE = { animSpeed: 800 };
const log = new Logger('guess-the-move');

/** Leads through a game: a guess, its score, the master's move, the opponent's reply, the next guess. */
export class Guessing {
  private readonly _game: GuessedGame;
  private readonly _context: GuessContext;
  private readonly _owner: GuessingOwner;
  /** Whether a guess has been scored, and the opponent's reply is still to be played. */
  private _isReplyPending = false;

  constructor(game: GuessedGame, context: GuessContext, owner: GuessingOwner) {
    this._game = game;
    this._context = context;
    this._owner = owner;
  }

  /** Whether a move on the board would now be a guess. The board must show the position of the next guess. */
  takesMove(): boolean {
    const { board, moveList } = this._context.view;
    const { solution, isUsersTurn } = this._game;
    const list = moveList.moveList;
    return (
      isUsersTurn &&
      !this._context.requests.arePending &&
      list.isMoveMainLineEnd(list.getCurrentMove()) &&
      board.getBoardState().toPositionKey() === solution.next.toPositionKey()
    );
  }

  /** Plays the first moves of the game. If it is then the opponent's turn, plays that move, too. */
  playOpening(count: number): void {
    const { board } = this._context.view;
    board.doWithSoundsAndAnimsOff(() => {
      for (let ply = 0; ply < count; ply++) this._playNext();
    });
    if (!this._game.isUsersTurn) this._playNext();
  }

  async skipOpening(): Promise<void> {
    const { view, requests, socket } = this._context;
    const { record, solution, life } = this._game;
    view.bar.show('skip', false);
    try {
      const request = { gameId: record.game_id, fens: solution.fens() };
      const { plySkipped } = await requests.run(ask(socket, guessMessages, 'skip-gtm-opening', request));
      if (life.aborted) return;
      const length = Math.trunc(Number(plySkipped)) || 0;
      this._game.skippedOpening = length;
      this._game.restart();
      this.playOpening(length);
    } catch (error) {
      log.error(error, 'Error skipping opening moves');
      if (!life.aborted) snackbar.showLongToast(translate('The opening could not be skipped.'));
    }
  }

  /** Takes the move that the user has just played on the board as a guess. */
  guess(move: Move): void {
    const { view } = this._context;
    const { solution } = this._game;
    const seconds = Math.floor((view.bar.clock?.getTimeUsed() ?? 0) / SECOND);
    view.bar.clock?.stop();
    view.bar.show('skip', false);
    view.awaitResult();
    const played = solution.judge(move);
    const master = solution.judge(solution.next);
    if (!move.equals(solution.next)) {
      move.disableFolding = true; // a single move needs no folding
      this._addVerdict(this._correct(), master);
    }
    this._addVerdict(move, played);
    void this._score({ played, master, best: solution.best(), seconds });
  }

  /** Replaces a wrong guess by the master's move. The guess stays beside it as a variation. */
  private _correct(): Move {
    const { board, moveList } = this._context.view;
    moveList.backMove();
    const master = board.playMove(this._game.solution.next.clone(), SLOW_MOVE);
    moveList.promoteVariation(master);
    return master;
  }

  private _addVerdict(move: Move, { verdict }: JudgedMove): void {
    move.addPreComment(verdictComment(verdict, this._game.evalView));
    this._context.view.moveList.refreshMoveNode(move);
  }

  private async _score(guess: GuessDetails): Promise<void> {
    const { requests, socket, focus } = this._context;
    const { life } = this._game;
    try {
      const result = await requests.run(ask(socket, guessMessages, 'gtm-score-move', this._request(guess)));
      focus.losses = 0;
      if (!life.aborted) this._scored(guess, result);
    } catch (error) {
      log.error(error, 'Error scoring move:');
      if (!life.aborted) this._owner.reload();
    }
  }

  private _request({ played, master, best, seconds }: GuessDetails): GtmScoreMoveRequest {
    const { record, solution, attemptId, skippedOpening } = this._game;
    const { next } = solution;
    const san = ({ move }: JudgedMove) => move.toSAN({ strictPGN: true });
    return {
      playgm_id: record.playgm_id,
      s: seconds,
      f: next.toFen(),
      mn: next.getMoveNumber(),
      gml: next.toLALG(),
      gmp: san(master),
      uml: played.move.toLALG(),
      ump: san(played),
      enc: true,
      bml: best.move.toLALG(),
      bmp: san(best),
      pe: played.verdict,
      ge: master.verdict,
      be: best.verdict,
      lf: this._context.focus.losses,
      lm: solution.isAtLastGuess,
      mc: record.play_as_colour,
      aid: attemptId,
      so: skippedOpening,
    };
  }

  private _scored({ played, master, best, seconds }: GuessDetails, result: GtmScoreResult): void {
    const { view, statistics, conf } = this._context;
    const guess = {
      ...result,
      gm_eval: master.verdict,
      played_eval: played.verdict,
      best_eval: best.verdict,
      gm_move_pgn: numbered(master.move),
      move_pgn: numbered(played.move),
    };
    this._game.attemptId = result.playgm_attempt_id;
    view.panels.setWriteOnly(!result.unrated);
    view.showMode(result.unrated ? 'unrated' : 'rated');
    statistics.count({ ...guess, seconds, matchesMaster: guess.move_pgn === guess.gm_move_pgn });
    view.showStatistics(statistics.markup());
    this._game.showGuess(guess);
    const { historyMoves } = result;
    if (historyMoves) {
      this._afterMove(() => this._owner.finish(historyMoves));
      return;
    }
    this._isReplyPending = true;
    view.bar.enableNext(true);
    if (!conf.useNextMoveButton) this.goOn();
  }

  /** If a guess has been scored, plays the opponent's reply after the master's move. */
  goOn(): void {
    const { view } = this._context;
    view.bar.enableNext(false);
    if (!this._isReplyPending) return;
    this._isReplyPending = false;
    this._afterMove(() => {
      this._game.solution.advance();
      this._playNext(SLOW_MOVE);
      view.startClock();
    });
  }

  /** Calls `goOn` after the animation of the last move, unless another game has been loaded by then. */
  private _afterMove(goOn: () => void): void {
    this._context.view.board.doAfterLastAnim(() => {
      if (!this._game.life.aborted) goOn();
    });
  }

  /** Plays the game's next move, if there is one, even if the user has stepped back meanwhile. */
  private _playNext(options?: typeof SLOW_MOVE): void {
    const { view } = this._context;
    const move = this._game.solution.advance();
    if (move.atEnd) return;
    view.toEnd();
    view.board.playMove(move.clone(), options);
  }
}

/** A guess, with the master's and the engine's best move. */
interface GuessDetails {
  played: JudgedMove;
  master: JudgedMove;
  best: JudgedMove;
  seconds: number;
}

/** "1.e4" or "1...e5", without comments. */
const numbered = (move: Move) => move.clone({ position: true }).toPGN({ forceMoveNumber: true });
