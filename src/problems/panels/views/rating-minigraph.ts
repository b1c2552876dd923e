/*
 * Plots the ratings of results as a smooth line with a dot for each, and shows a card with the
 * board for the dot nearest to the pointer. `drawGraph` stores the rated results and numbers the
 * dots by their index in that list; pointer events turn a position into such an index and mark it.
 * One point at most is marked, and an abort controller undoes all that its mark set up. A click
 * loads the marked problem through the session, if one is set and its screen has no active
 * problem.
 */
import './rating-minigraph.css';
import '../../../board/view/fen-board.ts';
import { numberText } from '../../../foundation/i18n/number-text.ts';
import { translate, translateSub } from '../../../foundation/i18n/translate.ts';
import { fill, html, type Markup } from '../../../foundation/markup.ts';
import { SvgBuilder } from '../../../foundation/page/svg-builder.ts';
import { TooltipManager } from '../../../ui/notices/tooltip.ts';
import { outcomeClass } from '../outcome.ts';
import { note } from '../panel-note.ts';
import type { SessionResultPoint } from '../panel-records.ts';
import { ProblemResult } from '../problem-result.ts';
import type { ProblemSession } from '../problem-session.ts';
import { type Point, SmoothLine } from './smooth-line.ts';

type RatedPoint = SessionResultPoint & { rating: number };

/** The y of the lowest rating. Coordinates are in percent of the graph's width and height. */
const BOTTOM_PERCENT = 96;

/**
 * A graph of the user's rating over the last results. Pointing at a result shows its problem. A tap on the marked
 * result loads this problem.
 */
export class RatingMiniGraph extends HTMLElement {
  /**
   * The card is built from the marked point, so `_mark` has to store the new mark before it shows
   * the tip.
   */
  private readonly _tooltips = new TooltipManager(this, '.ov-rating-point', {
    createFunction: (dot, _, place) => this._tooltips.renderTooltip(dot, this._markedCard(), place),
  });
  private _session: ProblemSession | undefined;
  /**
   * Either empty or at least two long, because both the choice of a point and `placesOf` work with
   * the length less one.
   */
  private _points: RatedPoint[] = [];
  /**
   * Aborting `life` hides the line and the tip and removes the listeners outside the graph.
   */
  private _marked: { index: number; life: AbortController } | undefined;
  /** The index of the point that was marked before the current press. */
  private _markedAtPress: number | undefined;

  constructor() {
    super();
    this.addEventListener('pointerdown', (event) => {
      // This must be read before `_pointAt` moves the mark. A first touch on a point then just
      // shows its card, and a second one loads it, while a mouse has marked the point by hovering
      // and needs one click.
      this._markedAtPress = this._marked?.index;
      this._pointAt(event);
    });
    this.addEventListener('pointermove', (event) => this._pointAt(event));
    this.addEventListener('pointercancel', () => this._unmark());
    // Touch screens fire this whenever the finger is lifted, but the point must stay marked to be read.
    this.addEventListener('pointerleave', ({ pointerType }) => pointerType === 'mouse' && this._unmark());
    this.addEventListener('click', () => this._loadMarked());
  }

  disconnectedCallback(): void {
    this.destroy();
  }

  setProblemSession(session: ProblemSession): void {
    this._session = session;
  }

  /** Draws the ratings of results, oldest first. Needs at least two. */
  drawGraph(results: readonly SessionResultPoint[]): void {
    // The mark refers to elements that are about to be replaced and to an index in the old list,
    // so it has to go first.
    this._unmark();
    // Results without a rating are dropped, so an index counts rated points, not places in
    // `results`.
    const points = results.filter((result): result is RatedPoint => typeof result.rating === 'number');
    this._points = points.length < 2 ? [] : points;
    if (points.length < 2) {
      fill(this, note(translate('Your rating graph appears after two problems')));
      return;
    }
    const places = placesOf(points);
    const dots = points.map(
      ({ correct, rating }, i) =>
        html`<circle class="ov-rating-point ${outcomeClass(correct)}" cx="${places[i]?.x}%" cy="${places[i]?.y}%" r="4" role="img" aria-label="${rating}" data-id="${i}" />`,
    );
    fill(
      this,
      html`<svg role="group" aria-label="${translate('Rating')}"><svg viewBox="0 0 100 100" preserveAspectRatio="none"></svg><line class="ov-hidden ov-rating-graph-dropline" y2="100%" />${dots}</svg>`,
    );
    // The inner svg is stretched from 100 by 100 units to the graph's size, so percentages serve
    // as its coordinates. The dots stay in the outer one, where they aren't distorted.
    const drawing = new SvgBuilder(this.querySelector('svg > svg') as SVGElement);
    new SmoothLine(drawing, places, { fillUnder: true, className: 'ov-rating-graph-area' });
    new SmoothLine(drawing, places);
  }

