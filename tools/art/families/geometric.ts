/*
 * Sets each of the six pieces on a plain slab, with a body of few points above it and a ball as
 * head or eye where one is needed.
 */
import { ball, bar, cross, type Family, trim, turned } from '../figure.ts';

/**
 * Bodies end at y = 35.6, exactly where the slab begins, and 35.6 + 4.4 gives the ground line of
 * 40. Moving the top means moving the bottom edge of each body too.
 */
const plinth = (reach: number) => trim(bar(reach, 35.6, 4.4, 0));

/** Pieces made of straight lines and circles. */
export const geometric: Family = {
  king: { parts: [cross(3.8, 15, 4.4), turned('M0 17.6H13L7.4 35.6H0'), plinth(12.5)] },
  queen: {
    parts: [turned('M0 12.6L5.4 21.6 15 11.6 8.4 35.6H0'), ball(0, 8.4, 3.8), plinth(12.5)],
  },
  rook: { parts: [turned('M0 9.6H2.4V14H6V9.6H11V19.6H8V35.6H0'), plinth(12.5)] },
  bishop: {
    parts: [
      turned('M0 28H3L7 35.6H0'),
      'M0 5.6L3.6 10.4-1.4 19 1.4 20.6 5.8 13.4 7.2 15.4A9.2 9.2 0 1 1-7.2 15.4z',
      plinth(11),
    ],
  },
  knight: {
    parts: ['M-9 35.6L0 21.4-10.6 25.4-14.6 19.6-4.6 10V5L0 9C8 10 12 17 12 25V35.6z', plinth(12.5)],
    marks: ball(-3.4, 15, 1.5),
  },
  pawn: { parts: [turned('M0 19L7.6 35.6H0'), ball(0, 18.6, 5.8), plinth(10)] },
};
