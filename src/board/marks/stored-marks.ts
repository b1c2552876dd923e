import {
  type ArrowAnnotation,
  outputArrowComment,
  outputSquareComment,
  type SquareAnnotation,
} from '../../chess/marks.ts';
import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';

interface MarkKinds {
  Arrows: ArrowAnnotation;
  Squares: SquareAnnotation;
}

const WRITERS: { [Kind in keyof MarkKinds]: (mark: MarkKinds[Kind]) => string } = {
  Arrows: outputArrowComment,
  Squares: outputSquareComment,
};

/** The stored marks of a kind that belong to the position after a move, or with `pre` to the one before it. */
export function shownMarks<Kind extends keyof MarkKinds>(move: Move, pre: boolean, kind: Kind): MarkKinds[Kind][] {
  // The start of a game keeps the marks that were drawn before it had a move.
  const before = pre || move.atStart ? move[`pre${kind}`] : undefined;
  const beforeNext = pre ? undefined : move.next?.[`pre${kind}`];
  return [...(before ?? []), ...(move[`post${kind}`] ?? []), ...(beforeNext ?? [])] as MarkKinds[Kind][];
}

/**
 * Replaces a move's marks of a kind, for the position after it or, if `post` is false, for the one before it. Each mark
 * is stored with its text in a comment command. Equal marks are stored only once: the player's own may still be on the
 * board when the stored one is drawn.
 */
export function storeMarks<Kind extends keyof MarkKinds>(
  move: Move,
  post: boolean,
  kind: Kind,
  marks: MarkKinds[Kind][],
): void {
  const byCode = new Map(marks.map((mark) => [WRITERS[kind](mark), mark]));
  Object.assign(move, { [(post ? 'post' : 'pre') + kind]: [...byCode].map(([code, mark]) => ({ ...mark, code })) });
  if (!post && move.prev?.atStart) move.prev[`pre${kind}`] = []; // the first move has them now
}

/** The move that stores the marks of the current position: the one played last, or else the first. */
export function markKeeper(list: MoveList): { move: Move; post: boolean } | undefined {
  if (list.isEmpty()) return { move: list.getListStart(), post: false };
  const next = list.getCurrentMove();
  const last = next.prev;
  if (!last || last.atEnd) return undefined;
  return last.atStart ? { move: next, post: false } : { move: last, post: true };
}
