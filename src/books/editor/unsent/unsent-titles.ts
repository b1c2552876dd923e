import { UnsentRecords } from '../../../foundation/storage/unsent-records.ts';
import type { UnsentText } from './unsent-text.ts';

/** An entry in the device's list of unsent texts. */
export interface Kept {
  title: string;
  /** Only present until the database has stored it. */
  text?: UnsentText;
}

/**
 * A user's unsent texts by their places. A place is "BOOK TEXT@PAGE". Several pages can write the same book, and each
 * stores a text of its own.
 */
export const listUnsent = (userId: number) => new UnsentRecords<Kept>('unsent-books', String(userId));

export const bookOf = (place: string) => place.split(/[ @]/)[0] as string;

/** The titles of books with unsent texts, by the books' ids. */
export function unsentTitles(userId: number): Record<string, string> {
  return Object.fromEntries(listUnsent(userId).all.map(([place, { title }]) => [bookOf(place), title]));
}
