/*
 * Combines one skull with a different hat for king, queen, rook and bishop, and shrinks the same
 * skull for the pawn. The knight is a horse's skull with paths of its own. Bone, hollows and teeth
 * are drawn for the same position, so they have to be moved or scaled together.
 */
import { ball, cross, type Family, type Figure, moved, pair, type Trim, trim, turned } from '../figure.ts';

const BONE = turned('M0 15.6C6.6 15.6 10.6 19.6 10.6 25.4Q10.6 29 9.4 30.6Q10 34 6 34.6V38Q6 40 4 40H0');
const HOLLOWS = `${pair(ball(4.5, 27.6, 2.8))}M0 30.6l1.6 3h-3.2z`;
const TEETH = `M0 36.4v3${pair('M3 36.4v3')}`;

/**
 * The hat follows the bone in `parts` and reaches down to 22.4, over a skull that starts at 15.6.
 * Replacing `lines` afterwards loses the teeth, which is why the bishop repeats them beside his
 * cross.
 */
const wearing = (...hat: (string | Trim)[]): Figure => ({ parts: [BONE, ...hat], marks: HOLLOWS, lines: TEETH });
/**
 * The two numbers belong together: 40 × 0.8 + 8 is 40 again, so the smaller skull keeps the ground
 * line of the others.
 */
const small = (path: string) => moved(path, 0, 8, 0.8);

/** Skulls under the hats of their rank. */
export const skulls: Family = {
  king: wearing(cross(2.6, 10.4, 3.2), trim(turned('M0 13C4 10.4 13 10 13 15Q13 18 10.2 22.4H0'))),
  queen: wearing(trim(turned('M0 4.4L3.4 14.4 8 6.4 8.6 15.6 15 10.6 10.2 22.4H0'))),
  rook: wearing(trim(turned('M0 9H2.6V13H6.4V9H11.4V22.4H0'))),
  bishop: {
    ...wearing(trim(turned('M0 3.6C4.6 7.4 9.4 11.6 9.4 17L9 22.4H0'))),
    lines: `${TEETH}M0 10.6v8.4M-3.2 14h6.4`,
  },
  knight: {
    parts: [
      trim('M1 8.6L8.4 6.6 8 10.4 14 11.6 11.8 15 16.4 19 13 21 16 26.6 12.4 27.4 14 34 10.6 34 11 40H2z'),
      'M-7 40Q-6 31 0 23L5 16Q10 22 8 40z',
      'M-5 9.4L-5 4.6-.6 8.6C6 9 9 14.6 7 19.6 5.4 23.6 1 24.6-2.6 24L-9.6 29.4-12 27.6-14 27C-16 25.6-16.4 23.4-15.4 21.8L-9 12.4Q-7.6 10.2-5 9.4z',
    ],
    lines: 'M-12 27.2L-4.6 21.4M-10.4 24.2l1.6 2M-7.8 22.2l1.6 2M-1.4 28.6H6M-3.4 32.4H6M-4.6 36.2H6',
    marks: ball(-2.4, 15.4, 2.8) + ball(-12.8, 22.4, 1),
  },
  pawn: { parts: [small(BONE)], marks: small(HOLLOWS), lines: small(TEETH) },
};
