import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, moves } from '../lesson.ts';

/** Kings, exchanges, plans and sacrifices for the long run. */
export const STRATEGY_LESSONS: Lessons = {
  'Avoid Trade': {
    about: english('You keep a piece because it is worth more to you than the one that you would get for it.'),
    examples: [
      {
        fen: 'r1bqkbnr/1ppp1ppp/p1n5/1B2p3/4P3/5N2/PPPP1PPP/RNBQK2R w KQkq - 0 4',
        moves: moves`4. Ba4
          {${english('White keeps the bishop. After the next pawn move it will look at f7 from b3.')}}
          4... b5 5. Bb3`,
      },
    ],
  },
  'Favourable Trade': {
    about: english('You exchange a bad piece for a good one, or you exchange because you are ahead.'),
    examples: [
      {
        fen: 'rn2kbnr/pp1b1ppp/1q2p3/2ppP3/3P4/2P2N2/PP2BPPP/RNBQK2R b KQkq - 4 6',
        moves: moves`6... Bb5
          {${english('Black exchanges his bad bishop.')}}`,
      },
    ],
  },
  'Centralised King': {
    about: english('In the endgame the king is a strong piece. In the middle of the board he reaches both sides.'),
    examples: [
      {
        fen: '8/pp3pk1/6p1/3K3p/7P/6P1/PP3P2/8 w - - 0 1',
        moves: moves`{[%csl Gd5] ${english("The pawns are equal, but White's king is there first.")}}`,
      },
    ],
  },
  'King March': {
    about: english('The king walks a long way, to take part in the attack or to get at weak pawns.'),
    examples: [
      {
        fen: '8/p5k1/1p4p1/1P3p1p/P4P1P/4K1P1/8/8 w - - 0 1',
        moves: moves`1. Kd4
          {[%cal Gd4d5,Gd5c6,Gc6b7,Gb7a7] ${english("White's king is on his way to a7.")}}
          1... Kf7 2. Kd5 Ke7 3. Kc6`,
      },
    ],
  },
  'King Safety': {
    about: english('A king behind unmoved pawns is safe. Castle early, and think twice before you move those pawns.'),
    examples: [
      {
        fen: 'r1bqk1nr/pppp1ppp/2n5/2b1p3/2B1P3/5N2/PPPP1PPP/RNBQK2R w KQkq - 4 4',
        moves: moves`4. O-O
          {${english('The king leaves the centre before it opens.')}}`,
      },
    ],
  },
  Luft: {
    about: english('You give the king a square to flee to, so that a check on the back rank is no longer mate.'),
    examples: [
      {
        fen: '3r2k1/5ppp/8/8/8/8/1R3PPP/6K1 w - - 0 1',
        moves: moves`1. h3
          {[%csl Gh2] ${english('Now the rook is free to leave the back rank alone.')}}`,
      },
    ],
  },
  'Opposite Side Castling': {
    about: english('The kings have castled on different sides. Both players attack with pawns, and every move counts.'),
    examples: [
      {
        fen: 'r1bq1rk1/pp2ppbp/2np1np1/8/3NP3/2N1BP2/PPPQ2PP/R3KB1R w KQ - 3 9',
        moves: moves`9. O-O-O
          {[%cal Rh2h4,Rg2g4,Ba7a5,Bb7b5] ${english('White attacks on the kingside, Black on the queenside.')}}`,
      },
    ],
  },
  Defence: {
    about: english(
      'A move that protects something or stops a plan of the opponent. The best ones also improve the position.',
    ),
    examples: [
      {
        fen: 'rnbqkbnr/pppp1ppp/8/4p3/4P3/5N2/PPPP1PPP/RNBQKB1R b KQkq - 1 2',
        moves: moves`2... Nc6
          {${english('Black protects the pawn and develops a piece.')}}`,
      },
    ],
  },
  Development: {
    about: english('You bring a piece from its first square into the game.'),
  },
  Overprotection: {
    about: english(
      'You protect an important point more often than necessary. Then every one of the protectors is free to go.',
    ),
    examples: [
      {
        fen: 'r1bqkb1r/pp1nnppp/4p3/3pP3/3P1B2/3B1N2/PP3PPP/RN1QR1K1 w kq - 0 1',
        moves: moves`{[%cal Gd4e5,Gf3e5,Gf4e5,Ge1e5] ${english("Four times protected: the pawn on e5 holds White's position together.")}}`,
      },
    ],
  },
  Prophylaxis: {
    about: english('You ask what the opponent would like to do, and prevent it before it is a threat.'),
    examples: [
      {
        fen: 'r1bq1rk1/2p1bppp/p1np1n2/1p2p3/4P3/1BP2N2/PP1P1PPP/RNBQR1K1 w - - 1 9',
        moves: moves`9. h3
          {[%cal Rc8g4] ${english('Before White advances in the centre he prevents the pin on his knight.')}}`,
      },
    ],
  },
  Initiative: {
    about: english('You make the threats, and the opponent can only answer.'),
    examples: [
      {
        fen: 'rn1qkb1r/ppp2ppp/5n2/4p3/2B1P3/5Q2/PPP2PPP/RNB1K2R w KQkq - 2 7',
        moves: moves`7. Qb3
          {[%cal Gb3b7,Gc4f7] ${english("Two threats at once. Black won't get a quiet move any more.")}}
          7... Qe7 8. Nc3`,
      },
    ],
  },
  'Positional Sacrifice - Pawn': {
    about: english('You give a pawn for open lines, time or good squares, without winning it back soon.'),
    examples: [
      {
        fen: 'rnbqkb1r/pp1ppppp/5n2/2pP4/2P5/8/PP2PPPP/RNBQKBNR b KQkq - 0 3',
        moves: moves`3... b5
          {${english('Black wants the files on the queenside for his rooks.')}}
          4. cxb5 a6`,
      },
    ],
  },
  'Positional Sacrifice - Exchange': {
    about: english("You give a rook for a bishop or a knight to break the opponent's pawns or to rule a colour."),
    examples: [
      {
        fen: '2rq1rk1/pp1bpp1p/3p1npQ/4n3/3NP3/1BN2P2/PPP3PP/2KR3R b - - 0 13',
        moves: moves`13... Rxc3!
          {${english("White's king never finds peace behind these pawns.")}}
          14. bxc3`,
      },
    ],
  },
  'Positional Sacrifice - Piece': {
    about: english('You give a bishop or a knight for pawns and a lasting attack.'),
    examples: [
      {
        fen: 'rnbqkb1r/ppp2ppp/3p1n2/4N3/4P3/8/PPPP1PPP/RNBQKB1R w KQkq - 0 4',
        moves: moves`4. Nxf7
          {${english('White gets two pawns and a king in the open.')}}
          4... Kxf7 5. d4`,
      },
    ],
  },
  'Positional Sacrifice - Rook': {
    about: english('You give a whole rook because your other pieces become too strong.'),
    examples: [
      {
        fen: 'rnb1k1nr/p2p1ppp/3B4/1p1N1N1P/4P1P1/3P1Q2/PqP5/R4Kb1 w kq - 0 19',
        moves: moves`19. e5
          {${english('White lets his rooks be taken. The black queen is cut off from her king.')}}
          19... Qxa1+ 20. Ke2 Na6 21. Nxg7+ Kd8 22. Qf6+ Nxf6 23. Be7#`,
      },
    ],
  },
  'Positional Sacrifice - Queen': {
    about: english('You give the queen for several pieces that work well together.'),
    examples: [
      {
        fen: 'r1bqk2r/ppp2pbp/n2p2p1/3Pp2n/2P1P3/2N1BP2/PP1Q2PP/R3KBNR b KQkq - 4 8',
        moves: moves`8... Qh4+ 9. g3 Nxg3 10. Qf2 Nxf1 11. Qxh4 Nxe3
          {${english('Two bishops and a pawn for the queen, and more pawns will follow.')}}`,
      },
    ],
  },
};
