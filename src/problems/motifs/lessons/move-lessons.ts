import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves, NO_EXAMPLE } from '../lesson.ts';

/** Kinds of moves that are easily overlooked. */
export const MOVE_LESSONS: Lessons = {
  'Move Types': {
    about: english(
      'Some moves are overlooked again and again, not because they are deep but because they are unusual.',
    ),
  },
  'Attacking Castled King': {
    about: english(
      'An attack on a king that has castled: against the pawns in front of him and the squares around them.',
    ),
    examples: [NO_EXAMPLE],
  },
  'En Passant': {
    about: english(
      'A pawn that has just moved two squares can be taken as if it had moved only one. It is the easiest capture to forget.',
    ),
    examples: [
      {
        fen: '4rr2/1p6/p1k1p3/4Pp2/2P2Rp1/2P1K3/P5P1/5R2 w - f6 0 1',
        moves: moves`{${english('Black has just played the pawn from f7 to f5.')}}
          1. exf6`,
      },
    ],
  },
  'Tactical Castling': {
    about: english('Castling moves two pieces at once, and so it can attack, defend or give check at the same time.'),
    examples: [
      {
        fen: 'rn3r2/pbppq1p1/1p2pN2/8/3P2NP/6P1/PPP1BP1R/R3K1k1 w Q - 5 18',
        moves: moves`18. O-O-O#
          {${english('Mate by castling: the rook gives it along the first rank.')}}`,
      },
    ],
  },
  'Long Lateral Move': {
    about: english('A rook or queen moves far along a rank. Such moves are harder to see than those forwards.'),
    examples: [
      {
        fen: '2Q5/8/6pk/p4q1p/7P/6P1/7K/8 w - - 0 1',
        moves: moves`1. Qh8#
          {${english('Far along the back rank, away from the duel of the queens.')}}`,
      },
    ],
  },
  'Backwards Move': {
    about: english('A piece wins by going back. Most players look forwards first.'),
    examples: [
      {
        fen: '4R3/8/7p/2n4k/6p1/8/4K3/8 w - - 0 1',
        moves: moves`1. Re5+
          {${english('The rook comes back and attacks king and knight.')}}
          1... Kg6 2. Rxc5`,
      },
    ],
  },
};
