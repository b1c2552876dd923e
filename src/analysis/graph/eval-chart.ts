import { line } from 'd3-shape';
import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { bestBy } from '../../foundation/util/lists.ts';
import { axes, type ChartScales, fitScales, stages } from './chart-frame.ts';
import type { EvalGraphPoint, GameGraph } from './points.ts';

/** The share of a move's width that is left free between bars. */
const GAP_SHARE = 0.25;
const MAX_BAR_WIDTH_PX = 24;

/** Draws the evaluations of a game as bars, and the players' thinking times as lines over them. */
export class EvalChart {
  private readonly _holder: Element;
  private _graph: GameGraph | undefined;
  private _scales: ChartScales | undefined;
  private _isShown: (point: EvalGraphPoint) => boolean = () => true;
  private _shown: readonly EvalGraphPoint[] = [];
  private _current: EvalGraphPoint | undefined;

  constructor(holder: Element) {
    this._holder = holder;
  }

  /**
   * Draws the moves of a game for which `isShown` returns true, in the size of the holder. A hidden holder has no size,
   * so call this again when it shows.
   */
  draw(graph: GameGraph, isShown: (point: EvalGraphPoint) => boolean): void {
    this._graph = graph;
    this._isShown = isShown;
    this._shown = graph.points.filter(isShown);
    const { clientWidth: width, clientHeight: height } = this._holder;
    if (width === 0) return;
    const scales = fitScales(graph, width, height);
    this._scales = scales;
    const isFiltered = this._shown.length < graph.points.length;
    const times = graph.maxThinkTime > 0 && [WHITE, BLACK].map((colour) => this._timeLine(colour as Colour, scales));
    fill(
      this._holder,
      html`<svg width="${width}" height="${height}" class="${isFiltered && 'ov-eval-filtered'}">
        ${axes(graph, scales)}
        <path class="ov-eval-bars" d="${this._shown.map((point) => bar(point, scales)).join('')}"/>
        ${times}${stages(graph, scales)}<g class="ov-eval-current"></g>
      </svg>`,
    );
    this.highlight(this._current);
  }

  /** Marks the move that the board shows. */
  highlight(point: EvalGraphPoint | undefined): void {
    this._current = point;
    const place = this._holder.querySelector('.ov-eval-current');
    if (place && this._scales) fill(place, html`${point && this._mark(point, this._scales)}`);
  }

  /** The point nearest to a `clientX`, among those that are shown. */
  pointAt(clientX: number): EvalGraphPoint | undefined {
    const place = this._scales?.move.invert(clientX - this._holder.getBoundingClientRect().left) ?? 0;
    return bestBy(this._shown, Math.min, ({ moveNumber }) => Math.abs(moveNumber - place)) ?? undefined;
  }

  /**
   * The shown point that is `steps` after the current one, or before it if negative. At most the last or the first one.
   */
  pointBeside(steps: number): EvalGraphPoint | undefined {
    const here = this._current?.moveNumber ?? 0;
    const later = this._shown.filter(({ moveNumber }) => moveNumber > here);
    const earlier = this._shown.filter(({ moveNumber }) => moveNumber < here);
    return steps > 0 ? (later[steps - 1] ?? later.at(-1)) : (earlier.at(steps) ?? earlier[0]);
  }

  private _mark(point: EvalGraphPoint, scales: ChartScales): Markup {
    const [x, isShown] = [scales.move(point.moveNumber), this._isShown(point)];
    const hasTime = isShown && this._graph?.maxThinkTime;
    return html`<path class="ov-eval-here" d="M${x},${scales.top}V${scales.bottom}"/>
      ${isShown && html`<path class="ov-eval-current-bar" d="${bar(point, scales)}"/>`}
      ${hasTime && html`<circle class="ov-eval-current-time" cx="${x}" cy="${scales.time(point.thinkTime)}" r="4"/>`}`;
  }

  /** The line of a player's times. It breaks where moves are hidden, so that single moves become dots. */
  private _timeLine(colour: Colour, { move, time }: ChartScales): Markup {
    const path = line<EvalGraphPoint>()
      .x(({ moveNumber }) => move(moveNumber))
      .y(({ thinkTime }) => time(thinkTime))
      .defined(this._isShown)
      .digits(1);
    const points = this._graph?.points.filter((point) => point.colour === colour) ?? [];
    return html`<path class="ov-eval-time ov-eval-time-${colour === WHITE ? 'white' : 'black'}" d="${path(points)}"/>`;
  }
}

/** A vertical bar from 0 to the evaluation. */
function bar({ moveNumber, eval: score }: EvalGraphPoint, { move, eval: scale }: ChartScales): string {
  const width = Math.min(Math.max(1, (move(1) - move(0)) * (1 - GAP_SHARE)), MAX_BAR_WIDTH_PX);
  const [left, foot, end] = [move(moveNumber) - width / 2, scale(0), scale(score)].map((value) => value.toFixed(1));
  return `M${left},${foot}V${end}h${width.toFixed(1)}V${foot}z`;
}
