import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Good and bad pieces, and the lines that they hold. */
export const PIECE_PLAY_LESSONS: Lessons = {
  'Bad Bishop': {
    about: english('A bishop whose own pawns stand on squares of its colour. They are in its way.'),
    examples: [
      {
        fen: 'r1bqkbnr/pp3ppp/2n1p3/2ppP3/3P4/2P2N2/PP3PPP/RNBQKB1R b KQkq - 2 5',
        moves: moves`{[%csl Rc8,Ye6,Yd5] ${english("Black's bishop on c8 stands behind its own pawns.")}}`,
      },
    ],
  },
  'Good Bishop': {
    about: english('A bishop whose own pawns stand on squares of the other colour. It has free lines.'),
    examples: [
      {
        fen: '6k1/pp1b1p1p/4p1p1/3p4/1P1P1P2/3B2P1/P6P/6K1 w - - 0 1',
        moves: moves`{[%csl Gd3,Rd7] ${english("White's bishop is good, Black's is bad.")}}`,
      },
    ],
  },
  'Bishop Pair': {
    about: english(
      'Two bishops cover squares of both colours. In open positions they are worth half a pawn more than other pairs.',
    ),
    examples: [
      {
        fen: 'r1bqkbnr/1pp2ppp/p1p5/4p3/4P3/5N2/PPPP1PPP/RNBQK2R w KQkq - 0 5',
        moves: moves`{[%csl Gc8,Gf8] ${english('Black has the bishop pair, White the better pawns.')}}`,
      },
    ],
  },
  'Opposite Colour Bishops': {
    about: english(
      'Each side has one bishop, and they never meet. The endgame tends to be drawn, but with queens on the board the attacker is stronger.',
    ),
    examples: [
      {
        fen: '8/4k3/3b4/3P4/4P3/5K2/4B3/8 w - - 0 1',
        moves: moves`{[%csl Rd6,Re5] ${english("White is two pawns up and can't win: the dark squares belong to Black.")}}`,
      },
    ],
  },
  'Same colour Bishops': {
    about: english(
      'Both sides have one bishop on squares of the same colour. Whoever has fewer pawns on that colour is better.',
    ),
    examples: [
      {
        fen: '8/3b1k2/4p1p1/1p1pPp1p/1P1K1P1P/3B2P1/8/8 w - - 0 1',
        moves: moves`{[%csl Rb5,Rd5,Re6,Rg6,Rf5,Rh5] ${english('All black pawns stand on the colour of the bishops and need protection.')}}`,
      },
    ],
  },
  'Knight Outpost': {
    about: english(
      'A knight on a square from which no enemy pawn can drive it away, best of all protected by a pawn of its own.',
    ),
    examples: [
      {
        fen: 'r2b1rk1/pp3ppp/3p4/3Np3/4P3/2P5/PP3PPP/R4RK1 w - - 0 1',
        moves: moves`{[%csl Gd5] ${english('Nobody can drive this knight away.')}}`,
      },
    ],
  },
  'Piece Centralisation': {
    about: english('A piece moves to the middle of the board, where it reaches most.'),
    examples: [
      {
        fen: 'r4rk1/pp3ppp/2p2b2/8/8/5N2/PPP2PPP/R4RK1 b - - 0 1',
        moves: moves`1... Rfe8
          {[%cal Ge8e1] ${english('Rooks are centralised on the files in the middle.')}}`,
      },
    ],
  },
  'Piece Coordination': {
    about: english('Your pieces work together: they aim at the same spot or protect each other.'),
    examples: [
      {
        fen: 'r1bq1rk1/pp2bppp/2n1pn2/8/3P4/P1NB1N2/1P3PPP/R1BQR1K1 w - - 0 1',
        moves: moves`1. Bc2
          {[%cal Gc2h7,Gd1d3,Gd3h7] ${english('The queen will go to d3, and two pieces aim at h7.')}}`,
      },
    ],
  },
  'Improve piece activity': {
    about: english('Find the piece that does the least and look for a better square for it.'),
    examples: [
      {
        fen: 'r1bq1rk1/2p1bppp/p1np1n2/1p2p3/4P3/1BP2N1P/PP1P1PP1/RNBQR1K1 b - - 0 9',
        moves: moves`9... Nb8
          {${english('The knight goes back to reach a better square on d7.')}}
          10. d4 Nbd7`,
      },
    ],
  },
  'Limit piece activity': {
    about: english('You take good squares from an enemy piece or shut it out of the game.'),
    examples: [
      {
        fen: 'rn1qkb1r/pbpppppp/1p3n2/8/2PP4/2N5/PP2PPPP/R1BQKBNR w KQkq - 2 4',
        moves: moves`4. d5
          {[%csl Rb7] ${english('The pawn closes the diagonal of the bishop on b7.')}}`,
      },
    ],
  },
  Domination: {
    about: english('An enemy piece has no safe move left, although the board is almost empty.'),
    examples: [
      {
        fen: '8/6k1/8/n7/8/1B2K3/5P2/8 w - - 0 1',
        moves: moves`1. Bd5
          {[%csl Rb3,Rb7,Rc4,Rc6] ${english('The bishop takes all four squares from the knight.')}}`,
      },
    ],
  },
  'Connected Rooks': {
    about: english(
      'Nothing stands between your rooks on the back rank. They protect each other, and your development is complete.',
    ),
    examples: [
      {
        fen: 'r2q1rk1/pp2bppp/2n1bn2/3p4/3P4/2NB1N2/PP1BQPPP/R4RK1 w - - 0 1',
        moves: moves`{[%cal Ga1f1,Gf1a1] ${english("White's rooks are connected.")}}`,
      },
    ],
  },
  'Doubled Rooks': {
    about: english('Two rooks on one file. The one in front is protected and can go in.'),
    examples: [
      {
        fen: 'r3r1k1/pp3ppp/5n2/8/8/5N2/PP1R1PPP/3R2K1 w - - 0 1',
        moves: moves`{[%cal Gd1d8] ${english('White has doubled his rooks, and the file is his.')}}`,
      },
    ],
  },
  'Rook Lift': {
    about: english('A rook goes up a rank or two and then sideways, in front of its own pawns, into the attack.'),
    examples: [
      {
        fen: 'r1bq1rk1/pp1nbppp/2p1pn2/3pN3/3P1P2/2PBP3/PP1N2PP/R1BQ1RK1 w - - 0 1',
        moves: moves`1. Rf3
          {[%cal Gf3h3] ${english('The rook is on its way to h3.')}}`,
      },
    ],
  },
  'Rook On 7th Rank': {
    about: english('On the seventh rank a rook attacks pawns from the side and shuts the king in.'),
    examples: [
      {
        fen: 'r5k1/pR3ppp/8/8/8/6P1/P4P1P/6K1 w - - 0 1',
        moves: moves`{[%cal Gb7a7,Gb7f7] ${english('The rook ties Black to the defence of his pawns.')}}`,
      },
    ],
  },
  'File Control': {
    about: english("Your rook or queen holds an open file, and the opponent can't challenge it."),
    examples: [
      {
        fen: 'r5k1/1p3ppp/pBn1pn2/8/2P5/5N2/PP3PPP/3R2K1 w - - 0 1',
        moves: moves`{[%cal Gd1d8,Gb6d8] ${english('The d-file belongs to White: his bishop keeps the black rook from d8.')}}`,
      },
    ],
  },
  'Rank Control': {
    about: english('A rook holds a rank, takes squares from the king or moves quickly from side to side.'),
    examples: [
      {
        fen: '8/8/8/4k3/R7/6P1/6K1/1r6 w - - 0 1',
        moves: moves`{[%cal Ra4h4] ${english("The black king can't cross the fourth rank, and so he doesn't get to the pawn.")}}`,
      },
    ],
  },
  'Diagonal Control': {
    about: english('A bishop or the queen holds a long diagonal.'),
    examples: [
      {
        fen: 'rnbqk2r/ppp1bppp/4pn2/8/2pP4/5NP1/PP2PPBP/RNBQK2R w KQkq - 2 6',
        moves: moves`6. Ne5
          {[%cal Gg2b7] ${english("White's bishop presses on the long diagonal all the way to b7.")}}`,
      },
    ],
  },
  'Diagonal Battery': {
    about: english('Queen and bishop stand one behind the other on a diagonal.'),
    examples: [
      {
        fen: 'r1bq1rk1/pp1nbppp/2p1pn2/3p4/2PP4/2NBPN2/PPQ2PPP/R1B2RK1 w - - 0 1',
        moves: moves`{[%cal Gc2h7] ${english('Bishop and queen aim at h7.')}}`,
      },
    ],
  },
  'Vertical Battery': {
    about: english('Queen and rook stand one behind the other on a file. Usually the rook should be in front.'),
    examples: [
      {
        fen: '4r1k1/ppq2ppp/2p1bn2/8/4P3/1P1R1NP1/P4PBP/3Q2K1 w - - 0 1',
        moves: moves`{[%cal Gd1d8] ${english('The rook in front goes in first, and the queen protects it.')}}`,
      },
    ],
  },
  "Alekhine's Gun": {
    about: english(
      'Two rooks in front and the queen behind them on one file. Alekhine used it to paralyse Nimzowitsch in 1930.',
    ),
    examples: [
      {
        fen: '1r3k2/p1rqn1p1/Ppn1p2p/1B1pPp2/1P1P1P2/2R1QN2/2R3PP/6K1 w - - 12 26',
        moves: moves`26. Qc1
          {[%cal Rc1c6] ${english('Three pieces aim at the pinned knight, and Black can hardly move.')}}`,
      },
    ],
  },
  Penetration: {
    about: english("A piece gets into the enemy position and can't be driven out."),
    examples: [
      {
        fen: '1r4k1/pp3ppp/4p3/8/8/4P3/PP3PPP/2R3K1 w - - 0 1',
        moves: moves`1. Rc7
          {${english('The rook goes in along the open file.')}}`,
      },
    ],
  },
  'Queen+Knight Coordination': {
    about: english(
      "Queen and knight complement each other: each reaches the squares that the other can't. In an attack they are often better than queen and bishop.",
    ),
    examples: [
      {
        fen: '5rk1/1b3pp1/4p2p/q3N3/3Q4/6P1/PP3P1P/3R2K1 w - - 0 1',
        moves: moves`{[%cal Ge5d7,Ge5f7,Ge5g6,Gd4a7,Gd4d8] ${english('The knight looks at the light squares, the queen at all the others.')}}`,
      },
    ],
  },
};
