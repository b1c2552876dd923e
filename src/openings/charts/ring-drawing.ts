import { arc } from 'd3-shape';
import { colon } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { type RingNode, sumOf } from './sunburst-rings.ts';

/** Where the rings begin and end, in px from the middle. */
export interface RingRoom {
  inner: number;
  outer: number;
}

/** A part of the circle, in radians from the top. */
interface Sector {
  from: number;
  to: number;
}

const CIRCLE = 2 * Math.PI;
/** Segments with a smaller share of the rings have no room for a name. Outer segments count more: they are longer. */
const NAMED_SHARE = 0.045;
const LETTER_WIDTH_PX = 6.5;
const LETTER_HEIGHT_PX = 10;

/**
 * Draws each move as a segment of a ring around the drawing's origin, with the first moves in the innermost ring. The
 * attribute `data-place` is the move's place in the tree: "0.2" is the third reply to the first move.
 */
export function drawRings(rings: readonly RingNode[], { inner, outer }: RingRoom): Markup {
  const width = Math.max(0, outer - inner) / depthOf(rings);
  const total = sumOf(rings);
  const shape = arc<Sector & { innerRadius: number; outerRadius: number }>()
    .startAngle(({ from }) => from)
    .endAngle(({ to }) => to)
    .digits(1);

  const segment = (node: RingNode, sector: Sector, path: readonly number[]): Markup => {
    const innerRadius = inner + (path.length - 1) * width;
    const size = { innerRadius, outerRadius: innerRadius + width };
    const { color, borderColor } = node.itemStyle;
    const room = (sector.to - sector.from) * innerRadius;
    const hasRoom = width >= LETTER_HEIGHT_PX && node.name.length * LETTER_WIDTH_PX < room;
    const isNamed = hasRoom && (node.value * (1 + (path.length + 1) / 5)) / total > NAMED_SHARE;
    return html`<g class="ov-sunburst-segment" role="button" data-place="${path.join('.')}">
      <title>${node.name}${colon()}${node.count}</title>
      <path d="${shape({ ...sector, ...size })}" fill="${color}" ${borderColor && html`stroke="${borderColor}"`}/>
      ${isNamed && nameIn(node, sector, innerRadius + width / 2)}
    </g>${siblings(node.children, sector, node.value, path)}`;
  };
  const siblings = (nodes: readonly RingNode[], { from, to }: Sector, whole: number, path: readonly number[]) => {
    let start = from;
    return nodes.map((node, i) => {
      const end = start + ((to - from) * node.value) / whole;
      const sector = { from: start, to: end };
      start = end;
      return segment(node, sector, [...path, i]);
    });
  };
  return html`${siblings(rings, { from: 0, to: CIRCLE }, total, [])}`;
}

/** The moves from the first ring to a segment, which is given by its `data-place`. */
export function movesTo(rings: readonly RingNode[], place: string): RingNode[] {
  let siblings = rings;
  return place.split('.').flatMap((i) => {
    const node = siblings[Number(i)];
    siblings = node?.children ?? [];
    return node ?? [];
  });
}

/** The name of a move. It follows the ring, and is never upside down. */
function nameIn({ name, label }: RingNode, { from, to }: Sector, radius: number): Markup {
  const angle = (from + to) / 2;
  const isBelow = angle > CIRCLE / 4 && angle < (3 * CIRCLE) / 4;
  const turn = (angle / CIRCLE) * 360 + (isBelow ? 180 : 0);
  return html`<text transform="rotate(${turn.toFixed(1)})" y="${(isBelow ? radius : -radius).toFixed(1)}" dy="0.35em" fill="${label.color}">${name}</text>`;
}

const depthOf = (nodes: readonly RingNode[]): number => Math.max(1, ...nodes.map((node) => 1 + childDepth(node)));

const childDepth = ({ children }: RingNode) => (children.length > 0 ? depthOf(children) : 0);
