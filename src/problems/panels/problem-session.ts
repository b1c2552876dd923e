import '../../chess/clock-element.ts';
import './views/rating-minigraph.ts';
import type { ClockElement } from '../../chess/clock-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { hear, tell } from '../../foundation/net/ask.ts';
import { onMessage, socketOf } from '../../foundation/net/element-socket.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { ChessProblems } from '../chess-problems.ts';
import { problemMessages } from '../problem-messages.ts';
import { CollapsiblePanel } from './collapsible-panel.ts';
import type { SessionReply, SessionResultPoint } from './panel-records.ts';
import type { RatingMiniGraph } from './views/rating-minigraph.ts';
import { sessionHeader, sessionTable } from './views/session-statistics.ts';

/** What the graph needs to load the problem of a tapped point. */
type SessionScreen = Pick<ChessProblems, 'getProblem' | 'isProblemActive'>;

/**
 * The current session, with its clock, its statistics and a graph of the rating. It began when the set was chosen, or
 * when the last session ended.
 */
export class ProblemSession extends CollapsiblePanel {
  /** How many results the graph shows. */
  static readonly DEFAULT_SESSION_HISTORY_SIZE = 20;

  problemId: number | undefined;
  private _screen: SessionScreen | undefined;
  private _problemSetId: number | undefined;
  /** The results of this session. */
  private _results: SessionResultPoint[] = [];
  /** The last results in the set, including those of earlier sessions. */
  private _ratingsData: SessionResultPoint[] = [];

  setProblems(screen: SessionScreen): void {
    this._screen = screen;
  }

  getProblems(): SessionScreen | undefined {
    return this._screen;
  }

  /** Sets the problem set, and begins a new session. */
  setProblemSetId(id: number | undefined): void {
    this._problemSetId = id;
    this.resetSession();
  }

  getProblemSetId(): number | undefined {
    return this._problemSetId;
  }

  setProblemId(id: number | undefined): void {
    this.problemId = id;
  }

  resetSession(): void {
    this.resetClock();
    this._results = [];
    this.setRatingsData([]);
    this._drawStatistics();
    (this.querySelector('.ov-problem-end-session-button') as ButtonElement).disabled = false;
    this._requestRatings();
  }

  /** Counts a result. The graph shows it after `drawMiniGraph`. */
  addResult(point: SessionResultPoint): void {
    this._results.push(point);
    this._ratingsData = [...this._ratingsData, point].slice(-ProblemSession.DEFAULT_SESSION_HISTORY_SIZE);
    this._drawStatistics();
  }

  /** Replaces the graph's points, oldest first. */
  setRatingsData(points: SessionResultPoint[]): void {
    this._ratingsData = points;
    this.drawMiniGraph();
  }

  drawMiniGraph(): void {
    const graph = this.querySelector('rating-minigraph') as RatingMiniGraph;
    graph.setProblemSession(this);
    graph.drawGraph(this._ratingsData);
  }

  resetClock(): void {
    this._clock.reset();
    this._clock.start();
  }

  stopClock(): void {
    this._clock.stop();
  }

  /** Stops the clock until `resumeClock`. */
  pauseClock(): void {
    this._clock.pause();
  }

  resumeClock(): void {
    this._clock.resume();
  }

  isVisible(): boolean {
    return !this._section.classList.contains('ov-hidden');
  }

  /** Hides the section, or shows it open. */
  toggleVisible(): void {
    if (this.isVisible()) {
      this.hide();
      return;
    }
    this.show();
    this.showSessionInfo(true);
    this.closest('ov-collapsible')?.scrollIntoView({ block: 'nearest' }); // in books, it is below the moves
  }

  /** Opens or closes the section. */
  showSessionInfo(show: boolean): void {
    if (show) this._section.expand();
    else this._section.collapse();
  }

  protected _start(): void {
    const id = this.dataset.id ?? 'tactics';
    const endButton = ButtonElement.create(
      { label: translate('End session'), raised: true },
      'ov-hidden ov-problem-action-button ov-problem-end-session-button',
    );
    fill(
      this,
      html`<ov-clock data-id="problem-session" count-up="true" show-fractional="false" set-title="false" always-show-seconds="true"></ov-clock>
        <rating-minigraph data-id="${id}"></rating-minigraph>
        <div class="ov-problem-session-table-summary-holder"></div>${endButton}`,
    );
    const take = ({ problemSetId, sessionData, errorResult }: SessionReply) => {
      if (!errorResult && sessionData && problemSetId === this._problemSetId) this.setRatingsData(sessionData);
    };
    this._drawStatistics();
    this.drawMiniGraph();
    hear(socketOf(this), problemMessages, 'get-problem-session-data', take, this._life.signal);
    onEnd(this._life.signal, () => this._clock.destroy());
    // Another device may have added results since the session began.
    const graph = this.querySelector('rating-minigraph') as Element;
    const sight = new IntersectionObserver(([place]) => place?.isIntersecting && this._requestRatings());
    sight.observe(graph);
    const reconnected = () => graph.checkVisibility() && this._requestRatings();
    onMessage(socketOf(this), 'connectionStarted', reconnected, this._life.signal);
    onEnd(this._life.signal, () => sight.disconnect());
  }

  private _requestRatings(): void {
    if (this._problemSetId === undefined) return;
    const request = { problemSetId: this._problemSetId, sessionSize: ProblemSession.DEFAULT_SESSION_HISTORY_SIZE };
    tell(socketOf(this), problemMessages, 'get-problem-session-data', request);
  }

  private get _clock(): ClockElement {
    return this.querySelector('ov-clock') as ClockElement;
  }

  private _drawStatistics(): void {
    this._section.setHeaderContent(sessionHeader(this._results));
    fill(this.querySelector('.ov-problem-session-table-summary-holder') as Element, sessionTable(this._results));
  }
}

customElements.define('problem-session', ProblemSession);
