import type { Move } from '../../chess/move.ts';
import type { Markup } from '../../foundation/markup.ts';
import type { Attempt } from '../screen/attempt.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import type { ScreenView } from '../screen/screen-view.ts';
import { type Alternative, findHead, judgeMove } from '../solution/alternatives.ts';
import type { Solution } from '../solution/read-solution.ts';
import { SolutionWalk } from '../solution/solution-walk.ts';
import { announceAlternative, showAlternative } from './alternative-notices.ts';
import { Dialogue } from './dialogue.ts';

/** The arrow that shows the move to play. */
const HINT = 'interactive-solution';
/** How long the best move takes when the app plays it. */
const BEST_MOVE_MS = 800;

/** What `TacticSolving` needs from its screen. */
interface SolvingScreen {
  setComment(comment: Markup): void;
  solved(): void;
  failed(move: Move): void;
}

/** One attempt at a recorded solution, from the user's first move to the last. Connects `SolutionWalk` and board. */
export class TacticSolving {
  private readonly _context: ScreenContext;
  private readonly _screen: SolvingScreen;
  private readonly _view: ScreenView;
  private readonly _attempt: Attempt;
  private readonly _walk: SolutionWalk;
  private readonly _dialogue: Dialogue;
  /** The moves in the move list that `goOn` has played, by the moves of the solution. */
  private readonly _played = new Map<Move, Move>();
  /** The move that was offered to be shown or played. */
  private _offered: Move | undefined;
  /** A wrong move that stays in the move list until the user takes it back. */
  private _mistake: Move | undefined;
  private _isPlayingBest = false;
  /** Shows again what the user was told before the move. */
  private _ask: () => void;

  /** Call the constructor when the opening move has been played. */
  constructor(context: ScreenContext, solution: Solution, screen: SolvingScreen) {
    this._context = context;
    this._screen = screen;
    this._view = context.view;
    this._attempt = context.attempt;
    this._attempt.lastPlayed = this._lastShown;
    this._walk = new SolutionWalk(solution, this._attempt.record);
    this._dialogue = new Dialogue(context, solution, screen.setComment);
    this._ask = () => this._dialogue.begin();
    this._ask();
  }

  /** Whether the problem waits for "Next". */
  get isPaused(): boolean {
    return this._walk.isPaused;
  }

  private get _lastShown(): Move | undefined {
    return this._view.moveList.moveList.getCurrentMove().prev;
  }

  /** Judges a legal move before the board plays it. Returns false to refuse it. */
  check(move: Move): boolean {
    this._dialogue.tried();
    if (this.isPaused) this._dialogue.remindOfPause();
    // Several lines may end in the move list, but only one is being solved.
    if (this.isPaused || this._lastShown !== this._attempt.lastPlayed) return false;
    this._view.board.legalMoveHandler?.keepAnswer(move);
    const verdict = judgeMove(move, this._walk.expectation, this._context.conf.showBestMethod);
    if (verdict === 'correct') {
      this._view.clearResult();
      this._walk.accept();
    } else if (verdict !== 'wrong') this._takeAlternative(verdict, move);
    else if (this._attempt.record.interactive) this._showMistake(move);
    else this._screen.failed(move);
    return verdict === 'correct' || verdict === 'solution';
  }

  /** Continues after a move that `check` has accepted and the board has played. */
  moved(move: Move): void {
    if (!this._attempt.isActive) return;
    this._attempt.lastPlayed = this._lastShown;
    this._answer(move);
  }

  private _answer(move: Move): void {
    this._attempt.noteMove();
    this._view.board.removeArrowsOfType(HINT);
    const next = this._walk.afterMove(move);
    if (next === 'solved') this._finish(this._walk.cursor.prev);
    else if (next === 'read-comment') this._dialogue.pauseAfter(this._walk.cursor.prev as Move);
    else this.goOn();
  }

