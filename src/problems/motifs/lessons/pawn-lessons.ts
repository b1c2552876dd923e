import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves, NO_EXAMPLE } from '../lesson.ts';

/** Pawns on their way to the last rank. */
export const PAWN_LESSONS: Lessons = {
  'Advanced Pawn': {
    about: english(
      'A pawn close to the last rank is worth far more than a pawn: the opponent has to stop it, whatever that costs.',
    ),
    examples: [
      {
        fen: '8/8/1R1Pn3/4k3/2K3p1/8/8/8 w - - 0 1',
        moves: moves`1. d7!
          {${english('The pawn leaves the protection of the rook, and the knight has to go back to stop it.')}}
          1... Nd8 2. Rg6
          {${english("Black can't keep both the knight and the pawn on g4.")}}
          2... Kf5 3. Rg8`,
      },
    ],
  },
  Promotion: {
    about: english(
      'A pawn that reaches the last rank becomes a queen. Look for moves that clear its way or drive the defenders off.',
    ),
    examples: [
      {
        fen: '8/ppp5/8/PPP5/6k1/8/8/6K1 w - - 0 1',
        moves: moves`{${english("Three pawns against three, and one of White's will get through.")}}
          1. b6! cxb6 (1... axb6 2. c6! bxc6 3. a6) 2. a6! bxa6 3. c6
          {${english('Nobody is left to stop this pawn.')}}
          3... Kf5 4. c7 Ke6 5. c8=Q+`,
      },
    ],
  },
  Underpromotion: {
    about: english(
      'Sometimes a knight, a rook or a bishop is better than a queen: the knight gives a check that no queen can give, and a weaker piece can avoid stalemate.',
    ),
    examples: [
      {
        fen: 'rnbqk1nr/ppp2ppp/8/4P3/1BP5/8/PP2KpPP/RN1Q1BNR b kq - 0 1',
        moves: moves`1... fxg1=N+!
          {${english('A queen on g1 would simply be taken. The knight gives check.')}}
          2. Rxg1 Bg4+
          {${english('White loses the queen.')}}`,
      },
    ],
  },
  'Promotion Threat': {
    about: english(
      'The threat to promote is as strong as an attack on a piece. While the opponent stops the pawn, something else falls.',
    ),
    examples: [
      {
        fen: '3k4/6R1/P7/4P3/4K1P1/7p/8/r7 b - - 0 1',
        moves: moves`1... h2!
          {${english('Black threatens to make a queen, and the white rook must hurry to the h-file.')}}
          2. Rh7 h1=Q+ 3. Rxh1 Rxh1`,
      },
    ],
  },
  'Underpromotion Threat': {
    about: english(
      'A pawn threatens to become a knight, a rook or a bishop, and only this piece would win. Such threats are easily overlooked.',
    ),
    examples: [NO_EXAMPLE],
  },
  'Non-Promotion Advanced Pawn': {
    about: english(
      'A far advanced pawn can win without promoting: it takes squares from the king, or it supports a piece right in front of him.',
    ),
    examples: [
      {
        fen: '6k1/5p1p/6pP/8/8/1p6/r5PK/3R4 w - - 0 1',
        moves: moves`1. Rd8#
          {${english('The pawn on h6 keeps the king from g7.')}}`,
      },
    ],
  },
};
