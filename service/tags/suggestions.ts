import { BoardState } from '../../src/chess/board-state.ts';
import { parseMove } from '../../src/chess/pgn/parse-move.ts';
import { BLACK, WHITE } from '../../src/chess/piece.ts';
import { play } from '../input/positions.ts';

/** The moves that lead from a position to the end of a solution, or to a place in a game. */
export interface Line {
  start: string;
  /** In long algebraic form, with blanks between. */
  moves: string;
}

/** "3.Nf7", or "3...Bxf3" for Black. */
const SUGGESTION = /^\d{1,3}\.(\.\.)? ?([KQRBN]?[a-h]?[1-8]?x?[a-h][1-8](?:=[QRBN])?|O-O(?:-O)?)[+#]?$/;

/**
 * Whether a suggestion is a move that can be played: somewhere in a line, right after it, or after a reply to it. No
 * other text is allowed, because everybody who opens the problem reads it.
 */
export function canBePlayed(suggestion: string, { start, moves }: Line): boolean {
  const [, dots, text] = SUGGESTION.exec(suggestion) ?? [];
  if (!text) return false;
  const colour = dots ? BLACK : WHITE;
  const isLegal = (state: BoardState) => state.toMove === colour && Boolean(parseMove(text, state).move);
  const state = new BoardState(start);
  for (const move of moves.split(' ').filter(Boolean)) {
    if (isLegal(state)) return true;
    play(state, move);
  }
  return isLegal(state) || state.getCandidateMoves().some((reply) => isLegal(state.clone().playMove(reply)));
}
