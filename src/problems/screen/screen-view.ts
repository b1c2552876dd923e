import '../../board/controls/board-controls.ts';
import '../../board/notation/move-list.ts';
import '../../board/view/chess-board.ts';
import '../../board/view/castling-info.ts';
import '../../chess/clock-element.ts';
import '../panels/problem-result.ts';
import type { BoardControls } from '../../board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import type { CastlingInfo } from '../../board/view/castling-info.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import type { Move } from '../../chess/move.ts';
import { type Colour, WHITE } from '../../chess/piece.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { isInReach } from '../../foundation/page/lost-focus.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import { LinearProgressElement } from '../../ui/controls/linear-progress.ts';
import type { FabMenu } from '../../ui/menus/fab-menu.ts';
import { solvingChanged } from '../notices/solving-state.ts';
import type { ProblemResult } from '../panels/problem-result.ts';
import { ENDGAMES } from '../problem-kinds.ts';
import type { ProblemRecord, ProblemSetCounters } from '../records.ts';
import { DistractionFree } from './distraction-free.ts';
import { InteractivePanel } from './interactive-panel.ts';
import type { Placement } from './placement.ts';
import { ProblemPanels } from './problem-panels.ts';
import { describeCounters, fillTitle } from './screen-texts.ts';
import { TrainingBar } from './training-bar.ts';

/** The actions of the board's controls that are not available while a problem is being solved. */
const HIDDEN_WHILE_SOLVING = [
  ...['showPgn', 'viewInDb', 'annotate', 'toggleAutoplay', 'toggleFolding', 'toggleShowVariations'],
  ...['analyse', 'playAgainstComputer'],
];
const COMPUTER_LINES = 'toggleProblemAnalysis';
const SOLVING = 'ov-problem-solving';
const GIVE_UP = '.ov-problem-give-up-button';

/** The parts of a problem screen, and which of them show at each stage of a problem. */
export class ScreenView {
  readonly board: ChessBoard;
  readonly moveList: MoveListDisplay;
  readonly result: ProblemResult;
  readonly bar: TrainingBar;
  readonly controls: BoardControls;
  readonly interactive: InteractivePanel;
  readonly distractionFree: DistractionFree;
  readonly panels: ProblemPanels;
  readonly castling: CastlingInfo;
  /** The place for a book's own content. */
  readonly content: Element;
  readonly engineHolder: Element;
  /** Whether a problem is being solved: from the request for it until its result shows. */
  isSolving = false;
  private readonly _screen: Element;
  private readonly _isInApp: boolean;
  private readonly _task: string;
  /** Whether the last problem ended with a typed move. */
  private _isTyping = false;

  /** `screen` must contain the layout already. */
  constructor(screen: Element, place: Placement, socket: WebSocketClient) {
    this._isInApp = place.isInApp;
    this._task = place.kind === ENDGAMES ? translate('Win this endgame') : translate('Find the best move');
    this._screen = screen;
    this.board = this._find('chess-board');
    this.moveList = this._find('move-list');
    this.result = this._find('problem-result');
    this.controls = this._find('board-controls');
    this.castling = this._find('castling-info');
    this.content = this._find('.ov-content-panel');
    this.engineHolder = this._find('.ov-analysis-holder');
    this.bar = new TrainingBar(place, socket);
    this.interactive = new InteractivePanel(this._find('.ov-problem-interactive-panel'));
    this.distractionFree = new DistractionFree(this.board, this._find('.ov-problems-distraction-free-result'));
    this.panels = new ProblemPanels(screen);
    this.board.setCommentHolder(screen.querySelector('comments-panel'));
  }

  /** Takes the focus from the field for moves, so that the space bar asks for the next problem. */
  pauseTyping(): void {
    const field = this.board.getMoveTextEntryField();
    this._isTyping = field.matches('body:not(.ov-tapped) :focus'); // a phone would open its keyboard over the next problem
    field.blur();
    if (this._isTyping) field.ariaLabel = translate('Make move'); // nobody wants to hear the examples each time
  }

  /** Gives the focus back to the field for moves, unless the user has gone elsewhere. */
  resumeTyping(): void {
    const place = document.activeElement as Element;
    const isFree = place.matches('body, h1, move-list') || !isInReach(place); // such as the button for this problem
    if (this._isTyping && isFree) this.board.getMoveTextEntryField().focus({ preventScroll: true });
  }

  /** Removes the last result or notice. */
  clearResult(): void {
    this.result.clearResult();
    this.distractionFree.clearResult();
    solvingChanged();
  }

