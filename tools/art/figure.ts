// Figures are SVG paths in a box of 45 by 45: x runs from -22.5 to 22.5, y downwards, and they stand on y = 40.
import svgpath from 'svgpath';

/** A part in a style's second colour: a collar, a mane, a jewel. */
export interface Trim {
  trim: string;
}

/** The shape of one piece, without colours. */
export interface Figure {
  /** Filled and outlined, from back to front. */
  parts: (string | Trim)[];
  /** Lines written with a broad pen, instead of parts. */
  script?: string;
  /** Thin lines over the parts. */
  lines?: string;
  /** Areas in the colour of the lines, such as an eye. */
  marks?: string;
  /** Centres of eyes that are white with a dark pupil on both sides' pieces. */
  eyes?: [x: number, y: number][];
}

/** The six kinds of piece, as their classes name them. */
export const KINDS = ['king', 'queen', 'rook', 'bishop', 'knight', 'pawn'] as const;

/** Six figures in one style. */
export type Family = Record<(typeof KINDS)[number], Figure>;

/** Marks a path as a part in the second colour. */
export const trim = (path: string): Trim => ({ trim: path });

/** A circle. */
export const ball = (x: number, y: number, radius: number): string =>
  `M${x} ${y - radius}a${radius} ${radius} 0 0 1 0 ${2 * radius}a${radius} ${radius} 0 0 1 0 ${-2 * radius}z`;

/** A path and its mirror image. */
export const pair = (path: string): string => path + svgpath(path).scale(-1, 1).toString();

/** Scales a path, then moves it. The fixed point of the scaling is the middle of the box's upper edge. */
export const moved = (path: string, x: number, y: number, scale = 1): string =>
  svgpath(path).scale(scale).translate(x, y).toString();

/** Completes the outline of a symmetric shape from its right half, which must start and end on the axis. */
export function turned(half: string): string {
  const back: string[] = [];
  svgpath(half)
    .abs()
    .unshort()
    .iterate((segment, _index, x, y) => {
      const to = `${-x} ${y}`;
      if (segment[0] === 'C') back.unshift(`C${-segment[3]} ${segment[4]} ${-segment[1]} ${segment[2]} ${to}`);
      else if (segment[0] === 'Q') back.unshift(`Q${-segment[1]} ${segment[2]} ${to}`);
      else if (segment[0] === 'A') back.unshift(`A${segment.slice(1, 6).join(' ')} ${to}`);
      else if (segment[0] !== 'M') back.unshift(`L${to}`);
    });
  return `${half}${back.join('')}z`;
}

/**
 * A bar across the axis that reaches `reach` to each side. Its ends are round unless their radius `corner` is smaller.
 */
export function bar(reach: number, top: number, height: number, corner = height / 2): string {
  const arc = `a${corner} ${corner} 0 0 1`;
  return turned(
    `M0 ${top}H${reach - corner}${arc} ${corner} ${corner}v${height - 2 * corner}${arc} ${-corner} ${corner}H0`,
  );
}

/** An upright cross on the axis, `size` high, with arms `arm` thick. */
export function cross(top: number, size: number, arm: number): string {
  const reach = (size - arm) / 2;
  return turned(`M0 ${top}h${arm / 2}v${reach * 0.8}h${reach}v${arm}h${-reach}V${top + size}H0`);
}
