import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { type Colour, opponentOf } from '../../chess/piece.ts';
import type { SolutionFields } from '../records.ts';

/** What a screen needs to set up a problem. */
export interface ProblemStart {
  /** The position before the opening move. Its move numbers count from the start of the problem. */
  startFen: string;
  solver: Colour;
  /** The opponent's opening move, to be played on the board. */
  openingMove: Move | undefined;
  /** The game as its author wrote it. */
  game: PgnGame;
  /** Half moves of the source game before the board's first one. */
  moveNumOffset: number;
}

/** Reads a problem that consists of a position and moves. Returns an error text if that fails. */
export function readMoves({ position = '', prevmove, moves = '', noPreMove }: SolutionFields): ProblemStart | string {
  const { state, error } = BoardState.parseFen(withStartNumber(position, false));
  if (!state) return error;
  const startFen = state.toFen();
  const opening = prevmove && !noPreMove ? String(prevmove) : '';
  const solver = opening ? opponentOf(state.toMove) : state.toMove;
  const game = new PgnGame();
  game.moveList = new MoveList(startFen);
  for (const text of [opening, ...moves.split(' ')].filter(Boolean)) {
    const move = Move.createFromLalg(text);
    if (!state.canMove(move)) return `${text}: ${state.toFen()}`;
    state.playMove(move);
    game.moveList.insertNewMove(move);
  }
  const openingMove = opening ? Move.createFromLalg(opening) : undefined;
  return { startFen, solver, openingMove, game, moveNumOffset: 0 };
}

/**
 * Sets the move number of a start position to 1, or to 0 if Black is to move. So the solver's first move is number 1
 * after an opening move of Black, too. In a book, the number is always 1.
 */
export function withStartNumber(fen: string, isBook: boolean): string {
  const [squares, toMove, ...rights] = fen.split(' ', 4);
  return [squares, toMove, ...rights, 0, toMove === 'b' && !isBook ? 0 : 1].join(' ');
}
