import '../../board/controls/board-controls.ts';
import '../../board/notation/move-list.ts';
import '../../board/view/chess-board.ts';
import '../panels/problem-result.ts';
import type { BoardControls } from '../../board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import type { Move } from '../../chess/move.ts';
import { translateSub } from '../../foundation/i18n/translate.ts';
import type { ProblemResult } from '../panels/problem-result.ts';
import type { ProblemKind } from '../problem-kinds.ts';
import { DistractionFree } from './distraction-free.ts';
import { InteractivePanel } from './interactive-panel.ts';
import { ProblemPanels } from './problem-panels.ts';
import { TopBar } from './top-bar.ts';

/** What the board's buttons offer only once the solution is known. */
const HIDDEN_WHILE_SOLVING = [
  ...['showPgn', 'viewInDb', 'annotate', 'toggleAutoplay', 'toggleFolding', 'toggleShowVariations'],
  ...['analyse', 'playAgainstComputer'],
];
const COMPUTER_LINES = 'toggleProblemAnalysis';
const GIVE_UP = '.ov-problem-give-up-button';

/** The parts of a problem screen, and which of them show at each stage of a problem. */
export class ScreenView {
  readonly board: ChessBoard;
  readonly moveList: MoveListDisplay;
  readonly result: ProblemResult;
  readonly bar: TopBar;
  readonly controls: BoardControls;
  readonly interactive: InteractivePanel;
  readonly distractionFree: DistractionFree;
  readonly panels: ProblemPanels;
  private readonly _screen: Element;

  /** `screen` holds the layout already. */
  constructor(screen: Element, kind: ProblemKind) {
    this._screen = screen;
    this.board = this._find('chess-board');
    this.moveList = this._find('move-list');
    this.result = this._find('problem-result');
    this.controls = this._find('board-controls');
    this.bar = new TopBar(kind);
    this.interactive = new InteractivePanel(this._find('.ov-problem-interactive-panel'));
    this.distractionFree = new DistractionFree(this.board, this._find('.ov-problems-distraction-free-result'));
    this.panels = new ProblemPanels(screen);
  }

  /** Takes the last result or notice away. */
  clearResult(): void {
    this.result.clearResult();
    this.distractionFree.clearResult();
  }

  /** Offers the buttons for a problem that is being solved, and no others. */
  showSolving(): void {
    this.bar.showButtons({ next: false, retry: false, solution: false, blitz: true, 'play-best': true });
    this.show(GIVE_UP, true);
  }

  hideSolutionActions(): void {
    this.controls.hideActions([...HIDDEN_WHILE_SOLVING, COMPUTER_LINES]);
  }

  showSolutionActions(hasComputerLines: boolean): void {
    this.controls.showActions(hasComputerLines ? [...HIDDEN_WHILE_SOLVING, COMPUTER_LINES] : HIDDEN_WHILE_SOLVING);
  }

  /** Nothing is being solved and nothing is awaited: the user can ask for the next problem. */
  showNoProblem(): void {
    this.bar.spin(false);
    this.show(GIVE_UP, false);
    this.bar.showButtons({ next: true, blitz: false, 'play-best': false });
  }

  /** Says how many problems the set holds, or nothing. */
  showNumbers(count: number | undefined): void {
    this._find('.ov-problems-numbers').textContent =
      count === undefined ? '' : translateSub('{NUMBER_PROBLEMS} in set', { NUMBER_PROBLEMS: count });
  }

  /** Says something between board and moves; `waits` adds the button to go on. */
  showStatus(status: string, waits = false): void {
    this.interactive.setStatus(status);
    this.interactive.show(status !== '');
    this.interactive.showButtons({ next: waits });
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

  /** Shows or hides a part of the screen, if it is laid out. */
  show(selector: string, on: boolean): void {
    this._screen.querySelector(selector)?.classList.toggle('ov-hidden', !on);
  }

  private _find<Found extends Element>(selector: string): Found {
    return this._screen.querySelector(selector) as Found;
  }
}
