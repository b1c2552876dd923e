/*
 * Builds each figure from its own upper parts and a shared `foot`, spread into the end of the list
 * so that it covers the lower edge of the body. The pawn and the others differ mainly in how far
 * their feet reach.
 */
import { ball, bar, cross, type Family, trim, turned } from '../figure.ts';

/**
 * The skirt ends at y = 37, a little below the bar's top at 36.6, so no gap shows. The bar ends at
 * 40, the ground. For 13, the skirt widens from 9 to 12.2.
 */
const foot = (reach: number) => [turned(`M0 32.5H${reach - 4}q3.2 1 3.2 4.5H0`), trim(bar(reach, 36.6, 3.4, 1.2))];
/**
 * It runs to y = 33, half a unit under the foot's top. Keep `reach` below the foot's minus 4, or
 * its corners stick out: the king has 8 against 9.
 */
const stem = (top: number, neck: number, reach: number) => turned(`M0 ${top}H${neck}Q${neck} 30 ${reach} 33H0`);

/** Turned wooden pieces, as they stand on a club's tables. */
export const tournament: Family = {
  king: {
    parts: [
      trim(cross(2.8, 9, 2.8)),
      stem(21, 3.8, 8),
      turned('M0 10.6Q5 10.6 8.4 13C7.8 16 5.6 18 5 21H0'),
      trim(bar(7.6, 20, 3)),
      ...foot(13),
    ],
  },
  queen: {
    parts: [
      trim(ball(0, 6.2, 2.2)),
      stem(21, 3.3, 7.6),
      turned('M0 8.4L2.4 12.6 5.4 8.4 6.2 13 10.6 10C8.4 14 5.4 17 4.6 21H0'),
      trim(bar(7.2, 20, 3)),
      ...foot(12.5),
    ],
  },
  rook: {
    parts: [
      turned('M0 18H6Q6 28 8.2 33H0'),
      turned('M0 9h2.3v3.4h3.3V9h4.2v7L7 19H0'),
      trim(bar(8, 17.6, 2.8)),
      ...foot(12.5),
    ],
  },
  bishop: {
    parts: [
      stem(24, 3, 7),
      'M0 8.5Q1.7 9.7 3 11.2L-.6 17 1.2 18 4.7 13.4C8.2 18.8 7 22 4 24H-4C-8.6 20.6-7.6 14 0 8.5z',
      trim(ball(0, 7, 2.1)),
      trim(bar(6.8, 23.2, 3)),
      ...foot(11.8),
    ],
  },
  knight: {
    parts: [
      trim('M-1 7C9 5.5 13.8 14 12.6 23 12 27.5 9.8 30 8.5 33H2z'),
      'M-8 33C-8.4 28.5-4.2 26-1.8 23-1 22-.8 20.8-1.2 19.8-2.6 21.2-4.8 21.6-6.6 21.4-8 22.2-8.6 23.8-10.2 24-12 24.2-14.2 22.4-13.8 20.4-12 17.5-10 15-8.6 12.4-7.8 10.8-6.4 9.6-4.8 9L-4.8 4.8C-2.8 5.4-1.2 6.8-.4 8.6 6.4 9.4 9.4 16 8.8 22.6 8.4 26.6 6.6 30 6.8 33z',
      ...foot(12.5),
    ],
    lines: 'M-1.2 19.8Q.6 18 .2 15.6M-11.4 20.6l.6-.7',
    marks: ball(-5, 13.8, 1.15),
  },
  pawn: { parts: [stem(23, 2.8, 6.4), ball(0, 16.6, 5.4), trim(bar(6.4, 21.2, 2.8)), ...foot(10.6)] },
};
