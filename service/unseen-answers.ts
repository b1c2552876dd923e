import type { Comment } from './comment-records.ts';
import type { Store } from './store.ts';

/** Of more, the oldest are forgotten. */
const MOST = 100;

/** The answers that somebody's comments have got, until he has seen them. */
export class UnseenAnswers {
  /** The ids of the answers, by the id of the one whom they are for. */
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

  /** Nobody is told of his own answers, nor of private ones. */
  add(answer: Readonly<Comment>, answered: Readonly<Comment> | undefined): void {
    const isAbout = answered?.type === answer.type && answered.target === answer.target;
    if (!isAbout || answer.private || answered.private || answered.userId === answer.userId) return;
    this._set(answered.userId, [...this.of(answered.userId), answer.id].slice(-MOST));
  }

  /** These comments have been shown to a user. */
  see(userId: number, comments: readonly Readonly<Comment>[]): void {
    const seen = new Set(comments.map(({ id }) => id));
    const left = this.of(userId).filter((id) => !seen.has(id));
    if (left.length < this.of(userId).length) this._set(userId, left);
  }

  private _set(userId: number, ids: number[]): void {
    this._all[userId] = ids;
    this._changed(userId);
  }
}
