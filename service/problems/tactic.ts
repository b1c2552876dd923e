import type { Verdict } from '../../src/chess/quality/compare.ts';

/** The game in which a problem was found. Engines played it, and broke it off without a result. */
export interface SourceGame {
  game: number;
  white: string;
  black: string;
  /** With a colon between its parts. */
  opening: string;
  eco: string;
}

/** A problem as the data file has it. `prevmove` is the opponent's, `moves` begin with the solver's. */
export interface Tactic {
  /** The position before the opponent's move. */
  position: string;
  prevmove: string;
  moves: string;
  /** Its rating before anybody has tried it. */
  rating?: number;
  /** The motifs that the solution's moves prove. */
  motifs?: string[];
  /** The solution, with the solver's other moves and the engine's verdicts on them. */
  pgn?: string;
  source?: SourceGame;
  /** Set if the problem comes from a user's game. It is for this user alone. */
  own?: OwnMoment;
  /** Set if the problem stands in a book. Then `prevmove` may be empty, and the solver moves at once. */
  book?: BookMoment;
}

/** A problem's place in a book, and its solution with the author's comments. */
interface BookMoment {
  /** Different for each problem that was ever made from a book. */
  key: string;
  bookId: number;
  pgn: string;
  /** The id of the problem within the book, for the way back to it. */
  uuid?: string;
  title?: string;
  /** The number of the move in `pgn` after which its author has cut the solution. */
  truncate_ply?: number;
}

/** A line as an engine has judged it, from the view of the side that begins it: "e2e4 e7e5 g1f3". */
export interface JudgedLine extends Verdict {
  line: string;
}

/** A moment of a game in which its player missed something. */
export interface MissedMove {
  /** How many moves of both sides had been played. */
  ply: number;
  /** The problem's rating before anybody has tried it. */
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
  /** Only set for an online game, which the explorer already has. */
  event?: string;
  /** Who won: "w", "b" or "d". */
  result: string;
  /** With a colon between its parts. */
  opening: string;
  eco: string;
  /** All moves from the initial position, in long algebraic form. */
  moves: string;
  missed: MissedMove[];
}

/** The origin of a problem that only one user gets. */
export interface OwnMoment extends MissedMove {
  /** Counts from 1. */
  gameId: number;
  game: OwnGame;
}
