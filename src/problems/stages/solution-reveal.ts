import { MoveList } from '../../chess/move-list.ts';
import type { ChessProblems } from '../chess-problems.ts';
import { solvingChanged } from '../notices/solving-state.ts';
import { isRatedSet } from '../rated-sets.ts';
import type { MarkResult } from '../records.ts';
import type { ScreenContext } from '../screen/screen-context.ts';
import { END_BUTTON } from '../screen/solving-session.ts';
import { clearPanels, countResult, fillPanels } from './revealed-panels.ts';

const SESSION_TOGGLE = '.ov-toggle-session-button';
const SOLVING_OVER = 'ov-problem-solving-over';

/** Hides the solution and the panels before a problem, and shows them after it. */
export class SolutionReveal {
  private readonly _context: ScreenContext;
  private readonly _screen: ChessProblems;
  /** Whether the solution waits behind its button. */
  private _isHeld = false;

  constructor(context: ScreenContext, screen: ChessProblems) {
    this._context = context;
    this._screen = screen;
  }

  /** Removes the last problem from the screen. `keepsResult` is for a next problem that comes automatically. */
  hide(keepsResult: boolean): void {
    const { view, set } = this._context;
    this._isHeld = false;
    if (!keepsResult) view.clearResult();
    view.board.setDrawingDisabled(isRatedSet(set.id));
    view.moveList.classList.remove(SOLVING_OVER);
    view.moveList.suppress = { deleteLineToEnd: true };
    view.moveList.setFromMoveList(new MoveList());
    view.panels.use((panels) => {
      clearPanels(panels);
      view.show(END_BUTTON, true); // the button is in the session's panel
    });
    view.show(SESSION_TOGGLE, true);
    view.showSolving();
    this._screen.hideChangeSet();
    this._offerDisable(false);
  }

  /** Shows the end of a problem. A problem that is only viewed has no result. */
  show(result: Partial<MarkResult> = {}): void {
    const { view, conf, attempt, set } = this._context;
    view.showNoProblem();
    view.board.setDrawingDisabled(false);
    view.bar.showButtons({ retry: attempt.hasProblem });
    if (result.abandon) {
      view.show(SESSION_TOGGLE, false);
      return;
    }
    // Before the solution shows: if the user retries first, the panels need these figures after the retry.
    if (!attempt.terms.isViewed && !result.notLive) {
      attempt.record.problem_set_id = set.id;
      countResult(attempt, result);
    }
    this._screen.setProblemUrl(attempt.record.problem_id);
    this._offerDisable(Boolean(attempt.record.active));
    if (attempt.record.noServerMarking) this._screen.hideChangeSet();
    else this._screen.showChangeSet();
    // An interactive problem that was given up says that it is showing its solution.
    const isAnnounced = attempt.isGivenUp && attempt.record.interactive;
    const waits = view.distractionFree.isOn || (conf.showSolutionButton && !result.correct && !isAnnounced);
    if (waits && !attempt.terms.isViewed) {
      this._isHeld = true;
      view.bar.showButtons({ solution: true });
    } else this._reveal();
  }

  /** Shows the solution that waits behind its button. */
  revealHeld(): void {
    if (!this._isHeld) return;
    this._isHeld = false;
    this._reveal();
  }

  private _reveal(): void {
    const { view, attempt } = this._context;
    attempt.isRevealed = true;
    solvingChanged();
    view.bar.showButtons({ solution: false });
    view.show(SESSION_TOGGLE, false);
    this._showMoves();
    this._showPanels();
    view.showSolutionActions(Boolean(attempt.record.pgn_analysis));
  }

  private _showMoves(): void {
    const { moveList, board } = this._context.view;
    moveList.suppress = {};
    moveList.setMoveNumOffset(0);
    moveList.classList.add(SOLVING_OVER);
    board.cancelMovesAndAnims();
    this._screen.showSolutionMoves();
  }

  private _showPanels(): void {
    const { view, attempt, conf } = this._context;
    const { problem_id: problemId, from_user_game_game_id: userGameId } = attempt.record;
    view.panels.load(); // their code may have been lost while the problem was being solved
    view.panels.use((panels) => fillPanels(panels, attempt, Boolean(conf.isGuest)));
    if (attempt.terms.isViewed && conf.opensComments) this._screen.openComments();
    conf.opensComments = false; // the next problem opens without its comments
    if (attempt.terms.isFromPosition || problemId === undefined) return;
    this._screen.getProblemSource({ problemId, userGameId, whiteName: '', blackName: '' });
  }

  /** Shows or hides the button that disables the problem. Only moderators have it. */
  private _offerDisable(on: boolean): void {
    this._context.view.show(`.ov-${this._context.typeName}-disable-button`, on);
  }
}
