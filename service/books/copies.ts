import type { BookSettings } from '../../src/books/contracts.ts';
import type { User } from '../accounts/accounts.ts';
import type { Store } from '../store.ts';

/** What a reader has done with one of his books. */
interface Copy {
  /** The place where he has stopped reading. */
  index: number;
  subIndex: number;
  /** The page of the study mode where he has stopped. */
  upto: number;
  /** He has also opened it to write in it. */
  isWritten?: boolean;
}

/** The books of the account for trying the service out. */
const DEMO_BOOKS = [1, 2];
const FRESH: Copy = { index: 0, subIndex: 0, upto: 0 };

/** What readers have done with their books. */
export class Copies {
  private readonly _changed: (userId: number) => void;
  /** By reader, and by book. */
  private readonly _all: Record<string, Record<string, Copy>>;

  /** `changed` hears of everybody who has got or opened a book for the first time. */
  constructor(store: Store, changed: (userId: number) => void) {
    this._all = store.records('shelves');
    this._changed = changed;
  }

  /** Nothing for a printed book that is not the user's, and for a written one that he has not opened yet. */
  find(user: User | undefined, bookId: unknown): Copy | undefined {
    return user && this._of(user)[Number(bookId)];
  }

  add(user: User, bookId: number, isWritten = false): void {
    const copy = this.find(user, bookId);
    if (copy && (copy.isWritten || !isWritten)) return;
    this._of(user)[bookId] = { ...(copy ?? FRESH), isWritten };
    this._changed(user.id);
  }

  note(user: User | undefined, bookId: unknown, place: Partial<Copy>): void {
    const copy = this.find(user, bookId);
    if (copy) Object.assign(copy, place);
  }

  /** Where a user goes on in a book that he may read. */
  placeIn(user: User, bookId: number): BookSettings {
    this.add(user, bookId);
    const { index, subIndex } = this.find(user, bookId) ?? FRESH;
    return { bookmark_index: index, bookmark_subindex: subIndex };
  }

  private _of({ id, username }: User): Record<string, Copy> {
    const first = username === 'demo' ? DEMO_BOOKS : [];
    this._all[id] ??= Object.fromEntries(first.map((book) => [book, { ...FRESH }]));
    return this._all[id];
  }
}
