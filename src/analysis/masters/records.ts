import type { SourceGameRecord } from '../../problems/problem-messages.ts';

/** An engine's evaluation of a move, from the mover's point of view. */
export interface SolutionEval {
  isMate: boolean;
  /** Centipawns, or moves to mate: negative for a side that is mated. */
  score: number;
  depth: number;
  /** Whether the move counts as good as the best one. */
  markedAsAlt: boolean;
}

/** A game in the list from which the user chooses. */
export interface GtmGameListEntry {
  playgm_id: number;
  /** An ISO time; empty if the user has never played the game. */
  last_played: string;
  /** From 0 to 1, or higher with bonuses. */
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
  /** Its parts are separated by colons. */
  opening_name: string;
  av_move_rating: number;
  num_moves: number;
  /** The number of the user's unfinished attempts. The next field is that of the finished ones. */
  pending_count: number;
  completed_count: number;
  created: number | string;
}

/** The data of "get-gtm-gameslist-result". */
export interface GtmGameList {
  games: GtmGameListEntry[];
}

/** A game for guessing, as the service sends it. */
export interface GtmGameToPlay {
  playgm_id: number;
  /** The master game itself. Several games for guessing may be taken from it. */
  game_id: number;
  /** Whether the user has finished the game before. */
  game_ended: boolean;
  is_rated: boolean;
  /** The moves in long algebraic form, with the engine's evaluations. `Solution` reads them. */
  pgn: string;
  play_as_colour: string;
  playgm_attempt_id: number;
  /** The number of half-moves that were skipped as the opening. */
  skippedOpening: number;
  historyMoves: GtmHistoryMove[];
  /** The guesses of the user's last finished attempt, while another attempt is open. */
  finishedMoves?: GtmHistoryMove[];
  /** A book's annotated copy of the game. */
  content_pgn?: string;
  white_name: string;
  black_name: string;
}

/** The data of "skip-gtm-opening-result": the number of half-moves in the opening. */
export interface GtmOpeningLength {
  plySkipped: number;
}

/** A guess that the service should score. */
export interface GtmScoreMoveRequest {
  playgm_id: number;
  /** Whole seconds that the user needed. */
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
  // The evaluations of the user's, the master's and the best move.
  pe: SolutionEval;
  ge: SolutionEval;
  be: SolutionEval;
  /** How often the window has lost the focus since the last guess. */
  lf: number;
  /** Whether there is no further move to guess. */
  lm: boolean;
  mc: string;
  aid: number;
  so: number;
}

/** What the result panel shows of a scored guess, which may be new or from the history. */
export interface ScoredGuess {
  /** From 0 to 1, or higher with a bonus. */
  score: number;
  unrated: boolean;
  new_user_rating: number;
  rating_change: number;
  /** The change that a rated guess would have brought. */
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

/** The service's reply to a guess. The app adds the evaluations and the texts of the moves. */
export interface GtmScoreResult
  extends Omit<ScoredGuess, 'best_eval' | 'gm_eval' | 'played_eval' | 'move_pgn' | 'gm_move_pgn'> {
  playgm_attempt_id: number;
  /** Only in the reply to the game's last guess. */
  historyMoves?: GtmHistoryMove[];
}

/** An earlier guess as the service has stored it. */
export interface GtmHistoryMove extends ScoredGuess {
  move_lalg: string;
  gm_move_lalg: string;
  seconds: number;
}

/** Where the master game was played. Without a `game_id`, the service doesn't know. */
export type GtmGameDetails = Partial<SourceGameRecord>;
