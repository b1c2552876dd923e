import type { Comment } from './comment-records.ts';
import { untracked } from './storage/tracking.ts';
import type { Store } from './store.ts';

/** Of more, the oldest are forgotten. */
const MOST = 100;

/** What others wrote in answer to somebody, or about what he has written himself, until he has seen it. */
export class UnseenAnswers {
  /** The ids of the comments, by the id of the one whom they are for. */
  private readonly _all: Record<string, number[]>;
  private readonly _changed: (userId: number) => void;

  /** `changed` hears of everybody who has got or seen one. */
  constructor(store: Store, changed: (userId: number) => void) {
    this._all = store.records('unseen-answers');
    this._changed = changed;
  }

  of(userId: number): readonly number[] {
    return this._all[userId] ?? [];
  }

  /** Tells the author of the answered comment, and those of the problem. Nobody hears of his own words, nor of private ones. */
  add(comment: Readonly<Comment>, answered: Readonly<Comment> | undefined, authorIds: readonly number[]): void {
    if (comment.private) return;
    const isAbout = answered?.type === comment.type && answered.target === comment.target && !answered.private;
    const readers = new Set([...(isAbout ? [answered.userId] : []), ...authorIds]);
    readers.delete(comment.userId);
    for (const id of readers) this._set(id, [...this.of(id), comment.id].slice(-MOST));
  }

  /** These comments have been shown to a user. */
  see(userId: number, comments: readonly Readonly<Comment>[]): void {
    const seen = new Set(comments.map(({ id }) => id));
    const left = this.of(userId).filter((id) => !seen.has(id));
    if (left.length < this.of(userId).length) this._set(userId, left);
  }

  /** An answer is deleted. */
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
