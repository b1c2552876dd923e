import type { SourceGameRecord } from '../../problems/problem-messages.ts';

/** An engine's verdict on a move, from its mover's side. */
export interface SolutionEval {
  isMate: boolean;
  /** Centipawns, or moves to mate: negative for a side that is mated. */
  score: number;
  depth: number;
  /** The move is as good an answer as the best one. */
  markedAsAlt: boolean;
}

/** A game of the list from which the player chooses. */
export interface GtmGameListEntry {
  playgm_id: number;
  /** An ISO time; empty while the user has not played the game. */
  last_played: string;
  /** From 0 to above 1. */
  av_score: number | string;
  white_name: string;
  black_name: string;
  /** The side whose moves are guessed: "w" or "b". */
  play_as_colour: string;
  /** As in a PGN. */
  game_date: string;
  event?: string;
  site?: string;
  title?: string;
  /** The book that the game comes from, and its place there. */
  content_title?: string;
  content_id?: number;
  content_num?: number;
  result: string;
  /** Its parts have a colon between them. */
  opening_name: string;
  av_move_rating: number;
  num_moves: number;
  /** The user's attempts that are not finished, and those that are. */
  pending_count: number;
  completed_count: number;
  created: number | string;
}

/** The data of "get-gtm-gameslist-result". */
export interface GtmGameList {
  games: GtmGameListEntry[];
}

/** A game as the service hands it over for guessing. */
export interface GtmGameToPlay {
  playgm_id: number;
  /** The master's game itself, which others may be taken from, too. */
  game_id: number;
  /** The user has finished the game before. */
  game_ended: boolean;
  is_rated: boolean;
  /** The moves in long algebraic form, with the engine's verdicts (solution.ts). */
  pgn: string;
  play_as_colour: string;
  playgm_attempt_id: number;
  /** How many moves of both sides were passed over as opening. */
  skippedOpening: number;
  historyMoves: GtmHistoryMove[];
  /** The guesses of the user's last way through the whole game, while he is on another. */
  finishedMoves?: GtmHistoryMove[];
  /** A book's annotated copy of the game. */
  content_pgn?: string;
  white_name: string;
  black_name: string;
}

/** The data of "skip-gtm-opening-result": how many moves of both sides are opening. */
export interface GtmOpeningLength {
  plySkipped: number;
}

/** One guess for the service to score. */
export interface GtmScoreMoveRequest {
  playgm_id: number;
  /** Whole seconds. */
  s: number;
  /** The position in which the guess was made. */
  f: string;
  mn: number;
  // The master's, the user's and the engine's best move, each in long algebraic form and in SAN.
  gml: string;
  gmp: string;
  uml: string;
  ump: string;
  enc: true;
  bml: string;
  bmp: string;
  // The verdicts on the user's, the master's and the best move.
  pe: SolutionEval;
  ge: SolutionEval;
  be: SolutionEval;
  /** How often the window has lost the focus since the last guess. */
  lf: number;
  /** The game holds no further move to guess. */
  lm: boolean;
  mc: string;
  aid: number;
  so: number;
}

/** What the result panel shows of a scored guess, just now or out of the history. */
export interface ScoredGuess {
  /** From 0 to above 1, which is a bonus. */
  score: number;
  unrated: boolean;
  new_user_rating: number;
  rating_change: number;
  /** What a rated guess would have brought. */
  theoretical_rating_change: number;
  new_game_move_rating: number;
  game_move_rating_change: number;
  usedOpening: boolean;
  best_eval: SolutionEval;
  gm_eval: SolutionEval;
  played_eval: SolutionEval;
  /** The user's and the master's move in SAN with their number: "1.e4", "1...e5". */
  move_pgn: string;
  gm_move_pgn: string;
}

/** The service's answer to a guess; the verdicts and move texts are the app's own. */
export interface GtmScoreResult
  extends Omit<ScoredGuess, 'best_eval' | 'gm_eval' | 'played_eval' | 'move_pgn' | 'gm_move_pgn'> {
  playgm_attempt_id: number;
  /** Comes with the game's last guess. */
  historyMoves?: GtmHistoryMove[];
}

/** An earlier guess as the service has stored it. */
export interface GtmHistoryMove extends ScoredGuess {
  move_lalg: string;
  gm_move_lalg: string;
  seconds: number;
}

/** Where the master's game was played. Without a `game_id` the service knows nothing about it. */
export type GtmGameDetails = Partial<SourceGameRecord>;
