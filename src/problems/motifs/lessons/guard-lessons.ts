import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Guards removed, lines opened and closed. */
export const GUARD_LESSONS: Lessons = {
  'Removing the Guard': {
    about: english(
      'A piece or a square is protected by one defender only. Take him, lure him away, attack him or cut him off.',
    ),
  },
  'Capturing Defender': {
    about: english('You take the piece that protects another one.'),
    examples: [
      {
        fen: '8/4n1p1/5k1p/5r2/5N1P/3B2P1/3r1P2/4R1K1 b - - 0 1',
        moves: moves`1... Rxf4!
          {${english('The knight protected the bishop.')}}
          2. gxf4 Rxd3`,
      },
      {
        fen: 'r4rk1/ppq1bppp/2p2n2/6B1/8/3Q4/PPB2PPP/R4RK1 w - - 0 1',
        moves: moves`1. Bxf6!
          {${english('Only this knight guarded h7.')}}
          1... g6 2. Bxe7`,
      },
    ],
  },
  Distraction: {
    about: english('You draw a defender away from his task with a threat or a gift.'),
    examples: [
      {
        fen: 'r1r3k1/1p2pp2/1B4p1/p3p3/P1q2b2/1Q5P/1P4P1/3RR2K w - - 0 1',
        moves: moves`1. Rd8+!
          {${english('If the rook takes, the black queen has no protection.')}}
          1... Rxd8 2. Qxc4`,
      },
    ],
  },
  'Luring the Defender': {
    about: english('You offer the defender something that he has to take, and he leaves his post.'),
    examples: [
      {
        fen: '2b5/6r1/8/R2Pk3/P3pr2/4K3/2P1B1p1/6R1 w - - 0 1',
        moves: moves`1. d6+!
          {${english('The black king protects the rook on f4.')}}
          1... Kxd6 2. Kxf4`,
      },
    ],
  },
  'Attacking the Defender': {
    about: english('You attack the defender. He has to leave, and what he protected falls.'),
    examples: [
      {
        fen: '5k2/4b1BR/4p1p1/1p6/5PPP/8/r7/5K2 b - - 0 1',
        moves: moves`1... Kg8!
          {${english('The rook protects the bishop, and the king attacks both.')}}
          2. Rh8+ Kxg7`,
      },
    ],
  },
  Interference: {
    about: english('You put a piece between a defender and what he protects.'),
    examples: [
      {
        fen: '4r2r/1p2k2p/p1p1B1p1/5pb1/P2B4/2P4P/1P3P2/4R1K1 w - - 0 1',
        moves: moves`1. Bg8+!
          {${english('The bishop opens the e-file and cuts the rooks off from each other.')}}
          1... Kf8 2. Rxe8+`,
      },
    ],
  },
  Windmill: {
    about: english(
      'A rook or a knight moves away with discovered check, takes something and comes back with check, again and again.',
    ),
  },
  'Windmill - Knight Fork': {
    about: english('A windmill that ends with a knight fork or is driven by a knight.'),
    examples: [
      {
        fen: 'r3r1k1/pp3pbp/1Bp1b1p1/8/2BP4/Q1n2N2/P4PPP/3R1K1R b - - 0 18',
        game: {
          Event: 'Rosenwald Memorial',
          Site: 'New York',
          Date: '1956.10.17',
          White: 'Byrne, Donald',
          Black: 'Fischer, Robert J.',
          Result: '0-1',
        },
        moves: moves`18... Bxc4+ 19. Kg1 Ne2+ 20. Kf1 Nxd4+
          {${english('The first round: the bishop gives check, and the knight takes a pawn.')}}
          21. Kg1 Ne2+ 22. Kf1 Nc3+ 23. Kg1 axb6
          {${english('Now queen and rook are attacked.')}}`,
      },
    ],
  },
  'Windmill - Discoveries': {
    about: english(
      'A rook gives check, takes something with discovered check from the bishop, and returns for the next round.',
    ),
    examples: [
      {
        fen: 'r3rnk1/pb3pp1/3pp2p/1q4BQ/1P1P4/4N1R1/P4PPP/4R1K1 w - - 0 25',
        game: { Site: 'Moscow', Date: '1925.??.??', White: 'Torre, Carlos', Black: 'Lasker, Emanuel', Result: '1-0' },
        moves: moves`25. Bf6! Qxh5 26. Rxg7+
          {${english('The mill begins to turn.')}}
          26... Kh8 27. Rxf7+ Kg8 28. Rg7+ Kh8 29. Rxb7+ Kg8 30. Rg7+ Kh8 31. Rg5+ Kh7 32. Rxh5`,
      },
    ],
  },
  'Counter Check': {
    about: english('You answer a check with a check. Now it is the opponent who has to react.'),
    examples: [
      {
        fen: '1r2kn2/1pq4p/5Qp1/3R4/2P1P3/5P1P/6PK/3b4 w - - 0 1',
        moves: moves`{${english('White is in check.')}}
          1. Re5+!
          {${english('The rook blocks the check and gives one.')}}
          1... Qxe5+ 2. Qxe5+`,
      },
    ],
  },
  'Win the Exchange': {
    about: english('You win a rook for a bishop or a knight.'),
    examples: [
      {
        fen: '2rr2k1/pp3ppp/8/3N4/8/8/PP3PPP/3RR1K1 w - - 0 1',
        moves: moves`1. Ne7+ Kf8 2. Nxc8 Rxc8
          {${english('Rook for knight.')}}`,
      },
    ],
  },
  'Controlling Escape Square': {
    about: english("The king still has one square to flee to. Take it from him, and the mate can't be stopped."),
    examples: [
      {
        fen: '8/5pk1/1Q2p1p1/1N1p3p/P7/2n1P2P/5PPK/1q6 b - - 0 1',
        moves: moves`1... Ne2!
          {${english('The knight takes g3 from the king and protects g1, where the queen will mate.')}}
          2. f3 Qg1#`,
      },
    ],
  },
};
