import { readFileSync } from 'node:fs';
import { BoardState } from '../../src/chess/board-state.ts';
import type { UserGameOrigin } from '../../src/problems/records.ts';
import { play } from '../input/positions.ts';
import type { OwnGame, OwnMoment, Tactic } from './tactic.ts';

/** Makes problems of everything that users have missed in the games of the data file. */
export function readOwnProblems(): Tactic[] {
  const file = new URL('../data/own-games.json', import.meta.url);
  const games = JSON.parse(readFileSync(file, 'utf8')) as OwnGame[];
  return games.flatMap((game, i) => game.missed.map((missed) => toProblem({ ...missed, game, gameId: i + 1 })));
}

/** Makes the problem of a moment in a game. */
export function toProblem(own: OwnMoment): Tactic {
  const moves = own.game.moves.split(' ').slice(0, own.ply);
  const prevmove = moves.pop() ?? '';
  const state = new BoardState(BoardState.INITIAL_FEN);
  for (const move of moves) play(state, move);
  return { position: state.toFen(), prevmove, moves: own.best.line, rating: own.rating, own };
}

/** What the app needs to have an engine judge a problem, and to show what was played in the game. */
export function describeOrigin({ gameId, best, played }: OwnMoment, userId: number): UserGameOrigin {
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