  /** Plays the solution's next move, usually the opponent's reply, or begins the next line. */
  goOn(): void {
    if (!this._attempt.isActive || this._mistake || this._isPlayingBest) return;
    this._view.board.removeArrowsOfType(HINT);
    const { move, insteadOf, branches, state } = this._walk.next();
    if (move) this._played.set(move, this._play(move, insteadOf && this._played.get(insteadOf)?.prev));
    this._attempt.inSideline = this._walk.inSideline;
    if (state === 'solved') this._finish(move);
    else if (state === 'next-line') this._dialogue.pauseBeforeNextLine(this._walk.cursor.prev);
    else if (move) {
      this._ask = () => this._dialogue.askAfter(move, branches);
      this._ask();
    }
  }

  /** Plays a move of the solution in the line being solved, even if the user has stepped back in the move list. */
  private _play(move: Move, after = this._attempt.lastPlayed, animSpeed?: number): Move {
    this._view.jumpTo(after);
    // `fromInteraction` opens the variation that the move begins, although the list folds variations.
    this._attempt.lastPlayed = this._view.board.playMove(move.clone(), { animSpeed, fromInteraction: true });
    return this._attempt.lastPlayed;
  }

  private _finish(last: Move | undefined): void {
    this._screen.solved();
    this._dialogue.finish(last);
  }

  // Alternatives

  private _takeAlternative(kind: Alternative, move: Move): void {
    const { _view: view, _walk: walk, _attempt: attempt } = this;
    const text = attempt.numbered(move);
    const head = findHead(walk.cursor, move);
    const why = this._context.isInBook ? this._dialogue.commentary.explanation(head) : undefined;
    attempt.alternatives++;
    this._offered = walk.cursor;
    view.distractionFree.clearResult();
    showAlternative(view.result, kind, text, why);
    announceAlternative(view.distractionFree, kind, text, this);
    if (kind === 'show-best') this.showExpected();
    else if (kind === 'play-best') this._playExpected();
    else if (kind === 'solution') {
      walk.follow(move);
      attempt.inSideline = true;
    }
  }

  /** Accepts the offer to have the expected move played. */
  playBest(): void {
    if (!this._isOfferOpen()) return;
    this._view.clearResult();
    this._playExpected();
  }

  /** Accepts the offer to see the expected move. */
  showBest(): void {
    if (!this._isOfferOpen()) return;
    this._view.clearResult();
    this.showExpected();
  }

  /** Whether the last offer still holds. It ends when the user finds the move. */
  private _isOfferOpen(): boolean {
    return this._attempt.isActive && !this._mistake && this._walk.cursor === this._offered;
  }

  /** Draws the arrow of the expected move. */
  showExpected(): void {
    const { board } = this._view;
    const { cursor } = this._walk;
    if (!this._attempt.isActive || cursor.atEnd) return;
    this._view.jumpTo(this._attempt.lastPlayed);
    board.removeArrowsOfType(HINT);
    board.drawArrowForMove(cursor, HINT);
  }

  private _playExpected(): void {
    const best = this._walk.cursor;
    this._walk.accept();
    this._attempt.noteMove();
    this._isPlayingBest = true;
    this._afterRefusal(() => {
      const node = this._play(best, this._attempt.lastPlayed, BEST_MOVE_MS);
      this._view.board.doAfterLastAnim(() => {
        this._isPlayingBest = false;
        if (this._attempt.isActive) this._answer(node);
      });
    });
  }

  // Mistakes in an interactive problem

  private _showMistake(move: Move): void {
    const { board } = this._view;
    this._view.clearResult();
    board.removeArrowsOfType(HINT);
    this._dialogue.refuse(findHead(this._walk.cursor, move));
    this._afterRefusal(() => {
      this._mistake = board.playMove(move.clone(), { supressSounds: true, animateMove: false });
    });
  }

  /** Takes a mistake back. */
  retry(): void {
    const mistake = this._mistake;
    if (!this._attempt.isActive || !mistake) return;
    this._mistake = undefined;
    this._view.takeBack(mistake);
    this._ask();
  }

  /** Plays a move after the board has put the refused piece back, but before the page is drawn. */
  private _afterRefusal(play: () => void): void {
    queueMicrotask(() => {
      if (this._attempt.isActive) play();
    });
  }
}
