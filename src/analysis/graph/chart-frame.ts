import { type ScaleContinuousNumeric, scaleLinear, scaleSqrt } from 'd3-scale';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { type GameGraph, MAX_EVAL_PAWNS, numberAt } from './points.ts';

type Scale = ScaleContinuousNumeric<number, number>;

/** The scales for moves, evaluations and thinking times, and the edges of the drawing, in px. */
export interface ChartScales {
  move: Scale;
  eval: Scale;
  time: Scale;
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const MARGIN = { top: 20, right: 50, bottom: 30, left: 44 };
/** The right margin of a chart without times, which has no axis there. */
const NARROW_MARGIN = 12;
const EVAL_TICKS = [-20, -10, -5, -2, 0, 2, 5, 10, 20];
/** The height of the numbers beside an axis. */
const LINE_HEIGHT_PX = 14;

/**
 * Fits a game into a chart of the given size. Evaluations and times have square-root scales: small differences matter.
 */
export function fitScales({ points, maxThinkTime }: GameGraph, width: number, height: number): ChartScales {
  const { left, top } = MARGIN;
  const right = width - (maxThinkTime > 0 ? MARGIN.right : NARROW_MARGIN);
  const bottom = height - MARGIN.bottom;
  return {
    move: scaleLinear([0.5, points.length + 0.5], [left, right]),
    eval: scaleSqrt([-MAX_EVAL_PAWNS, MAX_EVAL_PAWNS], [bottom, top]).clamp(true),
    time: scaleSqrt([-maxThinkTime, maxThinkTime], [bottom, top]),
    left,
    right,
    top,
    bottom,
  };
}

export function axes(graph: GameGraph, scales: ChartScales): Markup {
  return html`${evalAxis(scales)}${graph.maxThinkTime > 0 && timeAxis(scales)}${moveAxis(graph, scales)}`;
}

/**
 * Lines where the middlegame and the endgame begin. Their names are at different heights, so that they don't overlap.
 */
export function stages({ gameStages: { middlegamePly, endgamePly } }: GameGraph, scales: ChartScales): Markup {
  const { bottom, top } = scales;
  // A game can reach the endgame without a middlegame, or begin in either.
  const hasMiddlegame = middlegamePly > 0 && middlegamePly !== endgamePly;
  return html`${hasMiddlegame && stage('middlegame', translate('Middlegame'), middlegamePly, bottom - 6, scales)}
    ${endgamePly > 0 && stage('endgame', translate('Endgame'), endgamePly, top + 12, scales)}`;
}

function evalAxis({ eval: scale, left, right }: ChartScales): Markup {
  const ticks = apart(EVAL_TICKS, scale).map((tick) => {
    const y = scale(tick);
    return html`<path class="ov-eval-grid" d="M${left},${y}H${right}"/><text x="${left - 6}" y="${y}" dy="0.32em" text-anchor="end">${tick}</text>`;
  });
  return html`${ticks}${axisName(translate('Eval'), 14, scale(0))}`;
}

function timeAxis({ time: scale, right }: ChartScales): Markup {
  const ticks = apart(scale.ticks(5), scale).map(
    (tick) => html`<text x="${right + 6}" y="${scale(tick)}" dy="0.32em">${Math.abs(tick)}</text>`,
  );
  return html`${ticks}${axisName(translate('Time'), right + MARGIN.right - 6, scale(0))}`;
}

function moveAxis(graph: GameGraph, { move: scale, bottom }: ChartScales): Markup {
  // In a short game, White's and Black's moves of the same number both have a tick. The first one is kept.
  const places = new Map(
    scale
      .ticks(5)
      .filter(Number.isInteger)
      .reverse()
      .map((tick) => [numberAt(tick, graph), scale(tick)]),
  );
  return html`${[...places].map(([number, x]) => html`<text x="${x}" y="${bottom + 18}" text-anchor="middle">${number}</text>`)}`;
}

/** The name of a vertical axis, written along it. */
function axisName(name: string, x: number, y: number): Markup {
  return html`<text text-anchor="middle" transform="translate(${x},${y})rotate(-90)">${name}</text>`;
}

/** A vertical line with its name, on the side that has room. */
function stage(
  name: string,
  label: string,
  place: number,
  y: number,
  { move, right, top, bottom }: ChartScales,
): Markup {
  const x = move(place);
  const isAtRight = x > right * 0.7;
  return html`<g class="ov-eval-stage ov-eval-stage-${name}">
    <path d="M${x},${top}V${bottom}"><title>${label}</title></path>
    <text x="${isAtRight ? x - 5 : x + 5}" y="${y}" text-anchor="${isAtRight ? 'end' : 'start'}">${label}</text>
  </g>`;
}

/** The values of an axis whose numbers have room. The middle and the ends have priority. */
function apart(ticks: readonly number[], scale: Scale): number[] {
  const byWeight = [...ticks].sort((a, b) => Number(b === 0) - Number(a === 0) || Math.abs(b) - Math.abs(a));
  const kept: number[] = [];
  for (const tick of byWeight) {
    if (kept.every((other) => Math.abs(scale(other) - scale(tick)) >= LINE_HEIGHT_PX)) kept.push(tick);
  }
  return kept;
}
