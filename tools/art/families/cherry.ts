/*
 * Describes six chess pieces as SVG path data, most of them a head, a belly and a collar over the
 * join. The helpers run once, when the module loads, and their paths go into `parts`, with single
 * strokes in `lines` and small shapes in `marks`. The rook and the knight bring their own bodies,
 * which also stand on y = 40.
 */
import { ball, bar, cross, type Family, pair, trim, turned } from '../figure.ts';

/**
 * The right half of the belly, from x = 0 and back. Since the curve arrives at y = 34 straight
 * down, the rounded bottom corner continues it without a kink. With a top of 22 and a reach of 13
 * it starts at (3, 22), is widest at (13, 34) and meets the ground at (7, 40).
 */
const fruit = (top: number, reach: number) =>
  turned(`M0 ${top}H3C3.6 ${top + 4} ${reach} ${top + 3} ${reach} 34Q${reach} 40 ${reach - 6} 40H0`);
/**
 * Takes the reach first, the other way round from `fruit`. It hides the join: the pawn's head ends
 * at 24.8 and its belly starts at 25, so a collar from 24 covers the gap.
 */
const collar = (reach: number, top: number) => trim(bar(reach, top, 2.8));

/** Small heads on round bellies. */
export const cherry: Family = {
  king: {
    parts: [
      cross(2.8, 10, 3),
      fruit(22, 13),
      turned('M0 13C3 10.4 10 10.4 10 15 10 18.6 6 20 5 22.4H0'),
      collar(7, 21.2),
    ],
  },
  queen: {
    parts: [
      fruit(22, 12.5),
      turned('M0 7Q1.4 12.6 3.6 14Q7.6 13.6 10.4 10.4Q9.6 18 4.6 22.4H0'),
      trim(ball(0, 6.2, 2.3) + pair(ball(10.6, 9.4, 2.2))),
      collar(7, 21.2),
    ],
  },
  rook: {
    parts: [
      turned('M0 20H6.4C6.4 26 12 28 12 34Q12 40 6 40H0'),
      turned('M0 9.4H2.2V13H5.4V9.4H9.6V16Q9.6 19 6.6 21H0'),
      collar(8.4, 19.8),
    ],
  },
  bishop: {
    parts: [fruit(24, 11), turned('M0 5.6C1.6 9.6 7 12.6 7 18.4Q7 22.4 3.6 24.6H0'), collar(6, 23.4)],
    lines: 'M3 13.6L-.6 19',
  },
  knight: {
    parts: [
      trim('M-1 7.4C9 5.6 14.4 14 12.4 22Q11.6 25.6 9 29L2 22z'),
      'M-6 40Q-12 40-12 34.6C-12 28-2.4 27.6-1.2 20.4Q-3.6 22-6.4 21.6C-8 23-9.4 24.4-11.4 23.8-13.6 23-14.4 21-13.2 19.2L-8.4 12Q-7 9.8-4.8 9.2L-4.8 4.8Q-1.6 5.8-.4 8.8C6.4 9.8 9 15.6 8.2 21.4 7.6 26.6 12 29 12 34.6Q12 40 6 40z',
    ],
    lines: 'M-1.2 20.4Q.4 18.6.2 16.4',
    marks: ball(-4.8, 14.2, 1.2),
  },
  pawn: { parts: [fruit(25, 9.6), ball(0, 19.6, 5.2), collar(5.4, 24)] },
};
