import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves, NO_EXAMPLE } from '../lesson.ts';

/** Moves that win time. */
export const TEMPO_LESSONS: Lessons = {
  'Gain of Tempo': {
    about: english(
      'A move that does what you want and makes a threat as well. The opponent has to answer it, and you are a move ahead.',
    ),
  },
  Desperado: {
    about: english('A piece is lost anyway. So it takes as much with it as it can.'),
    examples: [
      {
        fen: '8/Pr6/K4k2/2Rr1p2/R5p1/8/5P2/8 b - - 0 1',
        moves: moves`{${english('The rook on b7 is attacked and the pawn is about to promote.')}}
          1... Rxa7+! 2. Kxa7 Rxc5`,
      },
    ],
  },
  Zwischenzug: {
    about: english(
      'Instead of the move that everybody expects, such as taking back, you first play another one that has to be answered.',
    ),
    examples: [
      {
        fen: '5k2/rR4p1/1p2p2p/5pB1/3b4/6P1/5P1P/6K1 w - - 0 1',
        moves: moves`{${english('The rooks attack each other, and the bishop on g5 is attacked, too.')}}
          1. Be7+!
          {${english('First the bishop gets away with check.')}}
          1... Kg8 2. Rxa7`,
      },
    ],
  },
  'Capturing Attacker': {
    about: english(
      'A piece of yours is attacked. Before you go on, you take the attacker, and the opponent has to take back.',
    ),
    examples: [
      {
        fen: 'rn2k1nr/pbqp1ppp/1p6/2b1N3/P1Pp4/6P1/1P2PPBP/RNBQ1RK1 b kq - 0 1',
        moves: moves`{${english('Black wants to take the knight, but his bishop on b7 is attacked.')}}
          1... Bxg2! 2. Kxg2 Qxe5`,
      },
    ],
  },
  Reload: {
    about: english('A piece is taken, and a second one arrives on the same square with the same threat.'),
    examples: [
      {
        fen: '1R3bk1/2r5/7P/8/8/5K2/2B5/8 w - - 0 1',
        moves: moves`1. h7+! Rxh7 2. Bxh7+
          {${english('The pawn is gone, but the bishop gives the same check and has won a rook.')}}`,
      },
    ],
  },
  'Hit and Run': {
    about: english('A piece takes something and gets away, because the opponent first has to deal with a threat.'),
    examples: [NO_EXAMPLE],
  },
  'Hit and Run - Capture Defender': {
    about: english('The piece takes a defender with check and leaves again with check. Then what he protected falls.'),
    examples: [
      {
        fen: '8/3k4/4R3/3BP3/1bP4P/5P2/3r4/4K3 b - - 0 1',
        moves: moves`1... Rxd5+!
          {${english('The bishop protected the rook on e6.')}}
          2. Ke2 Rd2+
          {${english('And away, with check.')}}
          3. Ke3 Kxe6`,
      },
    ],
  },
  'Hit and Run - Discovery': {
    about: english('The piece takes something with discovered check and is out of reach on the next move.'),
    examples: [
      {
        fen: '8/1p4p1/p1rk1p1p/7P/2pBp1P1/P1P2n2/1P2KP2/3R4 w - - 0 1',
        moves: moves`1. Bxf6+!
          {${english('The rook gives check, so nobody can take the bishop.')}}
          1... Ke6 2. Bxg7`,
      },
    ],
  },
  Rethreaten: {
    about: english('The target has just been saved, and you attack it again at once. This time there is no way out.'),
    examples: [
      {
        fen: '1r1nkb1r/2pq2pp/4p3/p2nPp2/2QPp3/1PP2P2/P3N1PP/RNB2RK1 b k - 0 1',
        moves: moves`1... Nb6 2. Qa6 Ra8!
          {${english('The queen has only just got away, and now she is trapped.')}}
          3. Qxa8 Nxa8`,
      },
    ],
  },
  Jailbreak: {
    about: english(
      'A piece of yours is in danger of being lost. It escapes with a threat and so wins the time that it needs.',
    ),
    examples: [
      {
        fen: '8/8/2k4B/p7/P2K1p2/4nP2/8/8 b - - 0 1',
        moves: moves`{${english('The knight is attacked.')}}
          1... Nf5+!
          {${english('It escapes with check and attacks the bishop.')}}
          2. Ke4 Nxh6`,
      },
    ],
  },
  'Appended Attack': {
    about: english('A series of exchanges ends with a move that attacks one thing more.'),
    examples: [
      {
        fen: 'br4k1/3qbppp/2n1p3/1Q2P3/3N1B2/2P2N1P/5PP1/1R4K1 w - - 0 1',
        moves: moves`1. Qxb8+! Nxb8 2. Rxb8+
          {${english('With check, and the bishop in the corner is attacked, too.')}}
          2... Bf8 3. Rxa8`,
      },
    ],
  },
  Reprotection: {
    about: english('A piece of yours is attacked. You protect it with a move that also makes a threat.'),
    examples: [
      {
        fen: '8/1p3p2/p1p1k1p1/3r3p/Pb1P2P1/3KB2P/1P6/4R3 w - - 0 1',
        moves: moves`{${english('The rook on e1 is attacked.')}}
          1. Bd2+!
          {${english('The bishop protects it and opens the file with check.')}}
          1... Kd7 2. Bxb4`,
      },
    ],
  },
  'Aiming Sequence': {
    about: english('With check after check you bring a piece to the square from which it hits the target.'),
    examples: [
      {
        fen: '6k1/5pp1/3Q4/7p/2r5/5P1q/1P1PKP1P/2B5 w - - 0 1',
        moves: moves`1. Qd8+ Kh7 2. Qd3+
          {${english('Now the queen aims at king and rook.')}}
          2... Kg8 3. Qxc4`,
      },
    ],
  },
  Pendulum: {
    about: english('A piece swings to and fro between two squares and gives check on both.'),
    examples: [
      {
        fen: '4R3/1p6/p1p5/8/1P2R1pP/2k2r1r/4B1K1/8 b - - 0 1',
        moves: moves`1... Rhg3+ 2. Kh2 Rh3+
          {${english("The rook swings back, and White can't escape the draw.")}}
          3. Kg2 Rhg3+`,
      },
    ],
  },
};
