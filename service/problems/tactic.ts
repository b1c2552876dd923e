import type { Verdict } from '../../src/chess/quality/compare.ts';

/** The game in which a problem was found. Engines played it, and broke it off without a result. */
export interface SourceGame {
  game: number;
  white: string;
  black: string;
  /** Its parts have a colon between them. */
  opening: string;
  eco: string;
}

/** A problem as the data file has it. The first move is the opponent's, the others begin with the solver's. */
export interface Tactic {
  /** The position before the opponent's move. */
  position: string;
  prevmove: string;
  moves: string;
  /** What a newcomer among the problems is worth. */
  rating?: number;
  /** What the solution's moves prove. */
  motifs?: string[];
  /** The solution with the solver's alternatives and what the engine says of them. */
  pgn?: string;
  source?: SourceGame;
  /** It is cut out of a game of this one user, and for nobody else. */
  own?: OwnMoment;
  /** It stands in a book. Then `prevmove` may be empty: the solver moves at once. */
  book?: BookMoment;
}

/** A problem's place in a book, and its solution with all that its author says. */
interface BookMoment {
  /** Different for each problem that was ever made from a book. */
  key: string;
  bookId: number;
  pgn: string;
  /** Names the problem within the book, so that the way back leads to it. */
  uuid?: string;
  title?: string;
}

/** A line as an engine has judged it, seen from the side that begins it: "e2e4 e7e5 g1f3". */
export interface JudgedLine extends Verdict {
  line: string;
}

/** A moment of a game in which its player missed something. */
export interface MissedMove {
  /** How many moves of both sides had been played. */
  ply: number;
  /** What the problem is worth before anybody has tried it. */
  rating: number;
  best: JudgedLine;
  played: JudgedLine;
}

/** A finished game of a user. */
export interface OwnGame {
  /** The name of the user's account. */
  player: string;
  white: string;
  black: string;
  /** As in a PGN: "2026.12.26". */
  date: string;
  /** Set when it was played online, where the explorer has it already. */
  event?: string;
  /** Who won: "w", "b" or "d". */
  result: string;
  /** Its parts have a colon between them. */
  opening: string;
  eco: string;
  /** All moves from the initial position, in long algebraic form. */
  moves: string;
  missed: MissedMove[];
}

/** Where a problem comes from that only one user is given. */
export interface OwnMoment extends MissedMove {
  /** Counts from 1. */
  gameId: number;
  game: OwnGame;
}
