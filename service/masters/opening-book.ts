import { readFileSync } from 'node:fs';
import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { Move } from '../../src/chess/move.ts';
import { play } from '../positions.ts';

/** The next moves, and beside them what is known of the opening. */
type Node = Record<string, unknown>;

let positions: Set<string> | undefined;

/** How many moves of a game lead to the last position that is still an opening's, by whatever order of moves. */
export function countOpeningMoves(moves: readonly string[]): number {
  positions ??= readPositions();
  const state = new BoardState(INITIAL_FEN);
  const isKnown = moves.map((move) => {
    play(state, move);
    return positions?.has(keyOf(state));
  });
  return isKnown.lastIndexOf(true) + 1;
}

function readPositions(): Set<string> {
  const keys = new Set<string>();
  const visit = (node: Node, state: BoardState) => {
    for (const [move, next] of Object.entries(node)) {
      if (!/^[a-h][1-8][a-h][1-8]/.test(move)) continue;
      const after = state.getStateAfterMove(Move.createFromLalg(move));
      keys.add(keyOf(after));
      visit(next as Node, after);
    }
  };
  const file = readFileSync(new URL('../data/openings.json', import.meta.url), 'utf8');
  visit(JSON.parse(file).response, new BoardState(INITIAL_FEN));
  return keys;
}

/** The men, the side to move and the castling rights. */
const keyOf = (state: BoardState) => state.toFen().split(' ', 3).join(' ');
