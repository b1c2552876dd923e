import { readFileSync } from 'node:fs';
import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { play } from '../positions.ts';

/** A named line, as long algebraic moves from the start position. */
export interface Opening {
  name: string;
  eco: string;
  moves: string[];
}

let positions: Set<string> | undefined;

/** How many moves of a game lead to the last position that is still an opening's, by whatever order of moves. */
export function countOpeningMoves(moves: readonly string[]): number {
  positions ??= new Set(readOpenings().flatMap((opening) => positionsOf(opening.moves)));
  return positionsOf(moves).findLastIndex((position) => positions?.has(position)) + 1;
}

/** All openings that the service knows. */
export function readOpenings(): Opening[] {
  const openings: Opening[] = [];
  const visit = (node: Record<string, unknown>, moves: string[]) => {
    if ('opening' in node) openings.push({ ...(node.opening as Opening), moves });
    for (const [move, next] of Object.entries(node)) {
      if (/^[a-h][1-8][a-h][1-8]/.test(move)) visit(next as Record<string, unknown>, [...moves, move]);
    }
  };
  const file = readFileSync(new URL('../data/openings.json', import.meta.url), 'utf8');
  visit(JSON.parse(file).response, []);
  return openings;
}

/** The position after each move: the men, the side to move and the castling rights. */
function positionsOf(moves: readonly string[]): string[] {
  const state = new BoardState(INITIAL_FEN);
  return moves.map((move) => {
    play(state, move);
    return state.toFen().split(' ', 3).join(' ');
  });
}
