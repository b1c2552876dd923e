import type { User } from '../accounts/accounts.ts';
import type { Book } from './book.ts';
import type { Copies } from './copies.ts';
import { LIBRARY, PrintedBook } from './library.ts';
import type { WrittenBooks } from './written-books.ts';

/** All the books that there are, for their readers. */
export class Shelf {
  /** Those that the service comes with. */
  readonly printed: readonly Book[];
  private readonly _written: WrittenBooks;

  constructor(copies: Copies, written: WrittenBooks) {
    this.printed = LIBRARY.map((manuscript) => new PrintedBook(manuscript, copies));
    this._written = written;
  }

  /** Those that everybody can find. */
  published(): Book[] {
    return [...this.printed, ...this._written.published()];
  }

  /** Those that a user may read. */
  of(user: User | undefined): Book[] {
    return user ? [...this.printed.filter((book) => book.isOpenTo(user)), ...this._written.of(user)] : [];
  }

  /** The book, if a user can find it or may read it. */
  find(id: unknown, user: User | undefined): Book | undefined {
    const book = this.printed.find((each) => each.id === Number(id)) ?? this._written.find(id);
    return book && (book.isPublished || book.isOpenTo(user)) ? book : undefined;
  }
}
