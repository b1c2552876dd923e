import type { BookId, OneBook } from '../../src/books/contracts.ts';
import type { Call, Refusal, Unchecked } from '../answers.ts';
import type { WrittenBook, WrittenBooks } from './written-books.ts';

/** Some messages name the book by `docId`. */
export interface NamesBook extends Partial<OneBook> {
  docId?: BookId;
}

/** Returns a function that makes answers for the writers of the book that a message names. */
export function forWritersOf(books: WrittenBooks) {
  return <Sent extends NamesBook, Reply>(
    answer: (book: WrittenBook, data: Unchecked<Sent>, call: Call<Sent>) => Reply,
  ) =>
    (call: Call<Sent>): Reply | Refusal => {
      const { data, session } = call;
      const { bookId, docId }: Unchecked<NamesBook> = data;
      const book = books.findFor(session.userId, bookId ?? docId);
      return book ? answer(book, data, call) : { errorResult: 'noSuchBook' };
    };
}
