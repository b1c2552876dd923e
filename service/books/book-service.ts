import type { bookMessages } from '../../src/books/book-messages.ts';
import type { editorMessages } from '../../src/books/editor/editor-messages.ts';
import type { jobMessages } from '../../src/books/jobs/job-messages.ts';
import type { LoadData } from '../../src/shell/start/load-data.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Session } from '../accounts/sessions.ts';
import type { AnswersTo } from '../answers.ts';
import type { Engines } from '../engine/engine.ts';
import { LongWork } from '../limits/long-work.ts';
import type { GuessedGames } from '../masters/guessed-games.ts';
import type { Route } from '../net/http.ts';
import type { Repertoires } from '../openings/repertoires.ts';
import type { SiteSection } from '../pages/site-screens.ts';
import type { NamedSet, ProblemSets } from '../problems/problem-sets.ts';
import type { Tactics } from '../problems/tactics.ts';
import type { Students } from '../settings/students.ts';
import type { Store } from '../storage/store.ts';
import type { Awaiting } from '../waiting.ts';
import { BookGames } from './book-games.ts';
import { BookProblems, type OwnBook } from './book-problems.ts';
import { bookSite } from './book-site.ts';
import { Copies } from './copies.ts';
import { editingAnswers } from './editing-answers.ts';
import { imageRoutes } from './images.ts';
import { jobAnswers } from './job-answers.ts';
import { readingAnswers } from './reading-answers.ts';
import { ReadingPlaces } from './reading-places.ts';
import { Shelf } from './shelf.ts';
import { WrittenBooks } from './written-books.ts';

interface Sources {
  store: Store;
  accounts: Accounts;
  students: Students;
  tactics: Tactics;
  guessedGames: GuessedGames;
  engines: Engines;
  /** Called with each user for whom another book may be waiting. */
  changed(userId: number): void;
}

interface Surroundings {
  sets: ProblemSets;
  repertoires: Repertoires;
}

interface BookService extends Awaiting {
  /** The games in books whose moves can be guessed. */
  games: BookGames;
  /** The problem sets from the books of the session's user. */
  setsOf(session: Session): NamedSet[];
  isOpenTo(user: User | undefined, bookId: number): boolean;
  /** The ids of all authors of a book. Empty for the books that the service came with. */
  authorsOf(bookId: number | undefined): number[];
  isDeleted(bookId: number): boolean;
  /** The books that a user has bought, written or been given. */
  booksOf(user: User): OwnBook[];
  answers(surroundings: Surroundings): AnswersTo<typeof bookMessages & typeof editorMessages & typeof jobMessages>;
  routes: Record<string, Route>;
  /** The pages about books on the web site. `startOf` returns the data that the app gets at its start. */
  pages(startOf: (session: Session) => LoadData): Record<string, SiteSection>;
}

/** Connects the books, printed and written ones, with the rest of the service. */
export function startBooks(sources: Sources): BookService {
  const { store, accounts, students, tactics, guessedGames, engines, changed } = sources;
  const copies = new Copies(store, changed);
  const places = new ReadingPlaces(copies);
  const written = new WrittenBooks(store, accounts, students, changed);
  const shelf = new Shelf(copies, written);
  const problems = new BookProblems(store, tactics);
  const games = new BookGames(store, guessedGames, engines, (id) => shelf.of(accounts.byId(id)));
  const work = new LongWork();
  return {
    games,
    waitingFor: (user) => shelf.waitingFor(user),
    setsOf: ({ userId }) => shelf.of(accounts.byId(userId)).flatMap((book) => problems.setOf(book) ?? []),
    isOpenTo: (user, bookId) => shelf.find(bookId, user)?.isOpenTo(user) ?? false,
    authorsOf: (bookId) => written.authorsOf(bookId),
    isDeleted: (bookId) => written.isDeleted(bookId),
    booksOf: (user) => shelf.of(user).map((book) => problems.describe(book)),
    answers: ({ sets, repertoires }) => ({
      ...readingAnswers({ shelf, copies, places, problems, games, accounts, sets, repertoires, work }),
      ...editingAnswers({ books: written, copies, accounts, students, work }),
      ...jobAnswers({ store, books: written, problems, games, engines, work }),
    }),
    routes: imageRoutes(store, (number, userId) => written.showsPicture(number, userId)),
    pages: (startOf) => {
      const root = bookSite(shelf, accounts, startOf);
      return {
        'chess-books': root,
        windows: ([name], session) => {
          const screen = name === 'book-editor-render' ? root([], session) : undefined;
          return screen && { ...screen, tag: 'book-render-window', address: undefined };
        },
      };
    },
  };
}
