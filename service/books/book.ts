import type { Node } from 'prosemirror-model';
import type { BookListing, BookSettings } from '../../src/books/contracts.ts';
import type { User } from '../accounts/accounts.ts';

/** A book as its readers know it, whether it came with the service or is written here. */
export interface Book {
  readonly id: number;
  readonly settings: BookSettings;
  /** It came with the service: its problems and games are there without anybody who imports them. */
  readonly isPrinted: boolean;
  /** Everybody can find it. */
  readonly isPublished: boolean;
  /** Its whole text. */
  read(): Node;
  /** Whether a user may read it. */
  isOpenTo(user: User | undefined): boolean;
  /** Puts it among a user's books. */
  giveTo(user: User): void;
  /** Takes it from a user with whom somebody has shared it. False when it stays. */
  takeFrom(user: User): boolean;
  /** Deletes it for its owner; a code says why it stays. */
  delete(user: User | undefined): string | undefined;
  /** The book as the lists have it for a user. */
  describe(user: User | undefined): BookListing;
}
