import type { ArrowAnnotation, SquareAnnotation } from '../../chess/marks.ts';
import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';

interface MarkKinds {
  Arrows: ArrowAnnotation;
  Squares: SquareAnnotation;
}

/** The stored marks of a kind that belong to the position after a move, or with `pre` to the one before it. */
export function shownMarks<Kind extends keyof MarkKinds>(move: Move, pre: boolean, kind: Kind): MarkKinds[Kind][] {
  const before = move[`pre${kind}`] ?? [];
  const after = move[`post${kind}`] ?? [];
  const beforeNext = move.next?.[`pre${kind}`] ?? [];
  return (pre ? [...before, ...after] : [...after, ...beforeNext]) as MarkKinds[Kind][];
}

/**
 * Marks as a move keeps them: each with its item of a comment command, and only once. The board shows a mark twice
 * when the player's own is still there as the stored one is drawn.
 */
export function storable<Mark>(marks: Mark[], toCode: (mark: Mark) => string): (Mark & { code: string })[] {
  const byCode = new Map(marks.map((mark) => [toCode(mark), mark]));
  return [...byCode].map(([code, mark]) => ({ ...mark, code }));
}

/** The move that keeps the marks of the position at a list's cursor: the one played last, or else the first. */
export function markKeeper(list: MoveList): { move: Move; post: boolean } | undefined {
  if (list.isEmpty()) return { move: list.getListStart(), post: false };
  const next = list.getCurrentMove();
  const last = next.prev;
  if (!last || last.atEnd) return undefined;
  return last.atStart ? { move: next, post: false } : { move: last, post: true };
}
