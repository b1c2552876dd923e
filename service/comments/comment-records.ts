import type { Store } from '../storage/store.ts';
import { untracked } from '../storage/tracking.ts';

export interface Comment {
  id: number;
  userId: number;
  /** What it is about: the kind of thing, its id, and the part of it ("-1" for the whole). */
  type: number;
  target: string;
  part: string;
  text: string;
  private: boolean;
  /** When it came. */
  at: number;
  /** When its author has submitted it, perhaps long before the device had a connection. */
  writtenAt?: number;
  /** 1 or -1 by user id. */
  votes: Record<string, number>;
  /** An id from the author's device, by which a comment that is sent twice is recognised. */
  addId?: string;
  /** For the notes on a game, the last change from each page of the author. If its reply was lost, it comes again. */
  lastChanges?: { pageId: string; id: string; text: string }[];
  /** Whether it is shown before its move. Only comments from imported games can be. */
  isBefore?: boolean;
  /** Whether it came with games that the user has imported. */
  isImported?: boolean;
}

export type NewComment = Omit<Comment, 'id' | 'at' | 'votes'>;

/** All comments, indexed by subject and by author. Searching them all would take too long. */
export class CommentRecords {
  private readonly _store: Store;
  /** By id. */
  private readonly _all: Record<string, Comment>;
  private readonly _ids: { last: number };
  private readonly _groups = new Map<string, Set<number>>();

  constructor(store: Store) {
    this._store = store;
    this._all = store.records('comments');
    this._ids = store.record('comments', { last: 0 });
    for (const comment of Object.values(untracked(this._all))) this._sortIn(comment);
  }

  /** The comments about something, the oldest first. Only for reading. */
  about(type: number, target: string): Readonly<Comment>[] {
    return this._read(subjectOf({ type, target }));
  }

  /** A user's comments, the oldest first. Only for reading. */
  of(userId: number): Readonly<Comment>[] {
    return this._read(authorOf({ userId }));
  }

  find(id: unknown): Comment | undefined {
    return this._all[Number(id)];
  }

  add(comment: NewComment): Readonly<Comment> {
    const id = ++this._ids.last;
    const added = { id, ...comment, at: Date.now(), votes: {} };
    this._all[id] = added;
    this._sortIn(added);
    this._store.ifUndone(() => this._sortOut(added));
    return added;
  }

  delete(comment: Readonly<Comment>): void {
    delete this._all[comment.id];
    this._sortOut(comment);
    this._store.ifUndone(() => this._sortIn(comment));
  }

  private _read(group: string): Readonly<Comment>[] {
    const all = untracked(this._all);
    return Array.from(this._groups.get(group) ?? [], (id) => all[id] as Readonly<Comment>);
  }

  private _sortIn(comment: Readonly<Comment>): void {
    for (const name of [subjectOf(comment), authorOf(comment)]) {
      const group = this._groups.get(name) ?? new Set();
      this._groups.set(name, group.add(comment.id));
    }
  }

  private _sortOut(comment: Readonly<Comment>): void {
    for (const name of [subjectOf(comment), authorOf(comment)]) {
      const group = this._groups.get(name);
      group?.delete(comment.id);
      if (group?.size === 0) this._groups.delete(name);
    }
  }
}

const subjectOf = ({ type, target }: Pick<Comment, 'type' | 'target'>) => `about ${type} ${target}`;
const authorOf = ({ userId }: Pick<Comment, 'userId'>) => `by ${userId}`;
