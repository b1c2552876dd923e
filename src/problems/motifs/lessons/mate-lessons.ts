import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** The mating patterns that have a name. */
export const MATE_LESSONS: Lessons = {
  "Anastasia's Mate": {
    about: english(
      'A rook or queen mates on the h-file while a knight on e7 takes g6 and g8 from the king, whose own pawn blocks g7.',
    ),
    examples: [
      {
        fen: '5rk1/1b3ppp/8/2RN4/8/8/2Q2PPP/6K1 w - - 0 1',
        moves: moves`1. Ne7+ Kh8 2. Qxh7+!
          {${english('The queen opens the h-file.')}}
          2... Kxh7 3. Rh5#`,
      },
    ],
  },
  'Arabian Mate': {
    about: english(
      'The king stands in the corner, a rook right next to him gives mate, and a knight protects the rook and guards the last square.',
    ),
    examples: [{ fen: '6k1/p1R4p/8/1p1N4/3n2pP/6B1/P7/q4BK1 w - - 0 1', moves: moves`1. Nf6+ Kh8 2. Rxh7#` }],
  },
  'Balestra Mate': {
    about: english('A bishop gives mate, and a queen at a distance takes all the other squares.'),
    examples: [{ fen: '5k2/1p6/p5Q1/8/8/6B1/8/6K1 w - - 0 1', moves: moves`1. Bd6#` }],
  },
  "Blackburne's Mate": {
    about: english('Two bishops and a knight mate a king who has castled, with his own rook on f8 in the way.'),
    examples: [{ fen: '5rk1/7p/8/6N1/8/3B4/1B6/6K1 w - - 0 1', moves: moves`1. Bxh7#` }],
  },
  "Damiano's Mate": {
    about: english(
      'A pawn on g6 takes f7 and h7 from the king. A rook gives itself up on h8, and the queen mates on h7.',
    ),
    examples: [
      {
        fen: '5rk1/pp2q1p1/4p1P1/8/8/8/PP3P2/2KQ3R w - - 0 1',
        moves: moves`1. Rh8+!
          {${english('The rook makes room for the queen.')}}
          1... Kxh8 2. Qh5+ Kg8 3. Qh7#`,
      },
    ],
  },
  "Damiano's Bishop Mate": {
    about: english('The queen mates right in front of the king, protected by a bishop.'),
    examples: [{ fen: '4r1k1/1p2b3/p5B1/7Q/8/8/PP3PP1/6K1 w - - 0 1', moves: moves`1. Qh7+ Kf8 2. Qf7#` }],
  },
  'Epaulette Mate': {
    about: english(
      "The king's own rooks stand at his sides like epaulettes on his shoulders, and the queen mates from the front.",
    ),
    examples: [{ fen: '3rkr2/1p4p1/p7/8/6Q1/8/PP6/1K6 w - - 0 1', moves: moves`1. Qe6#` }],
  },
  'Escalator Mate': {
    about: english('The queen comes down to the king step by step, and every step is a check.'),
    examples: [
      {
        fen: '8/8/4Q3/8/8/3K4/p7/1k6 w - - 0 1',
        moves: moves`1. Qb3+ Ka1 2. Qc3+ Kb1 3. Qc2+ Ka1 4. Qc1#
          {${english('The black pawn shuts its own king in.')}}`,
      },
    ],
  },
  "Greco's Mate": {
    about: english(
      "A bishop guards g8, the pawn on g7 blocks the king's way out, and a rook or queen mates on the h-file.",
    ),
    examples: [
      {
        fen: 'r1b2r1k/pp4pp/8/4N3/2BQ4/8/PP3PPP/6K1 w - - 0 1',
        moves: moves`1. Ng6+!
          {${english('The knight opens the h-file.')}}
          1... hxg6 2. Qh4#`,
      },
    ],
  },
  'Hook Mate': {
    about: english('A pawn protects a knight, the knight protects a rook, and the rook mates.'),
    examples: [{ fen: '1R6/4kp2/5N2/4P3/8/8/8/6K1 w - - 0 1', moves: moves`1. Re8#` }],
  },
  'Kill Box Mate': {
    about: english("Rook and queen stand at two corners of a box of nine squares, and the king can't leave it."),
    examples: [{ fen: '4k3/1p6/p4Q2/8/8/8/8/3R2K1 w - - 0 1', moves: moves`1. Rd8#` }],
  },
  'Lawnmower Mate': {
    about: english('Two rooks, or rook and queen, drive the king row by row to the edge of the board.'),
    examples: [{ fen: '8/8/4k3/R7/1R6/8/8/6K1 w - - 0 1', moves: moves`1. Rb6+ Kf7 2. Ra7+ Kg8 3. Rb8#` }],
  },
  "Lolli's Mate": {
    about: english('A pawn on f6 supports the queen, who mates on g7.'),
    examples: [
      {
        fen: '5rk1/5p1p/5Pp1/8/5Q2/8/5PPP/6K1 w - - 0 1',
        moves: moves`1. Qh6
          {${english('Nothing helps against the mate on g7.')}}
          1... Re8 2. Qg7#`,
      },
    ],
  },
  "Morphy's Mate": {
    about: english('A rook on the g-file shuts the king in the corner, and a bishop mates along the long diagonal.'),
    examples: [{ fen: '5r1k/4Bp1p/8/8/8/8/7P/6RK w - - 0 1', moves: moves`1. Bf6#` }],
  },
  'Opera Mate': {
    about: english(
      'A rook mates on the back rank right next to the king, protected by a bishop. Morphy played it in a box at the Paris opera.',
    ),
    examples: [
      {
        fen: '4kb1r/p2n1ppp/4q3/4p1B1/4P3/1Q6/PPP2PPP/2KR4 w k - 0 16',
        game: {
          Site: 'Paris',
          Date: '1858.??.??',
          White: 'Morphy, Paul',
          Black: 'Duke Karl / Count Isouard',
          Result: '1-0',
        },
        moves: moves`16. Qb8+! Nxb8 17. Rd8#`,
      },
    ],
  },
  'Pawn Checkmates': {
    about: english('A pawn gives mate, as a pawn or as the piece that it becomes.'),
  },
  'Promotion Mate': {
    about: english('The pawn promotes, and the new piece gives mate.'),
    examples: [{ fen: '6k1/4P1pp/8/8/8/8/5PPP/6K1 w - - 0 1', moves: moves`1. e8=Q#` }],
  },
  'Pawn Mate': {
    about: english('A pawn gives mate.'),
    examples: [{ fen: '7r/1R2p3/k7/4p3/P2nNp2/1P6/5P2/5K2 w - - 0 1', moves: moves`1. Nc5+ Ka5 2. b4#` }],
  },
  'Discovered Mate': {
    about: english('A piece moves away, and the one behind it gives mate.'),
    examples: [
      {
        fen: '7k/6p1/8/8/8/7B/7R/6K1 w - - 0 1',
        moves: moves`1. Be6#
          {${english('The bishop opens the h-file and guards g8.')}}`,
      },
    ],
  },
  'Double Checkmate': {
    about: english('Two pieces give check at once, and the king has no square left.'),
    examples: [{ fen: '6k1/6p1/6B1/3R4/8/8/B7/6K1 w - - 0 1', moves: moves`1. Rd8#` }],
  },
  'Counter Check Checkmate': {
    about: english('You answer a check with mate.'),
    examples: [
      {
        fen: '5rrk/7p/8/4N3/8/4B3/8/B5K1 w - - 0 1',
        moves: moves`{${english('White is in check.')}}
          1. Ng6#
          {${english('The knight blocks the file and opens the long diagonal.')}}`,
      },
    ],
  },
  "Pillsbury's Mate": {
    about: english('A rook mates on the open g-file, and a bishop guards the corner.'),
    examples: [{ fen: '5rk1/5p1p/5B2/8/8/8/PP3P1K/3R4 w - - 0 1', moves: moves`1. Rg1#` }],
  },
  'Railroad Mate': {
    about: english('Queen and rook are the rails between which the king rolls to the edge of the board.'),
    examples: [{ fen: '8/8/8/8/Q6R/6k1/8/K7 w - - 0 1', moves: moves`1. Qf4+ Kg2 2. Rh2+ Kg1 3. Qf2#` }],
  },
  "Swallow's Tail Mate": {
    about: english(
      "The queen mates right in front of the king, and two of his own pieces diagonally behind him look like a swallow's tail.",
    ),
    examples: [{ fen: '3r1r2/4k3/8/3P4/6Q1/8/8/6K1 w - - 0 1', moves: moves`1. Qe6#` }],
  },
  'Triangle Mate': {
    about: english('Queen and rook stand on one file, two squares apart, and form a triangle with the king.'),
    examples: [{ fen: '3R4/4kp2/8/8/3Q4/8/8/6K1 w - - 0 1', moves: moves`1. Qd6#` }],
  },
  'Vukovic Mate': {
    about: english(
      'A protected rook mates right in front of the king at the edge, and a knight takes the squares beside him.',
    ),
    examples: [{ fen: '4k3/R7/3PN3/8/8/8/8/6K1 w - - 0 1', moves: moves`1. Re7#` }],
  },
  'Monorail Mate': {
    about: english('A queen or rook runs along one single line, check after check, until it is mate.'),
    examples: [{ fen: '6k1/3P2p1/p2b3p/1p6/1P5q/P2P1b2/1B1Q1PP1/R5K1 b - - 0 1', moves: moves`1... Qh2+ 2. Kf1 Qh1#` }],
  },
  'X-Ray Mate': {
    about: english('A piece acts through an enemy one, and the last capture on the line is mate.'),
    examples: [
      {
        fen: '3r2k1/5ppp/8/3r4/7Q/8/5PPP/3R2K1 w - - 0 1',
        moves: moves`1. Qxd8+!
          {${english('The rook on d1 looks through the black one to d8.')}}
          1... Rxd8 2. Rxd8#`,
      },
    ],
  },
  'Threading the Needle Mate': {
    about: english(
      'The king is surrounded by his own pieces, and only a narrow gap is left. The mate goes right through it.',
    ),
    examples: [
      {
        fen: 'rnbqkbnr/pppp1ppp/8/4p3/6P1/5P2/PPPPP2P/RNBQKBNR b KQkq - 0 2',
        moves: moves`2... Qh4#
          {${english('The shortest game of all.')}}`,
      },
    ],
  },
  "Boden's Mate": {
    about: english('Two bishops on crossing diagonals mate a king who stands among his own pieces.'),
    examples: [
      {
        fen: '2kr1b1r/pp1npppp/2p1bn2/7q/5B2/2NB1Q1P/PPP1N1P1/2KR3R w - - 0 1',
        moves: moves`1. Qxc6+!
          {${english('The queen opens the diagonal to a6.')}}
          1... bxc6 2. Ba6#`,
      },
    ],
  },
  'Double Bishop Mate': {
    about: english('Two bishops side by side mate a king in the corner.'),
    examples: [{ fen: '7k/1p5p/p7/3B4/8/6B1/8/6K1 w - - 0 1', moves: moves`1. Be5#` }],
  },
  'Dovetail Mate': {
    about: english(
      "The queen mates diagonally next to the king. The two squares that she can't reach are taken by his own pieces.",
    ),
    examples: [{ fen: '8/6p1/4p3/3pk3/8/6P1/8/5QK1 w - - 0 1', moves: moves`1. Qf4#` }],
  },
  'Dovetail Mate - Bishop': {
    about: english('The same picture as in the dovetail mate, with a bishop that protects the queen.'),
    examples: [{ fen: '8/6p1/4p3/3pk3/8/8/3B4/5QK1 w - - 0 1', moves: moves`1. Qf4#` }],
  },
  'Seizing a Square Mate': {
    about: english('First you take the square that the king needs, then comes the mate.'),
    examples: [
      {
        fen: '4k3/3n2R1/1p2N3/2pPpp2/2P4r/1KP5/8/8 w - - 0 1',
        moves: moves`1. d6!
          {${english('The pawn guards e7, and nothing stops the rook.')}}
          1... e4 2. Re7#`,
      },
    ],
  },
  'Edge Mate': {
    about: english(
      'At the edge of the board the king has five squares to go to instead of eight. Most mates happen there.',
    ),
  },
  'Back Rank Mate': {
    about: english('A rook or queen mates on the back rank, where the king is shut in behind his own pawns.'),
    examples: [{ fen: '3r2k1/6p1/4p2r/p7/2R1R3/8/P5PP/7K b - - 0 1', moves: moves`1... Rd1+ 2. Re1 Rxe1#` }],
  },
  'Smothered Mate': {
    about: english('The king is shut in by his own pieces on all sides, and a knight gives mate.'),
    examples: [
      {
        fen: '3r3k/pp4pp/8/4N3/2Q5/8/PPP3PP/7K w - - 0 1',
        moves: moves`1. Nf7+ Kg8 2. Nh6+
          {${english('Double check: the king has to go back to the corner.')}}
          2... Kh8 3. Qg8+! Rxg8 4. Nf7#`,
      },
    ],
  },
  'Suffocation Mate': {
    about: english("A knight gives mate, and a bishop guards the squares that the king's own pieces leave free."),
    examples: [{ fen: '5rk1/5p1p/8/3N4/8/8/1B6/6K1 w - - 0 1', moves: moves`1. Ne7#` }],
  },
  'Queen Cutoff Mate': {
    about: english('The queen cuts the king off at the edge, and another piece gives mate.'),
    examples: [{ fen: '7k/1p6/p5Q1/4N3/8/8/PP6/6K1 w - - 0 1', moves: moves`1. Nf7#` }],
  },
  'Edge Pin Mate': {
    about: english('A piece could still take or block, but it is pinned to its king at the edge.'),
    examples: [
      {
        fen: '6rk/1p4p1/p7/8/8/8/1B5K/2Q5 w - - 0 1',
        moves: moves`1. Qh6#
          {${english("The pawn on g7 is pinned and can't take.")}}`,
      },
    ],
  },
  'Side File Mate': {
    about: english('The mate comes on the a- or h-file, at the side of the board.'),
    examples: [{ fen: '8/8/5K1k/8/8/8/1p6/R7 w - - 0 1', moves: moves`1. Rh1#` }],
  },
  'Walking the Plank Mate': {
    about: english('The king is driven out with check after check, far from his pieces, until no square is left.'),
    examples: [
      {
        fen: 'rn3rk1/pbppq1pp/1p2pb2/4N2Q/3PN3/3B4/PPP2PPP/R3K2R w KQ - 6 11',
        game: {
          Site: 'London',
          Date: '1912.??.??',
          White: 'Lasker, Edward',
          Black: 'Thomas, George Alan',
          Result: '1-0',
        },
        moves: moves`11. Qxh7+! Kxh7 12. Nxf6+
          {${english('Double check.')}}
          12... Kh6 13. Neg4+ Kg5 14. h4+ Kf4 15. g3+ Kf3 16. Be2+ Kg2 17. Rh2+ Kg1 18. Kd2#
          {${english('From g8 to g1 in seven moves.')}}`,
      },
    ],
  },
  'Queen and Knight Mate': {
    about: english('A knight protects the queen, who mates right next to the king.'),
    examples: [{ fen: '5rk1/5ppp/8/6N1/7Q/8/5PPP/6K1 w - - 0 1', moves: moves`1. Qxh7#` }],
  },
};