  destroy(): void {
    this._unmark();
  }

  private _pointAt({ clientX }: PointerEvent): void {
    // While the note stands in for the graph there is no svg, and pointing does nothing.
    const graph = this.querySelector('svg')?.getBoundingClientRect();
    if (!graph) return;
    // A finger that started on the graph can move beyond its edges, and then the first or last
    // point stays chosen.
    const along = Math.min(Math.max((clientX - graph.left) / graph.width, 0), 1);
    // Picks the nearest of evenly spaced points. With five points and 0.6 of the width, 0.6 * 4 -
    // 0.5 is 1.9, which gives index 2; exactly halfway, the left one wins. At the left edge the
    // result is -0, which `Math.abs` makes 0.
    const index = Math.abs(Math.ceil(along * (this._points.length - 1) - 0.5));
    // Moves that stay nearest to the same point keep its tip open instead of building it again.
    if (index !== this._marked?.index) this._mark(index);
  }

  private _mark(index: number): void {
    this._unmark();
    const life = new AbortController();
    const { signal } = life;
    this._marked = { index, life };
    const dot = this.querySelector(`.ov-rating-point[data-id="${index}"]`) as Element;
    const line = this.querySelector('.ov-rating-graph-dropline') as Element;
    // Both ends get the dot's x, which makes the line vertical.
    for (const end of ['x1', 'x2']) line.setAttribute(end, dot.getAttribute('cx') as string);
    line.classList.remove('ov-hidden');
    dot.classList.add('ov-rating-point-marked');
    this._tooltips.showTipForElement(dot, true);
    // The line and the dot are held by this closure, so the clean-up reaches the right dot
    // whatever is marked next.
    signal.addEventListener('abort', () => {
      line.classList.add('ov-hidden');
      dot.classList.remove('ov-rating-point-marked');
      this._tooltips.hideTip();
    });
    // Scrolling inside another element doesn't bubble, so the listeners need the capture phase to
    // notice it. Events inside the graph are left to its own handlers.
    const elsewhere = ({ target }: Event) => !this.contains(target as Node | null) && this._unmark();
    for (const type of ['pointerdown', 'scroll']) document.addEventListener(type, elsewhere, { capture: true, signal });
    // The phone's back button leaves the view without a touch.
    window.addEventListener('popstate', () => this._unmark(), { signal });
  }

  private _unmark(): void {
    // The abort runs the clean-up of `_mark` at once, before the mark is forgotten. With nothing
    // marked, the call has no effect.
    this._marked?.life.abort();
    this._marked = undefined;
  }

  private get _markedPoint(): RatedPoint | undefined {
    return this._marked && this._points[this._marked.index];
  }

  private _markedCard(): Markup | undefined {
    return this._markedPoint && card(this._markedPoint);
  }

  private _loadMarked(): void {
    const screen = this._session?.getProblems();
    const id = this._markedPoint?.problem_id;
    // Nothing is loaded if this very press has moved the mark or if a problem is still being
    // played.
    if (id === undefined || this._marked?.index !== this._markedAtPress || !screen || screen.isProblemActive()) return;
    this._unmark();
    screen.getProblem(id);
  }
}

/** The highest rating sits at the top. */
function placesOf(points: readonly RatedPoint[]): Point[] {
  // For the ratings 1508, 1499, 1498.5, 1510.5 and 1503.5 the span is 12, so 1510.5 gets y 0,
  // 1498.5 gets 96 and 1508 gets 20, while x runs 0, 25, 50, 75, 100. Equal ratings have a span of
  // 0 and lie on a level line at 48, without a division by zero.
  const ratings = points.map(({ rating }) => rating);
  const highest = Math.max(...ratings);
  const span = highest - Math.min(...ratings);
  return ratings.map((rating, i) => ({
    x: (100 * i) / (ratings.length - 1),
    y: BOTTOM_PERCENT * (span ? (highest - rating) / span : 0.5),
  }));
}

function card({ startPosition = '', correct, rating, change = 0, seconds = 0, ...problem }: RatedPoint): Markup {
  // The second field of a FEN is the side to move, so the board is turned when Black begins. An
  // empty position has no such field and isn't turned.
  const flipped = startPosition.split(' ')[1] === 'b' && html` flipped="true"`;
  return html`<div class="ov-rating-graph-card">
    <fen-board class="${outcomeClass(correct, change)}-border" boardSize="100px" fen="${startPosition}"${flipped}></fen-board>
    <div>${ProblemResult.getRatingChangeHtml(rating, change)} ${translateSub('{SECONDS}s', { SECONDS: seconds })}</div>
    <div>#${problem.problem_id} (${numberText(problem.problem_rating ?? 0)})</div>
  </div>`;
}

customElements.define('rating-minigraph', RatingMiniGraph);
