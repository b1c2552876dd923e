/*
 * Draws the six pieces from straight edges, with a body standing in a wide foot and ridges in
 * `lines` that divide the body into facets. The outlines and ridges share corner points, so moving
 * a corner means moving the ridge that ends there or close to it.
 */
import { type Family, pair, trim, turned } from '../figure.ts';

/**
 * The shoulder lies 4.5 inside the reach, and every body has its lower corner at that point: 13
 * gives (8.5, 33), 12 gives 7.5 and 10.5 gives 6. Change a reach together with its body. The
 * body's tip at 35.6 dips below the shoulder, so no gap opens.
 */
const foot = (reach: number) => trim(turned(`M0 33H${reach - 4.5}L${reach} 37.6 0 41`));

/** Pieces cut like crystals. */
export const faceted: Family = {
  king: {
    parts: [
      turned('M0 2.6L2.2 4.8 1.4 6.6 4.4 5.8 6.2 8 4.4 10.2 1.4 9.4 2 14H0'),
      turned('M0 12.4L11.6 16.6 4.6 26 8.5 33 0 35.6'),
      foot(13),
    ],
    lines: `${pair('M10.6 16.8L0 20.4 4.2 26')}M0 20.4V33`,
  },
  queen: {
    parts: [turned('M0 4.4L3.2 15 8.2 7.4 8 17 15 12.4 4.6 27 8.5 33 0 35.6'), foot(13)],
    lines: `${pair('M3.2 15L0 26 8 17')}M0 26v7`,
  },
  rook: {
    parts: [turned('M0 10H2.4V13.8H6V9.4L10.6 8.4V17L6.6 21 8.5 33 0 35.6'), foot(13)],
    lines: `${pair('M10 17L0 19.6')}M0 19.6V33`,
  },
  bishop: {
    parts: [turned('M0 4.6L8.6 19.4 3.2 27.4 7.5 33 0 35.6'), foot(12)],
    lines: 'M-8 19.4L0 23 8 19.4M0 23V33M3.2 12.4L-1 18',
  },
  knight: {
    parts: [
      'M-8.5 33L-1 21-6.6 22-10.6 25.2-14.8 21-7.4 10.6-4.6 9.4-5 4.2.4 8.4 8.4 11 13 21 8.5 33 0 35.6z',
      foot(13),
    ],
    lines: 'M-1 21L2.6 15.4.4 8.8M2.6 15.4L12.4 21 0 33',
    marks: 'M-7 15.4L-4.6 13-3 14.8z',
  },
  pawn: {
    parts: [turned('M0 12L6.6 16.4 5.6 21.6 2.6 24.4 6 33 0 35.6'), foot(10.5)],
    lines: 'M-6 16.6L0 19.4 6 16.6M0 19.4V33',
  },
};
