import type { SvgBuilder } from '../../../foundation/page/svg-builder.ts';

export interface Point {
  x: number;
  y: number;
}

interface SmoothLineOptions {
  /** Fills the area below the line. It ends a little below the lowest point. */
  fillUnder?: boolean;
  className?: string;
}

/** The control points are at 1 / `TENSION` of the distance between two points. */
const TENSION = 3;

/** A curve through points, from left to right, that is level at each of them. It takes the drawing's colours. */
export class SmoothLine {
  private readonly _path: SVGElement | undefined;

  constructor(svg: SvgBuilder, points: readonly Point[], { fillUnder, className }: SmoothLineOptions = {}) {
    const [first, ...rest] = points;
    if (!first) return;
    svg.startPath().moveTo(first.x, first.y);
    let last = first;
    for (const point of rest) {
      const reach = (point.x - last.x) / TENSION;
      svg.cubicCurveTo(last.x + reach, last.y, point.x - reach, point.y, point.x, point.y);
      last = point;
    }
    if (fillUnder) {
      const bottom = Math.trunc(1.05 * Math.max(...points.map(({ y }) => y)));
      svg.lineTo(last.x, bottom).lineTo(first.x, bottom).close();
    }
    this._path = svg.append().lastElement();
    this.attr('class', `ov-smooth-line ${className ?? ''}`.trim());
  }

  attr(name: string, value: string): void {
    this._path?.setAttribute(name, value);
  }

  destroy(): void {
    this._path?.remove();
  }
}
