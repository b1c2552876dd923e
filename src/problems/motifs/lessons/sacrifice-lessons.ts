import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves, NO_EXAMPLE } from '../lesson.ts';

/** Sacrifices, which give material for something better. */
export const SACRIFICE_LESSONS: Lessons = {
  Sacrifice: {
    about: english(
      'You give material for something better: mate, a bigger gain a few moves later, or a lasting attack.',
    ),
    examples: [
      {
        fen: 'r5k1/7p/3pq1pB/8/2p4b/2PP4/5RP1/5QK1 w - - 0 1',
        moves: moves`1. Rf8+!
          {${english('The rook opens the file for the queen.')}}
          1... Rxf8 2. Qxf8#`,
      },
    ],
  },
  'Passive Sacrifice': {
    about: english('A piece of yours is attacked, and you leave it there because another move is stronger.'),
    examples: [
      {
        fen: 'r3r1k1/pp3pbp/1qp3p1/2B5/2BP2b1/Q1n2N2/P4PPP/3R1K1R b - - 0 17',
        game: {
          Event: 'Rosenwald Memorial',
          Site: 'New York',
          Date: '1956.10.17',
          White: 'Byrne, Donald',
          Black: 'Fischer, Robert J.',
          Result: '0-1',
        },
        moves: moves`17... Be6!
          {${english('Black leaves his queen where she is attacked, and gets far more for her.')}}
          18. Bxb6 Bxc4+ 19. Kg1 Ne2+ 20. Kf1 Nxd4+`,
      },
      NO_EXAMPLE,
    ],
  },
  'Demolition Sacrifice': {
    about: english('You give a piece to tear open the pawns in front of the king.'),
  },
  'Greek Gift': {
    about: english(
      "The bishop takes on h7 with check, the knight follows to g5 and the queen to h5. Make sure first that Black can't guard h7 or take cheaply on g5.",
    ),
    examples: [
      {
        fen: 'rnbq1rk1/pppn1ppp/4p3/3pP3/1b1P4/2NB1N2/PPP2PPP/R1BQK2R w KQ - 0 1',
        moves: moves`1. Bxh7+! Kxh7 2. Ng5+ Kg8
          {${english('On g6 the king would not be safe either.')}}
          (2... Qxg5 3. Bxg5)
          3. Qh5 Re8 4. Qxf7+ Kh8 5. Qh5+ Kg8 6. Qh7+ Kf8 7. Qh8+ Ke7 8. Qxg7#`,
      },
    ],
  },
  'Pawn Sacrifice': {
    about: english('You give a pawn to gain time, to open a line or to lure a piece away.'),
    examples: [
      {
        fen: '1kr5/p3p3/1pP2p2/8/2Q3p1/P1R1b1P1/3q2B1/5K2 w - - 0 1',
        moves: moves`1. c7+!
          {${english("The pawn opens the bishop's diagonal.")}}
          1... Rxc7 2. Qxc7#`,
      },
    ],
  },
  'Exchange Sacrifice': {
    about: english('You give a rook for a bishop or a knight.'),
    examples: [
      {
        fen: '8/2r3kp/p4nb1/1p3R2/2p5/P1N2B1P/1P4PK/8 w - - 0 1',
        moves: moves`1. Rxf6! Kxf6 2. Nd5+
          {${english('The fork wins the rook back.')}}
          2... Ke5 3. Nxc7`,
      },
    ],
  },
  'Knight Sacrifice': {
    about: english('You give a knight.'),
    examples: [
      {
        fen: 'rn2kb1r/p3qppp/2p2n2/1p2p1B1/2B1P3/1QN5/PPP2PPP/R3K2R w KQkq - 0 10',
        game: {
          Site: 'Paris',
          Date: '1858.??.??',
          White: 'Morphy, Paul',
          Black: 'Duke Karl / Count Isouard',
          Result: '1-0',
        },
        moves: moves`10. Nxb5!
          {${english('White has all his pieces in play, Black hardly any.')}}
          10... cxb5 11. Bxb5+ Nbd7 12. O-O-O`,
      },
    ],
  },
  'Bishop Sacrifice': {
    about: english('You give a bishop.'),
    examples: [
      {
        fen: '8/1b6/1P4B1/6P1/3ppk2/5p2/3K1P2/8 w - - 0 1',
        moves: moves`1. Bxe4!
          {${english("One bishop can't stop two pawns.")}}
          1... Bxe4 2. g6 Bxg6 3. b7`,
      },
    ],
  },
  'Rook Sacrifice': {
    about: english('You give a rook.'),
    examples: [
      {
        fen: '3R3K/6p1/8/1q3k1p/r7/8/3Q4/8 w - - 0 1',
        moves: moves`1. Rd5+!
          {${english('The rook forces the queen to a square where she is lost.')}}
          1... Qxd5 2. Qxd5+`,
      },
    ],
  },
  'Queen Sacrifice': {
    about: english('You give the queen. The reward is usually mate.'),
    examples: [{ fen: '3r3k/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 w - - 0 1', moves: moves`1. Qg8+! Rxg8 2. Nf7#` }],
  },
  Simplification: {
    about: english('You exchange pieces to reach an ending that is easily won.'),
    examples: [
      {
        fen: '8/8/k3q3/1p4P1/p2Q4/2P5/8/K7 w - - 0 1',
        moves: moves`1. Qf6!
          {${english('Without queens nobody stops the pawn.')}}
          1... Qxf6 2. gxf6`,
      },
    ],
  },
};
