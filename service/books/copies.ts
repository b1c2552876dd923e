import type { Landmarks } from '../../src/books/landmarks.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import type { User } from '../accounts/accounts.ts';
import type { Store } from '../storage/store.ts';

/** What a user has done with one of their books. */
export interface Copy {
  /** Where the user has stopped reading. */
  index: number;
  subIndex: number;
  /** The page of the study mode where the user has stopped. */
  upto: number;
  /** What stood at these two places. Undefined until one of them has been noted. */
  landmarks?: { index?: Landmarks; upto?: Landmarks };
  /** When the user was at these two places, in ms. */
  stoppedAt?: { index?: number; upto?: number };
  /** Whether the user has also opened it to write in it. */
  isWritten?: boolean;
  openedAt?: number;
}

/** How long a book that a user had open is offered again. */
const AT_HAND_MS = 14 * DAY;

/** The books of the account "demo". */
const DEMO_BOOKS = [1, 2];
const FRESH: Copy = { index: 0, subIndex: 0, upto: 0 };

/** What readers have done with their books. */
export class Copies {
  private readonly _changed: (userId: number) => void;
  /** By user id, and then by book id. */
  private readonly _all: Record<string, Record<string, Copy>>;

  /** `changed` is called with each user who has got a book, or opened another one. */
  constructor(store: Store, changed: (userId: number) => void) {
    this._all = store.records('shelves');
    this._changed = changed;
  }

  /** Undefined for a printed book that the user doesn't have, and for a written one that they haven't opened yet. */
  find(user: User | undefined, bookId: unknown): Copy | undefined {
    return user && this._of(user)[Number(bookId)];
  }

  add(user: User, bookId: number, isWritten = false): void {
    const copy = this.find(user, bookId);
    if (copy && (copy.isWritten || !isWritten)) return;
    this._of(user)[bookId] = { ...(copy ?? FRESH), isWritten };
    this._changed(user.id);
  }

  /** Notes that a user opens a book. The caller checks that they may read it. */
  open(user: User, bookId: number, isWritten = false): Copy {
    this.add(user, bookId, isWritten);
    const isOther = this.latest(user) !== bookId;
    const copy = this._of(user)[bookId] as Copy;
    copy.openedAt = Date.now();
    if (isOther) this._changed(user.id);
    return copy;
  }

  /** The book that a user had open last, unless that was long ago. */
  latest(user: User): number | undefined {
    const [id, copy] = Object.entries(this._of(user)).reduce<[string?, Copy?]>(
      (latest, entry) => ((entry[1].openedAt ?? 0) > (latest[1]?.openedAt ?? 0) ? entry : latest),
      [],
    );
    return Date.now() - (copy?.openedAt ?? 0) < AT_HAND_MS ? Number(id) : undefined;
  }

  private _of({ id, username }: User): Record<string, Copy> {
    const first = username === 'demo' ? DEMO_BOOKS : [];
    this._all[id] ??= Object.fromEntries(first.map((book) => [book, { ...FRESH }]));
    return this._all[id];
  }
}
