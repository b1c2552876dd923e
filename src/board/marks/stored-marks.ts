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
  // A list's start keeps what was drawn before there was a move.
  const before = pre || move.atStart ? move[`pre${kind}`] : undefined;
  const beforeNext = pre ? undefined : move.next?.[`pre${kind}`];
  return [...(before ?? []), ...(move[`post${kind}`] ?? []), ...(beforeNext ?? [])] as MarkKinds[Kind][];
}

/**
 * Replaces a move's marks of a kind for the position after it, or with `post` false before it. Each is kept with its
 * item of a comment command, and only once: the player's own may still be on the board as the stored one is drawn.
 */
export function storeMarks<Kind extends keyof MarkKinds>(
  move: Move,
  post: boolean,
  kind: Kind,
  marks: MarkKinds[Kind][],
): void {
  const byCode = new Map(marks.map((mark) => [WRITERS[kind](mark), mark]));
  Object.assign(move, { [(post ? 'post' : 'pre') + kind]: [...byCode].map(([code, mark]) => ({ ...mark, code })) });
  if (!post && move.prev?.atStart) move.prev[`pre${kind}`] = []; // the first move has taken them over
}

/** The move that keeps the marks of the position at a list's cursor: the one played last, or else the first. */
export function markKeeper(list: MoveList): { move: Move; post: boolean } | undefined {
  if (list.isEmpty()) return { move: list.getListStart(), post: false };
  const next = list.getCurrentMove();
  const last = next.prev;
  if (!last || last.atEnd) return undefined;
  return last.atStart ? { move: next, post: false } : { move: last, post: true };
}
