import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Pins, skewers and trapped pieces. */
export const PIN_LESSONS: Lessons = {
  Pin: {
    about: english(
      "A piece can't move, or had better not, because a more valuable one stands behind it on the same line. Attack it once more.",
    ),
  },
  'Absolute Pin': {
    about: english("The king stands behind the pinned piece, so it isn't allowed to leave the line."),
    examples: [{ fen: '2R5/3n3k/4p3/P4pp1/2N5/4P2P/r7/2K5 w - - 0 1', moves: moves`1. Rc7 Kg6 2. Rxd7` }],
  },
  'Relative Pin': {
    about: english(
      'A valuable piece other than the king stands behind the pinned one. It may move, but that costs material.',
    ),
    examples: [
      {
        fen: '6k1/pp2qppp/3p4/4n3/8/2P4P/PP3PP1/3QR2K w - - 0 1',
        moves: moves`{${english('Behind the knight stands the queen.')}}
          1. f4!
          {${english('A pinned piece is an easy target: the knight falls.')}}`,
      },
    ],
  },
  'Mate Pin': {
    about: english(
      'If the pinned piece moves, mate follows. So it can do no more than one that is pinned to its king.',
    ),
    examples: [
      {
        fen: '6k1/pp3ppp/2p5/3n4/8/8/2P2PPP/3R2K1 w - - 0 1',
        moves: moves`1. c4!
          {${english('If the knight moves, the rook mates on d8.')}}
          1... Kf8 2. cxd5`,
      },
    ],
  },
  'Cross-pin': {
    about: english('A piece is pinned along two lines at once, and wherever it goes something falls.'),
    examples: [
      {
        fen: '3r2k1/6pp/8/3r4/8/8/2B2PPP/3R2K1 w - - 0 1',
        moves: moves`1. Bb3!
          {${english('The black rook is pinned twice: to the king by the bishop, and to the other rook by the white rook.')}}
          1... Kf8 2. Bxd5`,
      },
    ],
  },
  'Quiet Move': {
    about: english(
      'No check, no capture, no direct attack, and yet there is no defence. Quiet moves are the hardest to find.',
    ),
    examples: [
      {
        fen: '8/5q2/8/kpQ3P1/p7/2P5/1K6/8 w - - 0 1',
        moves: moves`1. c4!
          {${english('The pawn prepares mate on b5, and Black soon runs out of checks.')}}
          1... Qg7+ 2. Ka2`,
      },
    ],
  },
  Skewer: {
    about: english(
      'Two pieces stand on one line, the more valuable one in front. It has to move away, and the one behind it falls.',
    ),
    examples: [{ fen: 'r1b2r2/3p1p2/2pk2p1/1p6/1P1B4/3B4/2PP2PP/1R4K1 w - - 0 1', moves: moves`1. Bc5+ Kc7 2. Bxf8` }],
  },
  'Relative Skewer': {
    about: english('The piece in front is not the king. It may stay, but then it is lost itself.'),
  },
  'Skewer of Rook': {
    about: english('A rook is attacked and has to leave, and the piece behind it falls.'),
    examples: [
      {
        fen: '2r1k3/2b5/p1n3pp/2R1p3/2Pp4/B2P1NPP/5P2/5K2 b - - 0 1',
        moves: moves`1... Bd6
          {${english('The rook must save itself, and the bishop behind it falls.')}}
          2. Rd5 Bxa3`,
      },
    ],
  },
  'Skewer of Queen': {
    about: english('The queen is attacked and has to leave, and the piece behind her falls.'),
    examples: [
      {
        fen: 'r4rk1/p2nq1pp/2p5/5p2/2P1pB2/8/PP1Q1PPP/R4RK1 w - - 0 1',
        moves: moves`1. Bd6 Qe6 2. Bxf8
          {${english('White gives a bishop for a rook.')}}`,
      },
    ],
  },
  'Skewer of King': {
    about: english('The king is in check and has to step aside, and the piece behind him falls.'),
    examples: [{ fen: '2R5/8/4k2r/8/8/8/1K6/8 w - - 0 1', moves: moves`1. Rc6+ Kf5 2. Rxh6` }],
  },
  'Skewer by Bishop': {
    about: english('A bishop attacks two pieces on one diagonal, the more valuable one in front.'),
    examples: [{ fen: '5r2/p2nk1p1/1pp1b2p/8/2pRPB2/2N3P1/PPP3KP/8 w - - 0 1', moves: moves`1. Bd6+ Kf7 2. Bxf8` }],
  },
  'Skewer by Rook': {
    about: english('A rook attacks two pieces on one file or rank, the more valuable one in front.'),
    examples: [{ fen: '7R/8/2bq1k2/1p2pp2/8/8/5PPP/1R4NK w - - 0 1', moves: moves`1. Rh6+ Ke7 2. Rxd6` }],
  },
  'Skewer by Queen': {
    about: english('A queen attacks two pieces on one line, usually the king in front.'),
    examples: [{ fen: '8/8/8/Q1K5/p1P5/8/k1q5/8 b - - 0 1', moves: moves`1... Qf5+ 2. Kb6 Qxa5+` }],
  },
  'Trapped Piece': {
    about: english('A piece is attacked and has no safe square left.'),
    examples: [
      {
        fen: 'r2k3r/1p2bppp/p2p2b1/qN1Pp3/4n1P1/2P1B3/PP2BP1P/R2QK2R w KQ - 0 1',
        moves: moves`1. b4!
          {${english('The black queen has nowhere to go.')}}
          1... Qxb5 2. Bxb5`,
      },
    ],
  },
  Unpinning: {
    about: english(
      'A pinned piece gets free: something moves out of the line, or it leaves with a threat that is greater than the loss.',
    ),
    examples: [
      {
        fen: 'rn1qkbnr/ppp2p1p/3p2p1/4p3/2B1P1b1/2N2N2/PPPP1PPP/R1BQK2R w KQkq - 0 1',
        moves: moves`{${english('The knight on f3 is pinned to the queen, yet it moves.')}}
          1. Nxe5! Bxd1 2. Bxf7+ Ke7 3. Nd5#`,
      },
    ],
  },
  'Unsound Sacrifice': {
    about: english('A sacrifice that looks dangerous but has a refutation. Take it, and keep a cool head.'),
    examples: [
      {
        fen: 'r1bq1rk1/ppp1bppp/2n1p3/3p4/3P4/1P1B1N2/PBP2PPP/R2QR1K1 w - - 0 1',
        moves: moves`1. Bxh7+?
          {${english('This sacrifice has won many games, but not here.')}}
          1... Kxh7 2. Ng5+ Bxg5!
          {${english('The bishop guards g5, and White has nothing for his pieces.')}}`,
      },
    ],
  },
  'Weak Back Rank': {
    about: english(
      'The king is shut in behind his own pawns, and too few pieces guard the back rank. Every check there may be mate.',
    ),
    examples: [
      {
        fen: '7k/4r1pp/8/p2Q4/3P1p2/1P2PP1q/2r2PR1/3R1K2 w - - 0 1',
        moves: moves`1. Qd8+
          {${english('Black can only put something in between.')}}
          1... Re8 2. Qxe8#`,
      },
    ],
  },
  Zugzwang: {
    about: english('Every move makes things worse, but the player has to move.'),
    examples: [
      {
        fen: '8/8/8/3p4/2kP1K2/8/8/8 w - - 0 1',
        moves: moves`1. Ke5!
          {${english('Each king protects his pawn, and Black has to move.')}}
          1... Kc3 2. Kxd5 Kd3 3. Ke5`,
      },
    ],
  },
  'Hook and Ladder': {
    about: english(
      'A rook stands in front of its own pawn on the seventh rank. It steps aside and offers the pawn as bait: who takes it gets a check along the rank and loses a rook.',
    ),
    examples: [
      {
        fen: 'R7/P4k2/2p5/7p/2P5/r5p1/6P1/3K4 w - - 0 1',
        moves: moves`1. Rh8!
          {${english('Now White threatens to make a queen.')}}
          1... Rxa7 2. Rh7+
          {${english('The check goes right through to the rook.')}}
          2... Kf6 3. Rxa7`,
      },
    ],
  },
};
