import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves, NO_EXAMPLE } from '../lesson.ts';

/** Line pieces that act through others or from behind them. */
export const DISCOVERY_LESSONS: Lessons = {
  'X-Ray': {
    about: english(
      'A rook, bishop or queen acts through an enemy piece on its line. As soon as that one moves or takes, it strikes.',
    ),
  },
  'X-Ray Attack': {
    about: english(
      'A piece attacks a square although an enemy piece stands in between. If that one takes back, it opens the line itself.',
    ),
    examples: [
      {
        fen: 'R2r2k1/5ppp/8/8/3q4/8/5PPP/3R2K1 w - - 0 1',
        moves: moves`{${english('The rook on d1 looks through the queen to d8.')}}
          1. Rxd8+ Qxd8 2. Rxd8#`,
      },
      {
        fen: '7k/p4Bbp/6p1/6q1/3r4/8/PPQ3PP/1K1R4 w - - 0 1',
        moves: moves`1. Qc8+! Qd8 2. Qxd8+
          {${english('The rook on d1 protects the queen through the black rook.')}}
          2... Rxd8 3. Rxd8+`,
      },
      {
        fen: '4r1k1/3b1ppp/8/8/B7/8/5PPP/4R1K1 w - - 0 1',
        moves: moves`{${english('The bishop looks through the black one to e8.')}}
          1. Rxe8+! Bxe8 2. Bxe8`,
      },
      {
        fen: '3r2k1/5ppp/8/3r4/7Q/8/5PPP/3R2K1 w - - 0 1',
        moves: moves`1. Qxd8+!
          {${english('The queen is protected by the rook behind the black one.')}}
          1... Rxd8 2. Rxd8#`,
      },
    ],
  },
  'X-Ray Defense': {
    about: english('A piece protects a square although an enemy piece stands in between.'),
    examples: [
      {
        fen: '6k1/1R3pp1/2n2b1p/2Q5/8/8/1r3PPP/6K1 w - - 0 1',
        moves: moves`1. Qxc6!
          {${english("White needn't fear a mate on the back rank.")}}
          1... Rb1+ 2. Rxb1
          {${english('The white rook guarded b1 through the black one.')}}`,
      },
    ],
  },
  Discovery: {
    about: english('A piece moves away, and the one behind it comes into play. That makes two moves in one.'),
    examples: [NO_EXAMPLE],
  },
  'Discovered Attack': {
    about: english('A piece moves away and opens the line of the one behind it. Both can make a threat.'),
    examples: [
      {
        fen: '1R6/2n1pk1p/3b2p1/5p2/2PB4/8/6P1/5K2 b - - 0 1',
        moves: moves`1... Ne6!
          {${english('The knight attacks the bishop, and the black bishop attacks the rook.')}}
          2. Ba7 Bxb8`,
      },
    ],
  },
  'Double Check': {
    about: english('Two pieces give check at once. Nothing can be taken or put in between: the king has to move.'),
    examples: [
      {
        fen: 'rnb1kb1r/pp3ppp/2p5/4q3/4n3/3Q4/PPPB1PPP/2KR1BNR w kq - 0 9',
        game: {
          Site: 'Vienna',
          Date: '1910.??.??',
          White: 'Reti, Richard',
          Black: 'Tartakower, Savielly',
          Result: '1-0',
        },
        moves: moves`9. Qd8+! Kxd8 10. Bg5+
          {${english('Rook and bishop give check.')}}
          10... Kc7 (10... Ke8 11. Rd8#) 11. Bd8#`,
      },
    ],
  },
  'Discoverer Checks': {
    about: english('The piece that moves away gives check itself. So the one behind it can take what it attacks.'),
    examples: [
      {
        fen: '8/r5pR/4k3/4P3/5KP1/8/7p/8 b - - 0 1',
        moves: moves`1... g5+!
          {${english('The pawn gives check and opens the seventh rank.')}}
          2. Ke3 Rxh7`,
      },
    ],
  },
  'Discovered Check': {
    about: english('The piece behind gives check. So the one that moves away can do as it likes for one move.'),
    examples: [
      {
        fen: '8/5k2/R7/P1b5/7P/4r3/5K2/8 b - - 0 1',
        moves: moves`1... Re6+!
          {${english('The bishop gives check, and the rook attacks the other one.')}}
          2. Kf3 Rxa6`,
      },
    ],
  },
  'Discovered Defense': {
    about: english('A piece moves away, and the one behind it now protects something.'),
    examples: [
      {
        fen: '2r1k3/2b5/p1n3pp/2R1p3/2Pp4/B2P1NPP/5P2/5K2 b - - 0 1',
        moves: moves`{${english('The knight on c6 is attacked.')}}
          1... Bd6!
          {${english('The bishop lets the rook protect it, and attacks in turn.')}}
          2. Rd5 Bxa3`,
      },
    ],
  },
};
