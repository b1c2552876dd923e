import '../../board/controls/board-controls.ts';
import '../../board/notation/move-list.ts';
import '../../board/view/chess-board.ts';
import '../panels/problem-result.ts';
import type { BoardControls } from '../../board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import type { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import type { ProblemResult } from '../panels/problem-result.ts';
import type { ProblemKind } from '../problem-kinds.ts';
import { TopBar } from './top-bar.ts';

/** What the board's buttons offer only once the solution is known. */
const HIDDEN_WHILE_SOLVING = [
  ...['showPgn', 'viewInDb', 'annotate', 'toggleAutoplay', 'toggleFolding', 'toggleShowVariations'],
  ...['analyse', 'playAgainstComputer'],
];
const GIVE_UP = '.ov-problem-give-up-button';

/** The parts of a problem screen, and which of them show at each stage of a problem. */
export class ScreenView {
  readonly board: ChessBoard;
  readonly moveList: MoveListDisplay;
  readonly result: ProblemResult;
  readonly bar: TopBar;
  private readonly _controls: BoardControls;
  private readonly _screen: Element;

  /** `screen` holds the layout already. */
  constructor(screen: Element, kind: ProblemKind) {
    this._screen = screen;
    this.board = this._find('chess-board');
    this.moveList = this._find('move-list');
    this.result = this._find('problem-result');
    this._controls = this._find('board-controls');
    this.bar = new TopBar(kind);
  }

  /** Takes the last problem away, all but its result. */
  clear(): void {
    this.hideSolutionActions();
    this.showStatus('');
    this.moveList.classList.remove('ov-problem-solving-over');
    this.moveList.suppress = { deleteLineToEnd: true };
    this.moveList.setFromMoveList(new MoveList());
    this.bar.showButtons({ next: false, retry: false, solution: false, blitz: true, 'play-best': true });
    this._show(GIVE_UP, true);
  }

  hideSolutionActions(): void {
    this._controls.hideActions(HIDDEN_WHILE_SOLVING);
  }

  /** Nothing is being solved and nothing is awaited: the user can ask for the next problem. */
  showNoProblem(): void {
    this.bar.spin(false);
    this._show(GIVE_UP, false);
    this.bar.showButtons({ next: true, blitz: false, 'play-best': false });
  }

  /** Frees move list and buttons for a look at the solution. */
  unlock(): void {
    this.moveList.suppress = {};
    this.moveList.setMoveNumOffset(0);
    this.moveList.classList.add('ov-problem-solving-over');
    this._controls.showActions(HIDDEN_WHILE_SOLVING);
    this.board.cancelMovesAndAnims();
  }

  /** Says how many problems the set holds, or nothing. */
  showNumbers(count: number | undefined): void {
    this._find('.ov-problems-numbers').textContent =
      count === undefined ? '' : translateSub('{NUMBER_PROBLEMS} in set', { NUMBER_PROBLEMS: count });
  }

  /** Says something between board and moves; `waits` adds the button to go on. */
  showStatus(status: string, waits = false): void {
    this._find('.ov-problem-interactive-status').textContent = status;
    this._show('.ov-problem-interactive-panel', status !== '');
    this._show('.ov-problem-interactive-next-button', waits);
  }

  /** Shows the position after a move of the list, at once. */
  jumpTo(move: Move | undefined): void {
    const list = this.moveList;
    if (!move || list.moveList.getCurrentMove().prev === move) return;
    this.board.doWithSoundsAndAnimsOff(() => {
      if (move.atStart) list.jumpToBeginning();
      else list.gotoMoveId(move.id);
    });
  }

  private _find<Found extends Element>(selector: string): Found {
    return this._screen.querySelector(selector) as Found;
  }

  private _show(selector: string, on: boolean): void {
    this._find(selector).classList.toggle('ov-hidden', !on);
  }
}
