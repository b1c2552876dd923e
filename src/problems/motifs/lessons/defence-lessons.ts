import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Counting, defending and badly guarded pieces. */
export const DEFENCE_LESSONS: Lessons = {
  Counting: {
    about: english(
      'Count who attacks a square and who defends it. If you have more attackers, and the exchanges begin with your cheaper pieces, you win material.',
    ),
  },
  'Under-protected Piece': {
    about: english('A piece is guarded, but not often enough: it is attacked more times than it is defended.'),
    examples: [
      {
        fen: '8/5p1k/3p2p1/p4n1p/P4q1P/R3p3/4R1K1/4Q3 b - - 0 1',
        moves: moves`1... Nxh4+
          {${english('The pawn on h4 is attacked twice and defended only once.')}}
          2. Qxh4 Qxh4`,
      },
    ],
  },
  'Multi-square Counting': {
    about: english(
      'Exchanges go on in several places at once. Count all of them together: what matters is who has more in the end.',
    ),
    examples: [
      {
        fen: '6k1/3r1pp1/4pR2/p7/P2N4/4P2P/1P3Kn1/4R3 b - - 0 1',
        moves: moves`1... Nxe1!
          {${english('First the rook on e1, then the one on f6: two rooks for a knight.')}}
          2. Kxe1 gxf6`,
      },
    ],
  },
  'Defensive Move': {
    about: english('Not every problem is won by attacking. Here the only good move is the one that meets the threat.'),
    examples: [
      {
        fen: '4k3/8/3KP3/8/8/8/8/8 b - - 0 1',
        moves: moves`1... Kd8!
          {${english('On f8 the king would lose. Here he holds the draw.')}}
          2. e7+ Ke8 3. Ke6
          {${english('Stalemate.')}}`,
      },
    ],
  },
  'Avoiding Mate': {
    about: english("The opponent threatens mate. Find the move that stops it and doesn't lose anything important."),
    examples: [
      {
        fen: '6k1/5pp1/Q6p/8/8/5bPq/5P1P/R5K1 w - - 0 1',
        moves: moves`{${english('Black threatens mate on g2.')}}
          1. Qf1!
          {${english('The only move, and enough to win.')}}`,
      },
    ],
  },
  'Defensive Interposition': {
    about: english('You answer a check or an attack along a line by placing a piece in between.'),
    examples: [
      {
        fen: '4r1k1/5pp1/8/3r3P/P2B4/7P/R2pKP2/R7 w - - 0 1',
        moves: moves`1. Be3!
          {${english('The bishop blocks the check, and the rook keeps an eye on the pawn.')}}
          1... d1=Q+ 2. Rxd1`,
      },
    ],
  },
  Recapture: {
    about: english(
      'The opponent has just taken something. Taking back is the move, but it can matter with which piece.',
    ),
    examples: [
      {
        fen: 'rn1qkbnr/ppp2ppp/3p4/4P3/4P3/5b2/PPP2PPP/RNBQKB1R w KQkq - 0 5',
        moves: moves`{${english('Black has taken the knight.')}}
          5. Qxf3!
          {${english('Taking back comes first, for the bishop attacks the queen.')}}
          5... dxe5`,
      },
    ],
  },
  'Achieving Perpetual': {
    about: english("You are losing, but the enemy king can't escape your checks. Check without end is a draw."),
    examples: [
      {
        fen: '8/7p/p7/k7/6P1/PQ5P/1P5K/4q3 b - - 0 1',
        moves: moves`1... Qf2+ 2. Kh1 Qf1+
          {${english('The king has only two squares, and the queen reaches both.')}}
          3. Kh2 Qf2+`,
      },
    ],
  },
  'Exposed King': {
    about: english(
      'A king without pawns in front of him can be checked from everywhere, and checks win time for other threats.',
    ),
    examples: [
      {
        fen: 'r2k4/1p1n4/7q/5R2/b1P1P3/5PQP/6PK/8 w - - 0 1',
        moves: moves`1. Qg8+
          {${english('Nothing shields the black king, and the check hits the rook behind him, too.')}}
          1... Kc7 2. Qxa8`,
      },
    ],
  },
};
