/*
 * Sets small heads on thin stems that flare into a flat foot, with a trimmed bar over the join.
 * Five pieces take their foot from `stem`; the knight writes its own into its outline, with the
 * same edge from 37.8 to 40, so a change to the foot has to be made there too.
 */
import { ball, bar, type Family, pair, trim, turned } from '../figure.ts';

/**
 * The stem leaves the neck straight down and then sweeps outward: 22 and 10.5 lead from (1.9, 22)
 * to (10.5, 37.8), followed by an upright edge down to 40. The rook passes a neck of 4 to carry
 * its broad tower. Keep the top above y = 31, the first control point, or the curve turns back.
 */
const stem = (top: number, reach: number, neck = 1.9) =>
  turned(`M0 ${top}H${neck}C${neck} 31 ${neck + 1} 35.5 ${reach} 37.8V40H0`);

/** Tall pieces on the stems of wine glasses. */
export const slim: Family = {
  king: {
    parts: [
      turned('M0 2.4L1.7 3.8 1 6 3.6 5.2 4.8 7 3.6 8.8 1 8 1.5 12H0'),
      stem(22, 10.5),
      turned('M0 11.2C4 11.2 7.4 12 7.4 14.2 7.4 17 3.4 19 2.6 23H0'),
      trim(bar(5.2, 22, 2.4)),
    ],
    lines: 'M-4.4 14.6Q0 15.8 4.4 14.6',
  },
  queen: {
    parts: [
      stem(22, 10),
      turned('M0 6.5Q1 12 3.4 14Q6.6 12.6 8.6 9C8.6 16 3.4 18 2.6 23H0'),
      trim(ball(0, 5.2, 1.8) + pair(ball(8.7, 8, 1.7))),
      trim(bar(5.2, 22, 2.4)),
    ],
  },
  rook: {
    parts: [stem(17, 10, 4), turned('M0 9h1.7v3.2h2.7V9h3.2v6.4L4.6 18.4H0'), trim(bar(6, 17.6, 2.4))],
  },
  bishop: {
    parts: [stem(23, 9.4), turned('M0 5C1.4 10 5.6 13 5.6 18 5.6 21 3.8 23 2.4 24H0'), trim(bar(4.8, 23.2, 2.4))],
    lines: 'M2.4 13.6L-.6 18.8',
  },
  knight: {
    parts: [
      trim('M-1 7.4C8.6 6 12 13 10.4 20 9.4 24.6 6.4 28 4 32L0 26z'),
      'M-10 40V37.8C-4.6 36-5.6 31-3.6 26.6-2 23 1 21 .4 17.4-1 19-3 19.4-4.8 19.4L-8.2 22.8C-9.8 23.8-12.4 22-11.8 20L-7.2 11.6Q-6 9.6-3.8 8.8L-3.8 4.2Q-1 5.6 0 8.4C5.8 9.4 8 14.6 6.8 20 5.8 24.6 3.4 27.6 3.6 31.4 3.8 35 6.4 36.6 10 37.8V40z',
    ],
    marks: ball(-4, 13.4, 1.05),
  },
  pawn: { parts: [stem(24, 8.4, 1.7), ball(0, 19, 4.5), trim(bar(4.6, 23.2, 2.4))] },
};
