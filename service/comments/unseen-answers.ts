import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';
import type { Comment } from './comment-records.ts';

/** How many answers are kept for a user. Beyond that, the oldest are forgotten. */
const MAX_ANSWERS = 100;

/** Comments that answer a user's own, or are about problems that the user has written, until the user has seen them. */
export class UnseenAnswers {
  /** The ids of the comments, by the id of the user whom they are for. */
  private readonly _all: Record<string, number[]>;
  private readonly _changed: (userId: number) => void;

  /** `changed` is called with each user who has got an answer, or seen one. */
  constructor(store: Store, changed: (userId: number) => void) {
    this._all = store.records('unseen-answers');
    this._changed = changed;
  }

  of(userId: number): readonly number[] {
    return this._all[userId] ?? [];
  }

  /**
   * Adds a comment for the author of the answered one, and for the authors of the problem. Nobody is told of their own
   * comments, or of private ones.
   */
  add(comment: Readonly<Comment>, answered: Readonly<Comment> | undefined, authorIds: readonly number[]): void {
    if (comment.private) return;
    const isAbout = answered?.type === comment.type && answered.target === comment.target && !answered.private;
    const readers = new Set([...(isAbout ? [answered.userId] : []), ...authorIds]);
    readers.delete(comment.userId);
    for (const id of readers) this._set(id, [...this.of(id), comment.id].slice(-MAX_ANSWERS));
  }

  /** Call it when these comments have been shown to a user. */
  see(userId: number, comments: readonly Readonly<Comment>[]): void {
    const seen = new Set(comments.map(({ id }) => id));
    const left = this.of(userId).filter((id) => !seen.has(id));
    if (left.length < this.of(userId).length) this._set(userId, left);
  }

  /** Call it when an answer has been deleted. */
  drop(answerId: number): void {
    for (const [userId, ids] of Object.entries(untracked(this._all))) {
      const left = ids.filter((id) => id !== answerId);
      if (left.length < ids.length) this._set(Number(userId), left);
    }
  }

  private _set(userId: number, ids: number[]): void {
    this._all[userId] = ids;
    this._changed(userId);
  }
}
