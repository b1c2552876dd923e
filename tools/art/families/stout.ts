/*
 * Defines two families, the second made from the first. The stout pieces put a rounded body on a
 * thick foot; the staring ones take over the same `parts` and get eyes. A change to a stout
 * outline therefore shows in both, and the eyes may have to move with it. `stout` has to stand
 * before `staring`, which reads it while the module loads.
 */
import { ball, bar, cross, type Family, type Figure, pair, trim, turned } from '../figure.ts';

/**
 * Runs from 33.6 to 33.6 + 6.4 = 40, and the bodies end at 35, hidden 1.4 deep in it.
 */
const foot = (reach: number) => trim(bar(reach, 33.6, 6.4));

/** Heavy pieces without a sharp corner. */
export const stout: Family = {
  king: {
    parts: [trim(cross(3.8, 13, 4.4)), turned('M0 16.4C4 13 14.6 12.6 14.6 20.6 14.6 26 10.6 29 10 35H0'), foot(14)],
    lines: 'M0 17v5',
  },
  queen: {
    parts: [
      turned('M0 9Q2 17 5.4 19Q10 18 13.6 13.6C14.6 22 11.4 28 10 35H0'),
      trim(ball(0, 8, 3.4) + pair(ball(13.4, 12.4, 3.2))),
      foot(14),
    ],
  },
  rook: {
    parts: [
      turned('M0 19H8.6L10 35H0'),
      turned('M0 8.6H1.4Q3 8.6 3 10.2V12.8H6.4V10.2Q6.4 8.6 8 8.6H10.6Q12.2 8.6 12.2 10.2V17Q12.2 21 8.2 21H0'),
      foot(14),
    ],
  },
  bishop: {
    parts: [turned('M0 9.6C6 13 10.8 18.6 10.8 25 10.8 30 8 33 6 35H0'), trim(ball(0, 7.8, 3.2)), foot(13)],
    lines: 'M5 15.6L.4 22',
  },
  knight: {
    parts: [
      trim('M0 8C4 5 9 7 9.6 10 13.6 10.4 15.4 14.4 14 17.4 17 19.6 16.8 24 14.4 26 16 29 14.6 33 11 35H2z'),
      'M-9 35C-8.6 31-5 29-3.6 25.6-6 26-7.4 27.4-10.4 27.4-14 27.4-16.2 24.8-15.8 21.8-15.4 19-12.4 17.6-10.6 14.8-9.4 12.8-8 11.2-6.2 10.4-6.8 8-6.4 5.8-5.2 4.8-2.8 5.4-1 7.2-.2 9.4 7 10 10.8 16 10.8 23.6 10.8 28 10 31.6 9.6 35z',
      foot(14),
    ],
    lines: 'M-3.6 25.6Q-.6 24.6 0 21.6',
    marks: ball(-5, 16.4, 1.5) + ball(-12.4, 22.4, 0.9),
  },
  pawn: { parts: [turned('M0 22H4C4.4 27 8 29 8.4 35H0'), ball(0, 18, 7), foot(11.6)] },
};

/**
 * Keeps nothing but the parts, so the king loses the stroke on his crown and the bishop has to be
 * given a new one. The parts array is shared, not copied. The knight, seen from the side, does
 * without this function: it keeps its lines, has one eye, and replaces `marks` so that the old eye
 * at (-5, 16.4) goes and the nostril stays.
 */
const looking = ({ parts }: Figure, y: number): Figure => ({
  parts,
  eyes: [
    [-3.7, y],
    [3.7, y],
  ],
});

/** The stout pieces, wide awake. */
export const staring: Family = {
  king: looking(stout.king, 24),
  queen: looking(stout.queen, 25.6),
  rook: looking(stout.rook, 22),
  bishop: { ...looking(stout.bishop, 25.6), lines: 'M4 14.4L.6 19.2' },
  knight: { ...stout.knight, marks: ball(-12.4, 22.4, 0.9), eyes: [[-3.6, 16.4]] },
  pawn: looking(stout.pawn, 18.4),
};