  /** Shows the buttons for solving, and no others. */
  showSolving(): void {
    this.bar.showButtons({ next: false, retry: false, solution: false, blitz: true, 'play-best': true });
    this.show(GIVE_UP, true);
    this.allowGivingUp(false);
    this._setSolving(true);
  }

  /** Enables or disables "Give Up". The disabled button keeps its place while the problem or its result is pending. */
  allowGivingUp(on: boolean): void {
    this._find<ButtonElement>(GIVE_UP).disabled = !on;
  }

  hideSolutionActions(): void {
    this.controls.hideActions([...HIDDEN_WHILE_SOLVING, COMPUTER_LINES]);
  }

  showSolutionActions(hasComputerLines: boolean): void {
    this.controls.showActions(hasComputerLines ? [...HIDDEN_WHILE_SOLVING, COMPUTER_LINES] : HIDDEN_WHILE_SOLVING);
  }

  /** Shows that nothing is being solved or pending, so that the user can ask for the next problem. */
  showNoProblem(): void {
    this.bar.spin(false);
    this.show(GIVE_UP, false);
    this._setSolving(false);
    this.bar.showButtons({ next: true, blitz: false, 'play-best': false });
  }

  private _setSolving(on: boolean): void {
    this.isSolving = on;
    this._screen.classList.toggle(SOLVING, on);
    solvingChanged();
  }

  /** Shows the title of a new problem, and closes the menu that may be open for the last one. */
  showProblem(record: ProblemRecord): void {
    this.controls.querySelector<FabMenu>('fab-menu')?.close();
    fillTitle(this._find('.ov-problem-title'), record);
  }

  /** Shows the progress in the set, or nothing. */
  showCounters(counters: ProblemSetCounters = {}): void {
    fill(this._find('.ov-problems-numbers'), describeCounters(counters));
  }

  /** Shows which side the user plays, or none. */
  showSolver(solver: Colour | undefined): void {
    if (this._isInApp) this.bar.showSolver(solver);
    else if (solver !== undefined) {
      const side = solver === WHITE ? 'white' : 'black';
      const marker = this._find('.ov-problems-desktop-to-move-marker');
      marker.className = `ov-problems-desktop-to-move-marker ov-problems-to-move-${side}`;
      fill(
        marker,
        html`<div class="ov-problems-move-marker-wrapper ov-piece-style-${this.board.getPieceStyle()}"><div class="ov-problems-move-marker-piece ov-piece-${side}knight"></div></div>`,
      );
    }
  }

  /** Shows the task, or with `isWaiting` that the opponent's opening move comes first. */
  showTask(solver: Colour, isWaiting = false): void {
    const [side, opponent, turn] =
      solver === WHITE
        ? ['white', translate('black'), translate('White to move')]
        : ['black', translate('white'), translate('Black to move')];
    const wait = translateSub('Waiting for {PLAYER_COLOUR} move', { PLAYER_COLOUR: opponent });
    fill(
      this._find('.ov-problem-prompt'),
      html`<i class="ov-piece-${side}king"></i><strong>${isWaiting ? wait : turn}</strong><span>${this._task}</span>`,
    );
    if (this._isInApp) this.bar.spin(isWaiting);
    else {
      const progress = LinearProgressElement.create({}, 'ov-problems-move-waiting-busy-indicator');
      fill(this._find('.ov-problem-waiting-message'), isWaiting ? html`${wait}${progress}` : html``);
    }
  }

  /** Jumps to the position after a move of the list, without animation. */
  jumpTo(move: Move | undefined): void {
    const list = this.moveList;
    if (!move || list.moveList.getCurrentMove().prev === move) return;
    this.board.doWithSoundsAndAnimsOff(() => {
      if (move.atStart) list.jumpToBeginning();
      else list.gotoMoveId(move.id);
    });
  }

  /** Takes back a move of the user, with all that follows it. */
  takeBack(move: Move): void {
    const before = move.prev as Move;
    this.board.doWithSoundsAndAnimsOff(() => {
      this.moveList.deleteLineToEnd(move);
      if (!before.atStart) this.moveList.gotoMoveId(before.id); // marks the opponent's last move again
    });
  }

  /** Shows or hides a part of the screen, if it exists. */
  show(selector: string, on: boolean): void {
    this._screen.querySelector(selector)?.classList.toggle('ov-hidden', !on);
  }

  private _find<Found extends Element>(selector: string): Found {
    return this._screen.querySelector(selector) as Found;
  }
}
