/*
 * Composes the six pieces from a body, trimmed ornaments and a band at the foot, and adds emblems
 * as `marks`. Shared shapes are plain path strings, so a piece can append its own emblem to
 * `studs`, as the queen does with a diamond. This works because each appended path starts with an
 * absolute move.
 */
import { ball, bar, type Family, pair, trim, turned } from '../figure.ts';

/**
 * Starts at 34.4 and ends at 34.4 + 5.6 = 40. The bodies run down to 35, so they reach 0.6 into
 * the band and leave no seam.
 */
const band = (reach: number) => trim(bar(reach, 34.4, 5.6, 1));
/**
 * The studs sit at half the height of the band, 34.4 + 2.8 = 37.2, one in the middle and a pair
 * 6.4 to the sides. They extend to 7.5 from the centre, well inside the reach of 13 of the pieces
 * that wear them.
 */
const studs = ball(0, 37.2, 1.1) + pair(ball(6.4, 37.2, 1.1));

/** The emblems of a coat of arms: two crowns, a tower, a mitre, a charger and a foot soldier. */
export const heraldic: Family = {
  king: {
    parts: [
      turned('M0 17C5 12.6 16 13.6 16 21.6 16 27 12.6 30 11.6 35H0'),
      trim(turned('M0 13H2.2L2.8 35H0')),
      trim(turned('M0 3H2.8L1.2 7.2 5.4 5.6V11.2L1.2 9.6 2.8 14H0')),
      band(13),
    ],
    lines: pair('M6 19.4C9.4 17.4 13 19.4 11.8 23.6'),
    marks: studs,
  },
  queen: {
    parts: [
      turned('M0 9Q1.4 20 3.8 22.6Q7 20 8.4 11.6Q9 21 10.6 24Q14 22 16.4 16.6L11.6 35H0'),
      trim(ball(0, 7.6, 2.4) + pair(ball(8.4, 10.2, 2.2) + ball(16.2, 15.4, 2.2))),
      band(13),
    ],
    marks: `${studs}M0 25l2 3.2-2 3.2-2-3.2z`,
  },
  rook: {
    parts: [turned('M0 17H8.4L10 35H0'), turned('M0 7.6H2.5V11.4H6.4V7.6H11.4V15.6L8.6 18.4H0'), band(13)],
    lines: pair('M4 22.4H8M6.4 28H8.6'),
    marks: turned('M0 25.4Q3.4 26.4 3.4 30V34H0'),
  },
  bishop: {
    parts: [turned('M0 5.6C5 9.6 11 15 11 22.6Q11 28 8.4 35H0'), band(10.4)],
    marks: turned('M0 14.4H2L1 20 5.4 19V23L1 22 2 31H0'),
  },
  knight: {
    parts: [
      trim('M-1 8L5.6 5.4 5.6 8.4 11.6 8.6 10.2 11.6 15.6 14.4 13 16.4 17 21 13.8 22 16.4 28 13 28 13.4 35H3z'),
      'M-10 35C-10.4 30-5 26.6-2.4 21.4-4 22.4-6 22.4-7.4 22L-10.8 25.6-12.4 24.4-10.8 21.8-13.8 23C-15.4 22-15.6 20.4-14.8 19.2L-9.2 11.6Q-7.8 9.8-5.6 9.2L-6 4.4Q-2.4 5.6-1 8.8C6.6 10 10.6 17 10.2 25Q10 30 9.6 35z',
      band(13),
    ],
    lines: 'M-2.4 21.4Q0 19 -.6 16M-5.4 27.6Q2 30.4 9.4 26.4',
    marks: `${studs}M-7.8 15.2Q-6.4 12.6-4 13.6Q-5 15.8-7.8 15.2z`,
  },
  pawn: { parts: [turned('M0 22H2.8Q3.4 30 7.6 35H0'), ball(0, 17.6, 5.2), trim(bar(6, 22, 2.8, 1)), band(9.6)] },
};
