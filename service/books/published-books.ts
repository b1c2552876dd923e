import type { BookListing } from '../../src/books/contracts.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Answer, Answers, Data, Refusal } from '../messages.ts';
import { requestedRows } from '../table-rows.ts';
import type { Books } from './books.ts';
import type { WrittenBook, WrittenBooks } from './written-books.ts';

/** All the books that there are, and who may have them. */
export interface Shelves {
  books: Books;
  written: WrittenBooks;
  accounts: Accounts;
}

/** All books that a user can find: the library's, and those that users have published. */
export function catalogueFor(user: User | undefined, { books, written, accounts }: Shelves): BookListing[] {
  const describe = (book: WrittenBook) => written.describe(book, user?.id ?? 0, accounts.byId(book.ownerId)?.username);
  return [...books.list(user), ...written.published().map(describe)];
}

/** Lets everybody find the books that users have published, and read them. All else is left to the given answers. */
export function withPublishedBooks(answers: Answers, shelves: Shelves): Answers {
  const { written, accounts } = shelves;
  const orElse =
    (name: string, answer: (book: WrittenBook, user: User | undefined) => object | undefined): Answer =>
    (call) => {
      const { data, session } = call;
      const book = written.published().find(({ id }) => id === Number(data.bookId));
      return (book && answer(book, accounts.byId(session.userId))) ?? answers[name]?.(call);
    };
  return {
    ...answers,
    'get-all-books': (call) => {
      const { data, session } = call;
      if ((data.filterData as Data | undefined)?.publisherId) return answers['get-all-books']?.(call);
      return requestedRows(catalogueFor(accounts.byId(session.userId), shelves), data);
    },
    'read-book-from-id': orElse('read-book-from-id', (book, user) =>
      user && written.findReadable(user.id, book.id) ? undefined : { errorResult: 'noAccess' },
    ),
    'get-book-info': orElse('get-book-info', (book, user) =>
      written.describe(book, user?.id ?? 0, accounts.byId(book.ownerId)?.username),
    ),
    'add-free-book': orElse('add-free-book', (book, user): Partial<BookListing> | Refusal => {
      if (!user) return { errorResult: 'needToLogin' };
      if (written.findReadable(user.id, book.id)) return { errorResult: 'allreadyOwned' };
      written.change(book, { readerIds: [...book.readerIds, user.id] });
      return { book_id: book.id, title: book.settings.title };
    }),
  };
}
