import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { Move } from '../../../chess/move.ts';
import { isInTree, movesOf } from '../../../chess/move-list-search.ts';
import { lineKey, type ShownLine } from './line-renderer.ts';

interface Insertion {
  /** The move beside which to insert the line. If undefined, the line goes where its position is in the game. */
  at?: Move | undefined;
  /** The maximum number of moves to insert. By default, all moves are inserted. */
  count?: number | undefined;
  /** The comment before the first move. */
  comment?: string | undefined;
}

/**
 * Inserts an engine's line into the game on a board. If `at` isn't in this game any more, or belongs to another
 * position, the line goes where its position is in the game. Moves with which the game continues anyway are left out.
 * Returns false if there is no place for the line, or if the game already contains it.
 */
export function insertEngineLine(board: ChessBoard, line: ShownLine, { at, count, comment }: Insertion): boolean {
  const display = board.getMoveListDisplay();
  const start = line.moveList?.getFirstMove();
  if (!display || !start) return false;
  const list = display.moveList;
  const fits = (node: Move | undefined) => node?.toPositionKey() === start.toPositionKey();
  const known = at && isInTree(at, list.getListStart()) && fits(at) ? at : list.findFen({ fen: line.fen })?.next;
  if (!known || !fits(known)) return false;
  const moves = movesOf(start).slice(0, count);
  let place = known;
  while (moves[0]?.equals(place)) {
    moves.shift();
    place = place.next as Move;
  }
  const [first] = moves;
  if (!first || hasVariation(place, first, moves.length)) return false;
  const comments = first.preCommentArray;
  if (comment !== undefined) first.setPreCommentArray([comment]);
  display.insertMoveSequenceAtMove(first, place, moves.length);
  first.preCommentArray = comments; // restored, because the panel draws the line again
  // At the end of the game, the cursor is now after the new moves.
  if (list.getCurrentMove().toFen() !== board.toFen()) board.setToCurrentMove();
  return true;
}

function hasVariation(place: Move, first: Move, count: number): boolean {
  const moves = lineKey(first, count);
  return Boolean(place.variations?.some((head) => lineKey(head, count) === moves));
}
