import type { ChessBoard } from '../../../board/view/chess-board.ts';
import type { Move } from '../../../chess/move.ts';
import { isInTree, movesOf } from '../../../chess/move-list-search.ts';
import { lineKey, type ShownLine } from './line-renderer.ts';

interface Insertion {
  /** The move in whose place the line shall stand; nothing for wherever its position does. */
  at?: Move | undefined;
  /** The most moves to insert; all by default. */
  count?: number | undefined;
  /** Said before the first of them. */
  comment?: string | undefined;
}

/**
 * Inserts an engine's line into the game on a board. By now that may be another game, or the place another position:
 * then the line goes where its position stands. It begins with the first move that the game doesn't go on with. False
 * if there is no such place, or if the line is there already.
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
  first.preCommentArray = comments; // the line itself is kept, and drawn again
  // At the end of the game the cursor now stands behind the new moves.
  if (list.getCurrentMove().toFen() !== board.toFen()) board.setToCurrentMove();
  return true;
}

function hasVariation(place: Move, first: Move, count: number): boolean {
  const moves = lineKey(first, count);
  return Boolean(place.variations?.some((head) => lineKey(head, count) === moves));
}
