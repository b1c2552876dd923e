/*
 * Answers the messages by which readers list, open, obtain and drop books, keep their places in
 * them and train from them. The caller hands over one set of helpers, and the returned answers
 * share these and keep no state of their own. A message usually goes from its session to a user,
 * and from its `bookId` over the shelf to a book, which decides itself whether that user may read
 * it. Answers about training pass through a common wrapper that refuses non-readers, while the
 * others check access where they need it, because their refusals differ.
 */
import type { BookSetList, bookMessages } from '../../src/books/book-messages.ts';
import type { BookListing, OneBook } from '../../src/books/contracts.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { AnswersTo, Call, Data, Refusal } from '../answers.ts';
import { pgnRefusal } from '../input/read-pgn.ts';
import { requestedRows } from '../input/table-rows.ts';
import { wholeNumber } from '../input/whole-number.ts';
import type { LongWork } from '../limits/long-work.ts';
import { logError } from '../log-error.ts';
import type { Repertoires } from '../openings/repertoires.ts';
import { type NamedSet, type ProblemSets, TACTIC } from '../problems/problem-sets.ts';
import type { Book } from './book.ts';
import type { BookGames } from './book-games.ts';
import type { BookProblems } from './book-problems.ts';
import { hasNewOpenings, importRepertoires } from './book-repertoires.ts';
import type { Copies } from './copies.ts';
import { endEditing, endEditingOf } from './editing-answers.ts';
import { PUBLISHERS } from './library.ts';
import type { Reading, ReadingPlaces } from './reading-places.ts';
import type { Shelf } from './shelf.ts';

/**
 * The limit given to `wholeNumber` for the numbers that a device sends about its place: `index`,
 * `subIndex` and `upto`.
 */
const MAX_PLACE = 1_000_000;
/**
 * Shared by several answers. One that has to add a `docId` spreads it into a new object, so that
 * the constant stays as it is.
 */
const NO_BOOK = { errorResult: 'noSuchBook' };
const NO_ACCESS = { errorResult: 'noAccess' };

interface ReadingContext {
  shelf: Shelf;
  copies: Copies;
  places: ReadingPlaces;
  problems: BookProblems;
  games: BookGames;
  accounts: Accounts;
  sets: ProblemSets;
  repertoires: Repertoires;
  work: LongWork;
}

