import { BLACK } from '../../chess/piece.ts';
import type { MoveListView } from './move-list-view.ts';

/** Moves in the form in which a comment can quote them. All fields are missing if there is nothing to copy. */
export interface CopiedMoves {
  moveListPGN?: string;
  /** The position before the first move. */
  fen?: string;
  /** Whether the side that makes the first move is at the top of the board. */
  flip?: 'true' | 'false';
}

/**
 * Copies the moves with the given ids, beginning with the first. Each line ends before the first move that isn't among
 * them.
 */
export function copyMoves({ moveList, board }: MoveListView, ids: readonly number[]): CopiedMoves {
  const startMv = moveList.getMoveFromId(ids[0] ?? 0);
  if (!startMv) return {};
  return {
    moveListPGN: moveList.toPGN({ startMv, matchIndexes: new Set(ids), outputBoardAnnotations: true }),
    fen: startMv.toFen(),
    flip: Boolean(board?.isFlipped()) === (startMv.toMove() === BLACK) ? 'false' : 'true',
  };
}

/** The ids of the moves in a piece of notation, in their order. */
export function moveIdsIn(markup: string): number[] {
  return Array.from(markup.matchAll(/data-move-id=["']?(\d+)/g), ([, id]) => Number(id));
}
