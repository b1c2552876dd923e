/*
 * Draws six figures as parts listed from back to front, so the gem that comes last in four of them
 * lies on top of the body. Symmetric parts are written as right halves and completed by `turned`;
 * the knight's are whole outlines.
 */
import { ball, type Family, trim, turned } from '../figure.ts';

/**
 * The half starts and ends on the axis, as `turned` requires. `top` must stay above y = 31, where
 * the curve bends outwards. With a `reach` of 14, the foot is widest at y = 34.4 and stands on y =
 * 40 from -10 to 10.
 */
const trunk = (top: number, neck: number, reach: number) =>
  turned(`M0 ${top}H${neck}C${neck - 1} 31 ${neck + 2} 36 ${reach} 34.4Q${reach} 38.4 ${reach - 4} 40H0`);
/**
 * `y` is the middle: 21.6 gives a kite from 18.2 to 25.
 */
const gem = (y: number) => trim(turned(`M0 ${y - 3.4}L2.5 ${y} 0 ${y + 3.4}`));

/** Horns, flames and a dragon. */
export const thorned: Family = {
  king: {
    parts: [
      trim(turned('M0 2L2 5 1.4 6.8 4.2 6.2 6.6 8.2 4.2 10.2 1.4 9.6 2 18H0')),
      trunk(24, 4.6, 14),
      turned('M0 15Q5 17.6 8.6 16.4Q11.4 15 11.4 10.6C16.6 16 14 23.6 5 26.4H0'),
      gem(21.6),
    ],
  },
  queen: {
    parts: [
      trunk(24, 3.8, 13.5),
      turned('M0 3.6Q3.4 10 2.6 15.4Q6.4 12.6 7.2 6.6Q10 13 7.4 18.4Q12 17 14.6 12.4C14.8 20 10 24 4.2 26.4H0'),
      gem(21.2),
    ],
  },
  rook: {
    parts: [trunk(19, 6.6, 13.5), turned('M0 7.6L2.6 10V13.6H5.8V10.4L11 7Q11.6 16 6.8 20.4H0'), gem(27)],
  },
  bishop: {
    parts: [
      trunk(25, 3.2, 12),
      'M1.6 4C.6 10 8.2 13.6 8.2 20Q8.2 25 3.4 27H-3.4Q-8.2 25-8.2 20C-8.2 13-4.6 7.6 1.6 4z',
      gem(19.6),
    ],
  },
  knight: {
    parts: [
      trim('M2 10L11 7.6 9.4 12.6 16 14 12 17.8 17.4 22 12 23.8 15.4 29.6 8 30z'),
      'M-9.5 40Q-13.5 38.4-13.5 34.4C-6 36-6 29-2.4 25Q-.4 22.8-1 20.4Q-3 22.4-6 22.2L-11.4 25.6-12.6 23.8-9 20.6-14.8 21.6Q-16.4 19.6-15.4 17L-13.4 17.2-8.6 12.4Q-7.4 10-4.8 9.4Q-2 5 4.4 3.6Q1.4 6.4 1.4 9.4C8 11 10.8 17 9.6 24 8.4 31 8 35.4 13.5 34.4Q13.5 38.4 9.5 40z',
    ],
    lines: 'M-2 27.4L2.4 28.6M-4 31.4L1.6 32.6',
    marks: 'M-7.8 15.6L-3 12.8Q-3.4 16.2-7.8 15.6z',
  },
  pawn: {
    parts: [trunk(24, 2.8, 10.5), turned('M0 22H3.4L6.8 23Q5.6 26.4 2.8 27H0'), ball(0, 19, 4.8)],
  },
};
