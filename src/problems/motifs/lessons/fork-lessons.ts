import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** One move that attacks several things at once. */
export const FORK_LESSONS: Lessons = {
  'Multiple Attack': {
    about: english('One move creates two threats. The opponent can meet one of them, and the other one wins.'),
  },
  'Double Attack': {
    about: english('One piece makes two threats at once, for example mate and the win of a loose piece.'),
    examples: [
      {
        fen: 'r1bq1rk1/p1p1bppp/1p2p3/8/3P4/3B1N2/PPP1QPPP/R1B2RK1 w - - 0 1',
        moves: moves`1. Qe4!
          {${english('The queen threatens mate on h7 and attacks the rook on a8.')}}
          1... g6 2. Qxa8`,
      },
    ],
  },
  'Tag Team': {
    about: english(
      "Two pieces share the work: one move makes a threat with each of them, and the opponent can't meet both.",
    ),
    examples: [
      {
        fen: '3k4/p4ppp/1p6/8/8/8/1r3PPP/R3K3 w Q - 0 1',
        moves: moves`1. O-O-O+!
          {${english('The rook gives check, and the king attacks the rook on b2.')}}
          1... Ke7 2. Kxb2`,
      },
    ],
  },
  Fork: {
    about: english(
      'One piece attacks two or more enemy pieces at the same time. The best forks give check, for then the opponent has no time to save the rest.',
    ),
    examples: [
      {
        fen: '3r4/pp4k1/4Qp2/6qp/8/P6P/1B4PK/8 w - - 0 1',
        moves: moves`1. Qe7+
          {${english('The queen attacks king and rook.')}}
          1... Kg6 2. Qxd8`,
      },
    ],
  },
  'Fork by Knight': {
    about: english(
      'The knight is the best forker: none of the pieces that it attacks can take it, except another knight.',
    ),
    examples: [
      {
        fen: '2K5/5pk1/2R3p1/1B1Q1n2/3P4/6q1/8/8 b - - 0 1',
        moves: moves`1... Ne7+
          {${english('The knight attacks king, queen and rook.')}}
          2. Kd7 Nxd5`,
      },
    ],
  },
  'Family Fork': {
    about: english('A knight attacks king, queen and at least one more piece: the whole family at once.'),
    examples: [
      {
        fen: '2K5/5pk1/2R3p1/1B1Q1n2/3P4/6q1/8/8 b - - 0 1',
        moves: moves`1... Ne7+
          {${english('The knight attacks king, queen and rook.')}}
          2. Kd7 Nxd5`,
      },
    ],
  },
  'Royal Fork': {
    about: english('A knight forks king and queen.'),
    examples: [
      {
        fen: '6k1/7p/p3p1p1/2B2n2/2pP2Q1/2q3PB/7P/5K2 b - - 0 1',
        moves: moves`1... Ne3+!
          {${english('King and queen are attacked.')}}
          2. Kf2 Nxg4+`,
      },
    ],
  },
  'Fork by Queen': {
    about: english('The queen attacks in eight directions. Look for checks that also hit a loose piece.'),
    examples: [
      {
        fen: '8/p5pk/7b/1P2P2Q/4n2p/2r4P/6P1/7K w - - 0 1',
        moves: moves`1. Qf5+ Kg8 2. Qxe4
          {${english('The knight had no protection.')}}`,
      },
    ],
  },
  'Fork by Bishop': {
    about: english('A bishop attacks two pieces, on one diagonal or on two.'),
    examples: [
      {
        fen: '8/6R1/4p3/3b3P/2p2k1B/2P2p2/7r/5K2 w - - 0 1',
        moves: moves`1. Bg3+!
          {${english("King and rook are attacked. The king can't take, for the rook on g7 guards the bishop.")}}
          1... Ke3 2. Bxh2`,
      },
    ],
  },
  'Fork by Rook': {
    about: english('A rook attacks two pieces, often the king on one side and a loose piece on the other.'),
    examples: [
      {
        fen: '6n1/R3p1k1/6p1/4NpP1/1r6/4K3/8/8 b - - 0 1',
        moves: moves`1... Re4+
          {${english('The rook attacks king and knight.')}}
          2. Kf2 Rxe5`,
      },
    ],
  },
  'Fork by Pawn': {
    about: english('A pawn steps between two pieces and attacks both. They are always worth more than the pawn.'),
    examples: [
      {
        fen: '3r2k1/5pp1/8/2P4p/p1R1r1qP/1P2B1P1/P4P1K/5Q2 w - - 0 1',
        moves: moves`1. f3!
          {${english('Queen and rook are attacked by the pawn.')}}
          1... Rxc4 2. fxg4`,
      },
    ],
  },
  'Fork by King': {
    about: english(
      'In the endgame even the king forks: he steps next to two pieces, and only one of them can get away.',
    ),
    examples: [
      {
        fen: '3R4/3Nb3/1k3p2/8/1r6/8/2K5/8 b - - 0 1',
        moves: moves`1... Kc7
          {${english('The king attacks rook and knight.')}}
          2. Nxf6 Kxd8`,
      },
    ],
  },
  'Hanging Piece': {
    about: english(
      "A piece has no protection at all. Look for such pieces before every move: yours and the opponent's.",
    ),
    examples: [
      {
        fen: '2k3r1/pp3p2/1np5/5R2/5B2/3r4/P3KRP1/8 w - - 0 1',
        moves: moves`1. Kxd3
          {${english('Nobody protects the rook.')}}`,
      },
    ],
  },
  'Mate Threat': {
    about: english(
      'You threaten mate on the next move. The opponent has to deal with it, and that gives you time for something else.',
    ),
    examples: [
      {
        fen: '2q2k2/5p2/1r4p1/3p3P/8/2PQ3P/5P2/4R1K1 w - - 0 1',
        moves: moves`1. Qd4!
          {${english('The queen threatens mate on h8 and attacks the rook on b6.')}}`,
      },
    ],
  },
  'Needs Different Opponent Move...': {
    about: english('Choose this when the opponent defends badly in the solution, and suggest the better move.'),
  },
  'Needs More Moves...': {
    about: english('Choose this when the solution ends too early, and suggest the next move.'),
  },
  Overloading: {
    about: english('A piece has two jobs. Make it do one of them, and it fails at the other.'),
    examples: [
      {
        fen: '3r2k1/5ppp/3b4/8/8/8/5PPP/3RR1K1 w - - 0 1',
        moves: moves`{${english('The black rook protects the bishop and the back rank.')}}
          1. Rxd6! Rxd6 2. Re8#`,
      },
      {
        fen: 'r4rk1/ppp2ppp/4p3/3n1b2/8/1BP3N1/PP3PPP/R4RK1 w - - 0 1',
        moves: moves`{${english('The pawn on e6 protects bishop and knight.')}}
          1. Bxd5! exd5 2. Nxf5`,
      },
      {
        fen: '8/8/5p2/p6p/P7/4kpKP/5R2/8 b - - 0 1',
        moves: moves`1... h4+!
          {${english('The white king has to protect his rook, but he has to answer the check, too.')}}
          2. Kxh4 Kxf2`,
      },
    ],
  },
};