/** Answers about the catalogue, a reader's books, the places in them, and what can be trained from them. */
export function readingAnswers(context: ReadingContext): AnswersTo<typeof bookMessages> {
  const { shelf, copies, places, problems, games, accounts, sets, repertoires, work } = context;
  const userOf = ({ session }: Pick<Call, 'session'>) => accounts.byId(session.userId);
  const findBook = (call: Call<OneBook>) => shelf.find(call.data.bookId, userOf(call));
  // Undefined without a user, without such a book, or if the book is closed to the user. Callers
  // thus need only one check.
  const readingOf = (call: Call<OneBook>): Reading | undefined => {
    const [book, user] = [findBook(call), userOf(call)];
    return user && book?.isOpenTo(user) ? { user, book } : undefined;
  };
  /** Answers only those who may read the book that the message names. */
  const forReaders =
    <Reply>(answer: (book: Book, call: Call<OneBook>, user: User) => Reply) =>
    (call: Call<OneBook>): Reply | Refusal => {
      const reading = readingOf(call);
      // Missing books and closed ones get the same refusal here, unlike in `read-book-from-id`,
      // which tells them apart.
      return reading ? answer(reading.book, call, reading.user) : NO_BOOK;
    };
  /** Answers with the problem set of a book, after updating it to the current text. */
  const forSolvers = <Reply extends object>(answer: (set: NamedSet | undefined, call: Call<OneBook>) => Reply) =>
    forReaders((book, call, { id }) =>
      work.answer(id, problems.renew(book), (bringUpToDate) => {
        // Has to come before `setOf`, or the answer would be about the set as it was before the
        // renewal.
        bringUpToDate();
        return answer(problems.setOf(book), call);
      }),
    );
  return {
    'get-all-books': (call) => {
      // Messages without a filter count as ones with an empty filter, and then no publisher is
      // asked for.
      const { publisherId } = (call.data.filterData ?? {}) as Data;
      const all = shelf.published().map((book) => book.describe(userOf(call)));
      // A missing publisher or 0 lets all books through. Otherwise the id may come as text: "3"
      // becomes 3 and matches a `publisher_id` of 3.
      const suits = ({ publisher_id }: BookListing) => !publisherId || Number(publisherId) === publisher_id;
      return requestedRows(all.filter(suits), call.data);
    },
    'get-our-books': (call) => {
      const user = userOf(call);
      const own = shelf.of(user).map((book) => book.describe(user));
      return requestedRows(own, call.data);
    },
    'get-book-info': (call) => findBook(call)?.describe(userOf(call)) ?? NO_BOOK,
    'get-publisher-info': ({ data }) =>
      PUBLISHERS.find(({ publisher_id }) => publisher_id === Number(data.publisherId)) ?? {
        errorResult: 'noSuchPublisher',
      },
    'add-free-book': (call): Partial<BookListing> | Refusal => {
      const [book, user] = [findBook(call), userOf(call)];
      // Comes first, so that somebody without an account is told to log in even if the book
      // doesn't exist.
      if (!user) return { errorResult: 'needToLogin' };
      if (!book) return NO_BOOK;
      // Must be asked before `giveTo`, which opens the book to the user.
      if (book.isOpenTo(user)) return { errorResult: 'allreadyOwned' };
      book.giveTo(user);
      copies.add(user, book.id); // otherwise it would be announced as a gift
      return { book_id: book.id, title: book.settings.title };
    },
    // Users can remove books that somebody else has shared with them.
    'remove-book': (call) => {
      const [book, user] = [findBook(call), userOf(call)];
      const isOwn = user?.id === Number(call.data.readerUserId);
      // `takeFrom` changes the user's books, so it stands last: it runs only if the user is logged
      // in and has named their own id. If it returns false, the book stays and editing goes on.
      if (!user || !isOwn || !book?.takeFrom(user)) return NO_ACCESS;
      endEditingOf(book, call);
      return { ok: true };
    },
    'delete-book': (call) => {
      const book = findBook(call);
      if (!book) return NO_BOOK;
      // A returned code means that the book still exists. Its games must then stay, too, so the
      // cleaning up below waits for this check.
      const errorResult = book.delete(userOf(call));
      if (errorResult) return { errorResult };
      games.removeBook(book.id);
      endEditing(book, call);
      return { ok: true };
    },
    'read-book-from-id': (call) => {
      const [book, user] = [findBook(call), userOf(call)];
      // The refusal names the book, because the reader may already be waiting for another one.
      if (!book) return { ...NO_BOOK, docId: call.data.bookId };
      if (!user || !book.isOpenTo(user)) return { ...NO_ACCESS, docId: book.id };
      // Not awaited, so the reader gets the text without waiting for the games. A failure is only
      // logged and doesn't spoil the reply.
      games.prepareBook(user.id, book.id, work).catch((error) => logError('games in books', error));
      const place = places.open({ user, book });
      const has_new_openings = hasNewOpenings(repertoires.of(user.id), book);
      // Later parts win: the reader's own place replaces settings of the same name.
      const bookSettings = { ...book.settings, ...place, has_new_openings };
      return { bookJson: book.read().toJSON(), docId: book.id, bookSettings };
    },
    'set-book-bookmark-index': (call) => {
      const { index, subIndex } = call.data;
      const place = { index: wholeNumber(index, MAX_PLACE), subIndex: wholeNumber(subIndex, MAX_PLACE) };
      // The whole message goes along, because it can also tell when the reader was there (`at`)
      // and by which `landmarks` the device knows the place. The reply is the same empty object
      // whether or not there is a reading.
      places.note('index', readingOf(call), place, call.data);
      return {};
    },
    'book-learn-flow-get-upto': (call) => places.findPage(readingOf(call)),
    'book-learn-flow-upto-update': (call) => {
      places.note('upto', readingOf(call), { upto: wholeNumber(call.data.upto, MAX_PLACE) }, call.data);
      return {};
    },
    'get-content-problem-sets': forSolvers((set, { session }): BookSetList => {
      if (!set) return { problemSets: [] };
      const record = { problem_set_id: set.id, problem_set_name: set.name };
      // `currentSet` is sent only if the session is solving this very set. Otherwise `false` is
      // spread, which adds nothing.
      const isCurrent = sets.current(session, TACTIC).problemSetId === set.id;
      return { problemSets: [record], ...(isCurrent && { currentSet: record }) };
    }),
    'update-problem-set-to-book-current-set': forSolvers((set, { session }) => {
      // A book without problems leaves the session's choice alone, and the reply then has no id.
      if (set) sets.choose(session, set);
      return { currentSetId: set?.id };
    }),
    'import-repertoire-from-book': forReaders((book, _, { id }) =>
      repertoires.isFull(id)
        ? { errorResult: 'tooManyGames' }
        : repertoires.work.do(id, importRepertoires(repertoires.of(id), book)).catch(pgnRefusal),
    ),
  };
}
