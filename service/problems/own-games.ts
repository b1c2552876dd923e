import { readFileSync } from 'node:fs';
import type { Verdict } from '../../src/analysis/quality/compare.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import type { Data } from '../messages.ts';
import { play } from '../positions.ts';
import type { Tactic } from './tactics.ts';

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

/** Whether a problem comes from a game of another user, and is for him alone. */
export function isOfAnother({ own }: Tactic, user: { username: string } | undefined): boolean {
  return own !== undefined && own.game.player !== user?.username;
}

/** Makes a problem of everything that users have missed in the games of the data file. */
export function readOwnProblems(): Tactic[] {
  const file = new URL('../data/own-games.json', import.meta.url);
  const games = JSON.parse(readFileSync(file, 'utf8')) as OwnGame[];
  return games.flatMap((game, i) => game.missed.map((missed) => toProblem({ ...missed, game, gameId: i + 1 })));
}

function toProblem(own: OwnMoment): Tactic {
  const moves = own.game.moves.split(' ').slice(0, own.ply);
  const prevmove = moves.pop() ?? '';
  const state = new BoardState(BoardState.INITIAL_FEN);
  for (const move of moves) play(state, move);
  return { position: state.toFen(), prevmove, moves: own.best.line, rating: own.rating, own };
}

/** What the app needs to have a problem judged by an engine, and to show what was played in the game. */
export function describeOrigin({ gameId, best, played }: OwnMoment, userId: number): Data {
  return {
    from_user_game_user_id: userId,
    from_user_game_game_id: gameId,
    from_user_game_best_mate: best.isMate,
    from_user_game_best_score: best.score,
    from_user_game_played_move: played.line.split(' ')[0],
    from_user_game_played_line: played.line,
    from_user_game_played_mate: played.isMate,
    from_user_game_played_score: played.score,
  };
}
