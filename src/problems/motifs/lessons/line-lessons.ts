import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Pieces lured to a square, blocked, or moved out of the way. */
export const LINE_LESSONS: Lessons = {
  Attraction: {
    about: english(
      'You lure an enemy piece to a square where it stands badly, most often with a sacrifice that it has to take.',
    ),
    examples: [
      {
        fen: '2R5/6p1/p2q2k1/6Pp/1p6/1P3N2/P4PP1/7K w - - 0 1',
        moves: moves`1. Rc6!
          {${english('The rook pins the queen, so she has to take it.')}}
          1... Qxc6 2. Ne5+
          {${english('That is where White wanted her: the knight forks king and queen.')}}
          2... Kf5 3. Nxc6`,
      },
    ],
  },
  'Avoiding Perpetual': {
    about: english(
      'You are winning, but the opponent hopes for endless checks. Choose the move that brings your king to safety.',
    ),
    examples: [
      {
        fen: '6k1/5pp1/3P3p/4P2P/2P1Q3/q5P1/1p4K1/8 b - - 0 1',
        moves: moves`1... Qa2!
          {${english('The queen protects the pawn and guards a8, or White would give check there and never stop.')}}
          (1... Qb4 2. Qa8+ Kh7 3. Qe4+ Kg8 4. Qa8+)`,
      },
    ],
  },
  'Avoiding Stalemate': {
    about: english('The opponent has hardly any moves left. Make sure that one remains, or your win becomes a draw.'),
    examples: [
      {
        fen: '8/2P5/8/8/3r4/8/2K5/k7 w - - 0 1',
        moves: moves`1. c8=R!
          {${english('A queen would let Black give check on c4, and taking his rook would be stalemate.')}}
          1... Ra4 2. Kb3
          {${english('White threatens to take the rook and to mate on c1.')}}`,
      },
    ],
  },
  Blocking: {
    about: english(
      "A piece stands in the way of another one. You can force the opponent to block his own king's escape, or put a piece of yours in front of a pawn that wants to move.",
    ),
    examples: [
      {
        fen: 'r3qr1k/pp3pbp/2pn4/7Q/3pP3/2NB3P/PPP3P1/R4RK1 w - - 0 19',
        game: {
          Event: 'US Championship',
          Site: 'New York',
          Date: '1963.12.30',
          White: 'Fischer, Robert J.',
          Black: 'Benko, Pal',
          Result: '1-0',
        },
        moves: moves`19. Rf6!
          {${english('The rook stops the pawn on f7. White wants to play the e-pawn on and then mate on h7, and Black can no longer answer with the f-pawn.')}}
          19... Kg8 (19... Bxf6 20. e5) 20. e5 h6 21. Ne2`,
      },
    ],
  },
  Clearance: {
    about: english(
      'One of your own pieces stands in the way. Move it off with a threat, even at the cost of the piece.',
    ),
    examples: [
      {
        fen: '2N5/2P5/pp2kp2/7p/1Pb2b2/P6P/5K2/8 w - - 0 1',
        moves: moves`1. Nd6!
          {${english("The knight stands on the pawn's promotion square and leaves it with an attack on the bishop.")}}
          1... Kxd6 2. c8=Q`,
      },
    ],
  },
  'Square Clearance': {
    about: english('A piece leaves a square with a threat because another one needs exactly this square.'),
    examples: [
      {
        fen: '8/p6p/1p5k/6N1/1r6/7K/6R1/8 w - - 0 1',
        moves: moves`1. Nf7+
          {${english('The knight makes room on g5.')}}
          1... Kh5 2. Rg5#`,
      },
    ],
  },
  'File Clearance': {
    about: english('A piece leaves a file with a threat, and the rook or queen behind it comes into play.'),
    examples: [
      {
        fen: '8/2r3k1/R4pp1/5n1n/5P2/2B5/2R4P/7K w - - 0 1',
        moves: moves`1. Bxf6+!
          {${english('The bishop opens the c-file with check.')}}
          1... Nxf6 2. Rxc7+`,
      },
    ],
  },
  'Diagonal Clearance': {
    about: english('A piece leaves a diagonal with a threat, and the bishop or queen behind it comes into play.'),
    examples: [
      {
        fen: '5k2/8/p5r1/b1p5/1p2R1p1/1P1B2P1/2P3K1/8 w - - 0 1',
        moves: moves`1. Rf4+
          {${english("The rook gives check and opens the bishop's diagonal.")}}
          1... Kg7 2. Bxg6 Kxg6 3. Rxg4+`,
      },
    ],
  },
  'Rank Clearance': {
    about: english('A piece leaves a rank with a threat, and the rook or queen beside it comes into play.'),
    examples: [
      {
        fen: '6k1/5p2/6p1/2P5/R1Br1b1p/7P/5PP1/6K1 w - - 0 1',
        moves: moves`1. Bxf7+!
          {${english('The fourth rank is open, with check.')}}
          1... Kxf7 2. Rxd4`,
      },
    ],
  },
  Coercion: {
    about: english('The opponent is forced to make a move that harms him: every other move would lose even more.'),
    examples: [
      {
        fen: 'r5k1/1p3p1p/p4Bp1/4p3/8/2Q2PqP/8/2R4K w - - 0 1',
        moves: moves`1. Qc8+!
          {${english('Black has to take, and so he must give up the guard of his back rank.')}}
          1... Rxc8 2. Rxc8#`,
      },
    ],
  },
};
