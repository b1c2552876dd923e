import type { ChessBoard } from '../../board/view/chess-board.ts';
import { EventComponent } from '../../foundation/component/event-element.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import { fill, html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { hear } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { FullscreenControl } from '../../foundation/page/fullscreen.ts';
import { type PreferenceChange, preferences } from '../../shell/preferences/preferences.ts';
import type { Shell } from '../../shell/views/screens.ts';
import { addSolver, type SolvingState } from '../notices/solving-state.ts';
import { showAddress } from '../problem-address.ts';
import type { ProblemKind } from '../problem-kinds.ts';
import { problemMessages } from '../problem-messages.ts';
import type { ProblemRecord } from '../records.ts';
import { Attempt } from './attempt.ts';
import { settingsFrom } from './follow-preferences.ts';
import type { Placement } from './placement.ts';
import { ProblemSet } from './problem-set.ts';
import type { ProblemScreenConfig } from './screen-config.ts';
import type { ScreenContext } from './screen-context.ts';
import { screenLayout } from './screen-layout.ts';
import { ScreenView } from './screen-view.ts';
import { SolvingSession } from './solving-session.ts';
import type { BarButton } from './training-bar.ts';

/** The element of a problem screen: its parts, its settings, and what other code may show in it. */
export abstract class ScreenElement<Events extends object> extends EventComponent<Events, ProblemScreenConfig> {
  protected abstract readonly _kind: ProblemKind;
  protected _context!: ScreenContext;
  protected _shell: Shell | undefined;
  protected readonly _taps = new EventDelegator(this._life.signal);

  /** The content below the move list. */
  protected _belowMoves?(): Markup;

  /** The settings. The app changes some of them while the screen exists. */
  get conf(): ProblemScreenConfig {
    return this.getConf();
  }

  get board(): ChessBoard {
    return this._view.board;
  }

  /** The problem that is shown. */
  get probData(): ProblemRecord | undefined {
    return this._attempt.hasProblem ? this._attempt.record : undefined;
  }

  protected get _view(): ScreenView {
    return this._context.view;
  }

  protected get _socket(): WebSocketClient {
    return this._context.socket;
  }

  protected get _attempt(): Attempt {
    return this._context.attempt;
  }

  protected get _contentSolve(): boolean {
    return this._context.isInBook;
  }

  // Set-up

  async render(conf: ProblemScreenConfig): Promise<void> {
    const place = this._placement();
    const socket = socketOf(this);
    fill(this, screenLayout(place, conf, this._belowMoves?.()));
    this.classList.add('ov-chess-problems');
    if (!place.isInApp) document.body.classList.add('ov-desktop');
    const view = new ScreenView(this, place, socket);
    const set = new ProblemSet(place, socket, view.panels);
    const session = new SolvingSession(view.panels);
    this._context = { ...place, conf, socket, view, set, session, attempt: new Attempt() };
  }

  private _placement(): Placement {
    const kind = this._kind;
    return {
      kind,
      id: this.dataset.id ?? 'problems',
      typeName: [kind.plural, this.getAttribute('content-type')].filter(Boolean).join('-'),
      isInApp: this.getAttribute('mobile') === 'true',
      isInBook: this.hasAttribute('content-solve'),
    };
  }

  override firstUpdated(): void {
    const { signal } = this._life;
    const { castling, distractionFree } = this._view;
    this.classList.remove('ov-hidden');
    distractionFree.setBoardSize(this.conf.distractionFreeBoardSize);
    listen(this.board.eventHub, 'toMoveUpdated', ({ boardState }) => castling.setCastlingInfo(boardState), signal);
    preferences.follow((change) => this._followPreference(change), signal);
    listen(FullscreenControl, 'fullscreenChanged', ({ isFullscreen }) => this._followFullscreen(isFullscreen), signal);
    addSolver(this, () => this._solvingState(), signal);
    onEnd(signal, () => this._view.bar.spin(false));
  }

  protected _hear<Name extends keyof typeof problemMessages>(
    name: Name,
    take: Parameters<typeof hear<typeof problemMessages, Name>>[3],
  ): void {
    hear(this._socket, problemMessages, name, take, this._life.signal);
  }

