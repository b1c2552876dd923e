/*
 * Builds five pieces on tapering slabs and the knight on an outline of its own, then carves a
 * knot, a cross or a spiral into them through `lines`. Carvings are placed by their own
 * coordinates and not by the slab, so a narrower stone needs a smaller carving.
 */
import { ball, type Family, moved, trim, turned } from '../figure.ts';

const stone = (top: number, neck: number, reach: number) => turned(`M0 ${top}H${neck}L${reach} 40H0`);
/**
 * Drawn around (0, 0), with three corners about 5 from the middle, so that `y` places its centre
 * and `size` its scale. Three outer arcs join the corners, and three inner curves cross between
 * them.
 */
const knot = (y: number, size: number) =>
  moved(
    'M0-5A5.8 5.8 0 0 1 4.3 2.5 5.8 5.8 0 0 1-4.3 2.5 5.8 5.8 0 0 1 0-5M0-5Q-4 2.3 4.3 2.5Q0-4.6-4.3 2.5Q4 2.3 0-5',
    0,
    y,
    size,
  );
/**
 * Three half circles of radius 1, 2.1 and 3.2, each starting where the last one ended. They span
 * from x - 2.2 to x + 4.2, so the middle lies at x + 1 and not at x: the pawn's -0.8 centres it at
 * 0.2.
 */
const spiral = (x: number, y: number) => `M${x} ${y}a1 1 0 0 1 2 0a2.1 2.1 0 0 1-4.2 0a3.2 3.2 0 0 1 6.4 0`;

/** Standing stones, carved with knots and spirals. */
export const stones: Family = {
  king: {
    parts: [trim(ball(0, 13.6, 8.2)), stone(22, 5.6, 12), turned('M0 3H3.2L2 11.6 11 10.4V16.8L2 15.6 3.2 23H0')],
    lines: knot(33, 1.05),
  },
  queen: {
    parts: [
      stone(21, 5.6, 11.6),
      trim(turned('M0 4.4Q3.4 9 2.8 14.4Q4.4 9 8.4 7Q9.4 12 7 16.6Q10 13.4 14 13Q12.6 20 6 23H0')),
    ],
    lines: knot(33, 1.05),
  },
  rook: {
    parts: [stone(18, 7.6, 11.6), trim(turned('M0 8.6H2.3V12.4H5.8V8.6H10.4V19H0'))],
    lines: knot(31, 1.2),
  },
  bishop: {
    parts: [stone(23, 4, 10), trim(turned('M0 5C4 9 8 13 8 18Q8 22 4.6 25H0'))],
    lines: `M0 12.4v8.4M-3.2 16h6.4${knot(34, 0.85)}`,
  },
  knight: {
    parts: [
      trim(
        'M-1 8C2 4.6 7 5.6 7.4 9 11.4 8.4 14 12 12.6 15.4 16.4 17 16.6 21.4 13.8 23.4 16.4 26.4 15 30.6 10 31.6L3 24z',
      ),
      'M-10.6 40C-10 31-4 27-1.6 21Q-4 22.4-6.8 22L-10 25C-12.4 25.6-15 23.2-14.4 21L-8.8 12Q-7.4 9.8-5 9.2L-5.4 4.6Q-1.8 5.8-.6 8.8C7 10 9.6 17 9.8 24L11.6 40z',
    ],
    lines: spiral(0.4, 33),
    marks: ball(-5, 14.2, 1.2),
  },
  pawn: { parts: [stone(23, 3.8, 9), trim(ball(0, 19, 5.8))], lines: spiral(-0.8, 34) },
};
