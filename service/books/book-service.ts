import type { LoadData } from '../../src/shell/start/load-data.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Session } from '../accounts/sessions.ts';
import type { Engines } from '../engine/engine.ts';
import type { Route } from '../http.ts';
import type { GuessedGames } from '../masters/guessed-games.ts';
import type { Answers } from '../messages.ts';
import type { Repertoires } from '../openings/repertoires.ts';
import type { SiteSection } from '../pages/site-screens.ts';
import { PgnWork } from '../pgn-work.ts';
import type { NamedSet, ProblemSets } from '../problems/problem-sets.ts';
import type { Tactics } from '../problems/tactics.ts';
import type { Students } from '../settings/students.ts';
import type { Store } from '../store.ts';
import { bookAnswers } from './book-answers.ts';
import { BookGames } from './book-games.ts';
import { BookProblems, type OwnBook } from './book-problems.ts';
import { BookSets } from './book-sets.ts';
import { bookSite } from './book-site.ts';
import { Books } from './books.ts';
import { editingAnswers } from './editing-answers.ts';
import { withWrittenBooks } from './editing-catalogue.ts';
import { imageRoutes } from './images.ts';
import { jobAnswers } from './job-answers.ts';
import { withPublishedBooks } from './published-books.ts';
import { WrittenBooks } from './written-books.ts';
import { WrittenGames } from './written-games.ts';

interface Sources {
  store: Store;
  accounts: Accounts;
  tactics: Tactics;
  guessedGames: GuessedGames;
}

interface Surroundings {
  sets: ProblemSets;
  students: Students;
  engines: Engines;
  repertoires: Repertoires;
}

interface BookService {
  /** The games of the books, for those who guess their moves. */
  games: WrittenGames;
  /** The problem sets that somebody's books bring. */
  setsOf(session: Session): NamedSet[];
  /** The books that a user has bought, written or been given. */
  booksOf(user: User): OwnBook[];
  answers(surroundings: Surroundings): Answers;
  routes: Record<string, Route>;
  /** Their pages on the web site. `startOf` gives what the app is told at its start. */
  pages(startOf: (session: Session) => LoadData): Record<string, SiteSection>;
}

/** Joins the library and the books that users write to the rest of the service. */
export function startBooks({ store, accounts, tactics, guessedGames }: Sources): BookService {
  const books = new Books(store);
  const written = new WrittenBooks(store);
  const work = new PgnWork();
  const shelves = { books, written, accounts };
  const problems = new BookProblems(store, tactics);
  const bookSets = new BookSets(books, accounts, problems);
  const games = new WrittenGames(store, guessedGames, new BookGames(guessedGames));
  return {
    games,
    setsOf: (session) => [
      ...bookSets.open(session),
      ...written.of(session.userId).flatMap((book) => problems.setOf(book) ?? []),
    ],
    booksOf: (user) => [...bookSets.booksOf(user), ...written.of(user.id).map((book) => problems.describe(book))],
    answers: ({ sets, students, engines, repertoires }) => {
      written.isGiven = (userId, { id, ownerId, writerIds }) =>
        students.hasContent(userId, id, [ownerId, ...writerIds]);
      const library = bookAnswers({ books, accounts, bookSets, sets, repertoires, work });
      return {
        ...withPublishedBooks(
          withWrittenBooks(library, { written, problems, books, accounts, sets, repertoires, work }),
          shelves,
        ),
        ...editingAnswers(written, accounts, students, work),
        ...jobAnswers({ store, books: written, problems, games, engines, work }),
      };
    },
    routes: imageRoutes(store),
    pages: (startOf) => {
      const root = bookSite(shelves, startOf);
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
