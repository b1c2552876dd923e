import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Strong and weak pawns, files and the centre. */
export const PAWN_STRUCTURE_LESSONS: Lessons = {
  'Backwards Pawn': {
    about: english(
      "A pawn that has stayed behind its neighbours: no pawn can protect it, and it can't advance safely.",
    ),
    examples: [
      {
        fen: 'rnbq1rk1/1p2bppp/p2p1n2/4p3/4P3/1NN5/PPP1BPPP/R1BQ1RK1 w - - 4 9',
        moves: moves`{[%csl Rd6,Gd5] ${english("The pawn on d6 is backward. The square in front of it belongs to White's pieces.")}}`,
      },
    ],
  },
  'Center Control': {
    about: english(
      'You hold the four squares in the middle with pawns and pieces. From there everything can be reached.',
    ),
    examples: [
      {
        fen: 'rnbqkbnr/pp2pppp/2p5/3p4/3PP3/8/PPP2PPP/RNBQKBNR w KQkq - 0 3',
        moves: moves`{[%cal Ge4d5,Ge4f5,Gd4c5,Gd4e5] ${english('Two white pawns in the centre attack four squares.')}}`,
      },
    ],
  },
  'Closed File': {
    about: english('A file with pawns of both colours. Rooks can do nothing there.'),
    examples: [
      {
        fen: 'r1bq1rk1/ppp1npbp/3p1np1/3Pp3/2P1P3/2N2N2/PP2BPPP/R1BQ1RK1 w - - 1 9',
        moves: moves`{[%csl Rd5,Rd6,Re4,Re5] ${english('The d-file and the e-file are closed. The play moves to the wings.')}}`,
      },
    ],
  },
  'Connected Pawns': {
    about: english('Pawns on neighbouring files. They can protect each other on their way.'),
    examples: [
      {
        fen: '6k1/8/1PP5/8/8/8/1r6/6K1 w - - 0 1',
        moves: moves`1. c7!
          {${english("The pawn on b6 protects its neighbour, and the rook can't stop both.")}}`,
      },
    ],
  },
  'Doubled Pawns': {
    about: english("Two pawns of one colour on the same file. They can't protect each other and are slow to advance."),
    examples: [
      {
        fen: 'rnbq1rk1/pppp1ppp/4pn2/8/2PP4/P1P5/4PPPP/R1BQKBNR w KQ - 1 6',
        moves: moves`{[%csl Rc3,Rc4] ${english('The pawn on c4 is weak, but White has the bishop pair for it.')}}`,
      },
    ],
  },
  'Isolated Pawn': {
    about: english(
      'A pawn without neighbours on the files beside it. Only pieces can protect it, but it gives them room.',
    ),
    examples: [
      {
        fen: 'r1bq1rk1/pp2bppp/2n2n2/3p4/3N4/2N3P1/PP2PPBP/R1BQ1RK1 w - - 0 1',
        moves: moves`{[%csl Rd5] ${english('The pawn on d5 stands alone. White blocks it and then attacks it.')}}`,
      },
    ],
  },
  'Minority Attack': {
    about: english('You advance fewer pawns against more, to leave the opponent with a weak one.'),
    examples: [
      {
        fen: 'r4rk1/pp3ppp/2p5/3p4/1P1P4/4P3/P4PPP/1R3RK1 w - - 0 1',
        moves: moves`1. b5!
          {${english('Two pawns attack three. Whatever Black does, a weakness remains.')}}
          1... cxb5 2. Rxb5`,
      },
    ],
  },
  'Open File': {
    about: english("A file without pawns. Whoever puts a rook there first has the way into the opponent's position."),
    examples: [
      {
        fen: 'r4rk1/pp3ppp/2n1p3/8/8/2N1P3/PP3PPP/R4RK1 w - - 0 1',
        moves: moves`1. Rfd1
          {${english('White takes the open d-file.')}}`,
      },
    ],
  },
  'Semi-Open File': {
    about: english('A file on which only the opponent has a pawn. Your rook can attack it.'),
    examples: [
      {
        fen: 'rnbqkb1r/1p2pppp/p2p1n2/8/3NP3/2N5/PPP2PPP/R1BQKB1R w KQkq - 0 6',
        moves: moves`{[%cal Gc8c2,Bd1d6] ${english('The c-file is half open for Black, the d-file for White.')}}`,
      },
    ],
  },
  'Opening Centre': {
    about: english('You open the centre, because your pieces are better placed or the enemy king still stands there.'),
    examples: [
      {
        fen: 'r1bqkb1r/pppp1ppp/2n2n2/4p3/2B1P3/5N2/PPPP1PPP/RNBQK2R w KQkq - 4 4',
        moves: moves`4. d4
          {${english('White opens lines before Black has castled.')}}
          4... exd4 5. O-O`,
      },
    ],
  },
  'Outside Passed Pawn': {
    about: english(
      'A passed pawn far away from the others. It draws the enemy king to one side, and yours wins on the other.',
    ),
    examples: [
      {
        fen: '8/5pk1/6p1/7p/P6P/4K1P1/5P2/8 w - - 0 1',
        moves: moves`1. a5
          {[%cal Ra5a8] ${english('Black has to run after this pawn, and White takes the others.')}}`,
      },
    ],
  },
  'Passed Pawn': {
    about: english('No enemy pawn can stop it any more, neither on its file nor on those beside it.'),
    examples: [
      {
        fen: '4r1k1/5ppp/8/3P4/8/8/5PPP/3R2K1 w - - 0 1',
        moves: moves`{[%cal Gd5d8] ${english('No black pawn can stop this one. A rook supports it best from behind.')}}`,
      },
    ],
  },
  'Protected Passed Pawn': {
    about: english(
      'A passed pawn that is protected by another pawn. It ties the enemy king down without costing you anything.',
    ),
    examples: [
      {
        fen: '8/pp2kppp/8/3Pp3/4P3/8/PP3KPP/8 w - - 0 1',
        moves: moves`{[%cal Ge4d5,Rd5d8] ${english('The black king must always keep an eye on the pawn on d5.')}}`,
      },
    ],
  },
  'Pawn Blockade': {
    about: english('A piece stands right in front of a passed pawn and stops it. Knights do this best.'),
    examples: [
      {
        fen: '4r1k1/5ppp/3n4/3P4/8/5N2/5PPP/3R2K1 w - - 0 1',
        moves: moves`{[%csl Gd6] ${english('The knight stops the pawn and loses nothing of its strength.')}}`,
      },
    ],
  },
  'Pawn Break': {
    about: english('A pawn attacks the enemy chain to open lines for the pieces behind it.'),
    examples: [
      {
        fen: 'r1bq1rk1/pppnnpbp/3p2p1/3Pp3/2P1P3/2NN4/PP2BPPP/R1BQ1RK1 b - - 4 10',
        moves: moves`10... f5
          {${english('Black attacks the pawn on e4 and begins his play on the kingside.')}}`,
      },
    ],
  },
  'Pawn Grab': {
    about: english('You take a pawn although it costs time. Be sure that you can survive the attack.'),
    examples: [
      {
        fen: 'rnb1kb1r/1p3ppp/pq1ppn2/6B1/3NPP2/2N5/PPPQ2PP/R3KB1R b KQkq - 2 8',
        moves: moves`8... Qxb2
          {${english('The poisoned pawn: Black has one more, White is far ahead in development.')}}
          9. Rb1 Qa3`,
      },
    ],
  },
  'Pawn Majority': {
    about: english('On one side of the board you have more pawns than the opponent. They can make a passed pawn.'),
    examples: [
      {
        fen: '6k1/pp2pppp/8/8/8/8/PPP2PPP/6K1 w - - 0 1',
        moves: moves`{[%csl Ga2,Gb2,Gc2] ${english('Three pawns against two on the queenside: the one without an opponent goes first.')}}`,
      },
    ],
  },
  'Pawn Phalanx': {
    about: english('Two pawns side by side. Together they control a row of squares in front of them.'),
    examples: [
      {
        fen: 'rnbqk2r/ppp1ppbp/6p1/8/3PP3/2P5/P4PPP/R1BQKBNR w KQkq - 1 7',
        moves: moves`{[%csl Gd4,Ge4] ${english("White's centre is strong as long as the two pawns stand side by side.")}}`,
      },
    ],
  },
  'Pawn Storm': {
    about: english('You run your pawns against the enemy king to open lines there.'),
    examples: [
      {
        fen: 'r2q1rk1/pp1bppbp/2np1np1/8/2BNP3/2N1BP2/PPPQ2PP/R3K2R w KQ - 5 10',
        moves: moves`10. h4
          {[%cal Rh4h5,Rg2g4] ${english('White castles on the other side and opens the h-file.')}}`,
      },
    ],
  },
  Space: {
    about: english("Your pawns are further up the board, so your pieces have more room than the opponent's."),
    examples: [
      {
        fen: 'rnbqk2r/pp2bppp/3p1n2/2pPp3/2P1P3/2N5/PP3PPP/R1BQKBNR w KQkq - 1 6',
        moves: moves`{[%csl Gc4,Gd5,Ge4] ${english('Behind these pawns White can bring his pieces anywhere.')}}`,
      },
    ],
  },
};