  protected _onButton(selector: string, act: () => void): void {
    this._taps.delegate(this, 'tap', selector, act, this);
  }

  /** Calls `act` on taps on a button. In the app the buttons are in the top bar, outside of this element. */
  protected _onBarButton(name: BarButton, act: () => void): void {
    const type = DeviceInfo.isAndroid() ? 'click' : 'tap';
    this._taps.delegate(this._contentSolve ? this : document.body, type, this._view.bar.selector(name), act, this);
  }

  setMobileUI(shell: Shell): void {
    this._shell = shell;
  }

  private _followPreference({ preferenceName, preferenceValue }: PreferenceChange): void {
    const changed = settingsFrom({ [preferenceName]: preferenceValue });
    const { hideClock, distractionFreeBoardSize } = Object.assign(this.conf, changed);
    const { isReady, terms } = this._attempt;
    this._view.distractionFree.setBoardSize(distractionFreeBoardSize);
    if (hideClock || isReady) this._view.bar.showClock(!hideClock && !terms.isViewed);
  }

  private _followFullscreen(isFullscreen: boolean): void {
    const { distractionFree, bar } = this._view;
    const { hasProblem, isActive, isRevealed } = this._attempt;
    if (!this.conf.distractionFreeSolving && !distractionFree.isOn) return;
    distractionFree.turn(isFullscreen);
    bar.showButtons({ solution: hasProblem && !isActive && (isFullscreen || !isRevealed) });
  }

  // The state of solving

  /**
   * What notices need to know. The answer to a failed problem needs time, and a notice would cover it. If the next
   * problem has begun automatically, notices can be read together with the last result, which is still in sight.
   */
  private _solvingState(): SolvingState {
    const { isSolving, result, distractionFree } = this._view;
    if (distractionFree.isBare) return { isSolving: true, isBusy: true }; // also between the problems
    const isAnswer = this._attempt.isRevealed && result.isCorrect === false;
    return { isSolving, isBusy: isSolving ? result.isCorrect === undefined : isAnswer };
  }

  /** Also answers while the screen isn't set up yet. */
  isProblemActive(): boolean {
    return Boolean(this._context?.attempt.isActive);
  }

  /** Counts a distraction: the user has looked elsewhere. */
  incL(): void {
    if (this._attempt.isActive) this._attempt.distractions++;
  }

  /** Shows which side the user plays. */
  showSolver(): void {
    this._view.showSolver(this.probData && this._attempt.terms.solver);
  }

  setToBaseUrl(): void {
    if (!this._contentSolve) showAddress(this._kind);
  }

  setProblemUrl(problemId: number | undefined): void {
    const { isViewed, isFromPosition } = this._attempt.terms;
    if (problemId && !isFromPosition && !this._contentSolve) showAddress(this._kind, problemId, isViewed);
  }

  // The panel of interactive problems

  showInteractivePanel(): void {
    this._view.interactive.show();
  }

  hideInteractivePanel(): void {
    this._view.interactive.show(false);
  }

  setInteractiveStatus(text: string, extraClass?: string): void {
    this._view.interactive.setStatus(text, extraClass);
  }

  /** Shows a comment, unless the user prefers to solve without comments. */
  setInteractiveComment(text: MarkupText = '', { useMarkDown = false } = {}): void {
    const { disableStudyCommentsAllMoves: never, disableStudyCommentsFirstMove: notFirst } = this.conf;
    const comment = never || (notFirst && !this._attempt.hasMoved) ? '' : text;
    if (useMarkDown) this._view.interactive.setMarkdown(String(comment));
    else this._view.interactive.setComment(html`${comment}`);
  }

  resetInteractiveUI(): void {
    this._view.interactive.reset();
  }

  // The content of books

  /** Doesn't escape `content`: it must be the app's own markup. */
  setContentPanel(content: MarkupText): void {
    fill(this._view.content, trusted(content));
  }

  showContentPanel(): void {
    this.classList.add('ov-content-using-panel');
  }

  hideContentPanel(): void {
    this.classList.remove('ov-content-using-panel');
  }

  showProblemsInfo(): void {
    this._view.show('.ov-problems-left-column', true);
  }
}
