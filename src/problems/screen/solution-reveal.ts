import { MoveList } from '../../chess/move-list.ts';
import type { MarkResult } from '../records.ts';
import type { ScreenContext } from './screen-context.ts';

/** What revealing asks of its screen. */
interface RevealScreen {
  /** Puts the solution into the move list. */
  showSolutionMoves(): void;
  /** Has the address name the problem. */
  setProblemUrl(problemId: number | undefined): void;
}

/** Takes a problem's solution and panels away before the next one, and shows them when it has ended. */
export class SolutionReveal {
  private readonly _context: ScreenContext;
  private readonly _screen: RevealScreen;
  /** The result whose solution waits behind its button. */
  private _held: Partial<MarkResult> | undefined;

  constructor(context: ScreenContext, screen: RevealScreen) {
    this._context = context;
    this._screen = screen;
  }

  /** Clears the last problem away. Its result stays to be read when the next one was not asked for by hand. */
  hide(keepsResult: boolean): void {
    const { view } = this._context;
    this._held = undefined;
    if (!keepsResult) view.clearResult();
    view.moveList.classList.remove('ov-problem-solving-over');
    view.moveList.suppress = { deleteLineToEnd: true };
    view.moveList.setFromMoveList(new MoveList());
    view.showSolving();
  }

  /** Ends a problem on the screen; one that is only viewed has no result. */
  show(result: Partial<MarkResult> = {}): void {
    const { view, conf, attempt } = this._context;
    view.showNoProblem();
    view.bar.showButtons({ retry: attempt.hasProblem });
    if (result.abandon) return;
    this._screen.setProblemUrl(attempt.record.problem_id);
    const waits = view.distractionFree.isOn || (conf.showSolutionButton && !result.correct);
    if (waits && !attempt.terms.isViewed) {
      this._held = result;
      view.bar.showButtons({ solution: true });
    } else this._reveal();
  }

  /** Shows the solution that waits behind its button. */
  revealHeld(): void {
    if (!this._held) return;
    this._held = undefined;
    this._context.view.distractionFree.suspend();
    this._reveal();
  }

  private _reveal(): void {
    const { view, attempt } = this._context;
    attempt.isRevealed = true;
    view.bar.showButtons({ solution: false });
    view.moveList.suppress = {};
    view.moveList.setMoveNumOffset(0);
    view.moveList.classList.add('ov-problem-solving-over');
    view.board.cancelMovesAndAnims();
    this._screen.showSolutionMoves();
    view.showSolutionActions(Boolean(attempt.record.pgn_analysis));
  }
}
