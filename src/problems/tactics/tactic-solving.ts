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
/** Milliseconds that the best move takes when it is played for the solver. */
const BEST_MOVE_SPEED = 800;

/** What solving asks of its screen. */
interface SolvingScreen {
  setComment(comment: Markup): void;
  solved(): void;
  failed(move: Move): void;
}

/** One try at a recorded solution, from the solver's first move to his last: it joins the walk to the board. */
export class TacticSolving {
  private readonly _context: ScreenContext;
  private readonly _screen: SolvingScreen;
  private readonly _view: ScreenView;
  private readonly _attempt: Attempt;
  private readonly _walk: SolutionWalk;
  private readonly _dialogue: Dialogue;
  /** Where the opponent's moves stand in the move list, by the solution's move. */
  private readonly _played = new Map<Move, Move>();
  /** The move that was offered to be shown or played. */
  private _offered: Move | undefined;
  /** A wrong move that stands in the move list until it is taken back. */
  private _mistake: Move | undefined;
  private _isPlayingBest = false;
  /** Says again what was said before the solver's turn. */
  private _ask: () => void;

  /** Call it when the opening move has been played. */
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

  /** The problem waits for "Next". */
  get isPaused(): boolean {
    return this._walk.isPaused;
  }

  private get _lastShown(): Move | undefined {
    return this._view.moveList.moveList.getCurrentMove().prev;
  }

  /** Judges a legal move before the board makes it; false refuses it. */
  check(move: Move): boolean {
    this._dialogue.tried();
    if (this.isPaused) this._dialogue.remindOfPause();
    // Several lines may end in the move list, but only one is being solved.
    if (this.isPaused || this._lastShown !== this._attempt.lastPlayed) return false;
    const verdict = judgeMove(move, this._walk.expectation, this._context.conf.showBestMethod);
    if (verdict === 'correct') {
      this._view.clearResult();
      this._walk.accept();
    } else if (verdict !== 'wrong') this._takeAlternative(verdict, move);
    else if (this._attempt.record.interactive) this._showMistake(move);
    else this._screen.failed(move);
    return verdict === 'correct' || verdict === 'solution';
  }

  /** Goes on after a move that `check` has let the board make. */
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

  /** Plays the solution's next move, as a rule the opponent's reply, or begins his next line. */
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

  /** The user may have stepped back in the move list: a move of the solution belongs to the line being solved. */
  private _play(move: Move, after = this._attempt.lastPlayed, animSpeed?: number): Move {
    this._view.jumpTo(after);
    // As an interaction it opens the variation that it begins, though the list folds them.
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

  /** Takes the offer to have the expected move played. */
  playBest(): void {
    if (!this._isOfferOpen()) return;
    this._view.clearResult();
    this._playExpected();
  }

  /** Takes the offer to see the expected move. */
  showBest(): void {
    if (!this._isOfferOpen()) return;
    this._view.clearResult();
    this.showExpected();
  }

  /** An offer ends when the solver finds the move himself. */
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
      const node = this._play(best, this._attempt.lastPlayed, BEST_MOVE_SPEED);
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

  /** Plays once the board has put the solver's piece back, and before the page shows that. */
  private _afterRefusal(play: () => void): void {
    queueMicrotask(() => {
      if (this._attempt.isActive) play();
    });
  }
}
