/*
 * Builds busts from the bottom up: a robe, a head, then the hat that tells the rank. King, queen
 * and bishop share the robe and head helpers, while rook, knight and pawn have bodies of their
 * own. The hats reach below the top of the head, so they sit on it without a gap.
 */
import { ball, bar, cross, type Family, pair, trim, turned } from '../figure.ts';

/**
 * Returns two parts, which callers spread into their list: the robe and a strip down its front
 * that narrows from 3.8 to 2.2 on either side of the middle.
 */
const robe = (top: number, reach: number) => [
  turned(`M0 ${top}C${reach - 4} ${top} ${reach - 1} ${top + 5} ${reach} 40H0`),
  trim(turned(`M0 ${top}H3.8L2.2 40H0`)),
];
/**
 * The radius of 4.9 makes the head overlap the robe: centred at 21.6 it ends at 26.5, below the
 * robe's top at 25. Lower both together.
 */
const head = (y: number) => ball(0, y, 4.9);

/** Busts in robes, known by what they wear on their heads. */
export const robed: Family = {
  king: {
    parts: [
      ...robe(25, 14.5),
      head(21.6),
      cross(2.6, 9.4, 2.8),
      trim(turned('M0 11.6C3.4 9.6 9.6 9.8 9.6 13.6Q9.4 16 6.2 19.4H0')),
    ],
  },
  queen: {
    parts: [
      ...robe(25, 13.5),
      head(21.6),
      trim(turned('M0 5.4L2.6 12.8 6.2 7 6.6 14 11.6 10 6.2 19.4H0')),
      ball(0, 5.2, 1.6) + pair(ball(6.3, 6.8, 1.5) + ball(11.6, 9.6, 1.5)),
    ],
  },
  rook: {
    parts: [
      turned('M0 18H7.6L11.6 40H0'),
      trim(turned('M0 28.6Q3.6 29 3.6 33V40H0')),
      trim(turned('M0 9H2.3V12.6H5.8V9H10.4V16.4L7.8 19.4H0')),
    ],
  },
  bishop: {
    parts: [...robe(26, 12), head(23), trim(turned('M0 4.8C3.6 8 7.4 11.6 7.2 15.4L5.4 21.4H0'))],
    lines: 'M0 11.4V18M-2.6 14h5.2',
  },
  knight: {
    parts: [
      trim('M-1 7.4C10 6 15 15 14 26L13 35H3z'),
      'M-10 36C-9 30-3.6 27-1.8 21.4Q-4 22.8-6.8 22.4L-10 25.4C-12.4 26-15 23.6-14.4 21.4L-8.8 12.2Q-7.4 10-5 9.4L-5.2 4.8Q-1.8 6-.6 9C7 10 10.4 17 10 25L9.6 36z',
      trim(bar(13, 35, 5, 1)),
    ],
    lines: 'M-11.8 18L-7.6 22M-9.8 19.8L1.4 14.4',
    marks: ball(-5.4, 13.8, 1.1),
  },
  pawn: { parts: [turned('M0 24C6.6 24 9 30 10 40H0'), ball(0, 20, 5.4)] },
};
