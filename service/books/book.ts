import type { Node } from 'prosemirror-model';
import type { BookListing, BookSettings } from '../../src/books/contracts.ts';
import type { User } from '../accounts/accounts.ts';

/** A book as its readers know it, whether it came with the service or is written here. */
export interface Book {
  readonly id: number;
  readonly settings: BookSettings;
  /** Whether it came with the service. Its problems and games then need no import. */
  readonly isPrinted: boolean;
  /** Whether everybody can find it. */
  readonly isPublished: boolean;
  /** Its whole text. */
  read(): Node;
  /** Whether a user may read it. */
  isOpenTo(user: User | undefined): boolean;
  /** Adds it to a user's books. */
  giveTo(user: User): void;
  /** Removes it from the books of a user with whom it was shared. Returns false if it stays. */
  takeFrom(user: User): boolean;
  /** Deletes it for its owner. Returns an error code if it stays. */
  delete(user: User | undefined): string | undefined;
  /** The book as lists show it to this user. */
  describe(user: User | undefined): BookListing;
}
