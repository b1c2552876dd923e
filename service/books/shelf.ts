import type { Waiting } from '../../src/shell/views/waiting-messages.ts';
import type { User } from '../accounts/accounts.ts';
import type { Book } from './book.ts';
import type { Copies } from './copies.ts';
import { LIBRARY, PrintedBook } from './library.ts';
import type { WrittenBooks } from './written-books.ts';

/** All books, printed and written ones, for their readers. */
export class Shelf {
  /** The books that the service comes with. */
  private readonly _printed: readonly Book[];
  private readonly _copies: Copies;
  private readonly _written: WrittenBooks;

  constructor(copies: Copies, written: WrittenBooks) {
    this._printed = LIBRARY.map((manuscript) => new PrintedBook(manuscript, copies));
    this._copies = copies;
    this._written = written;
  }

  /** The books that are waiting for a user: those shared by others but not opened yet, and the one opened last. */
  waitingFor(user: User): Waiting[] {
    const shared = this._written.sharedWith(user).filter(({ kind, id }) => {
      const copy = this._copies.find(user, id);
      return kind === 'book-to-write' ? !copy?.isWritten : !copy;
    });
    const latest = this._copies.latest(user);
    const begun = this.of(user).filter(({ id }) => id === latest);
    const isAuthor = this._written.authorsOf(latest).includes(user.id);
    const kind = isAuthor ? 'book-in-writing' : 'book-in-reading';
    return [...shared, ...begun.map(({ id, settings: { title } }): Waiting => ({ kind, id, title }))];
  }

  /** The books that everybody can find. */
  published(): Book[] {
    return [...this._printed, ...this._written.published()];
  }

  /** The books that a user may read. */
  of(user: User | undefined): Book[] {
    return user ? [...this._printed.filter((book) => book.isOpenTo(user)), ...this._written.of(user)] : [];
  }

  /** The book, if the user can find it or may read it. */
  find(id: unknown, user: User | undefined): Book | undefined {
    const book = this._printed.find((each) => each.id === Number(id)) ?? this._written.find(id);
    return book && (book.isPublished || book.isOpenTo(user)) ? book : undefined;
  }
}
