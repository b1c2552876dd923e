import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import type { AppFeature } from '../shell/app-feature.ts';
import { firstOf } from '../shell/views/waiting-list.ts';
import { BOOKS_PREFIX, makeEditBookLink, makeReadBookLink } from './book-links.ts';

/** Interactive books: their catalogue, the reader and the editor. */
export const books: AppFeature = {
  tag: 'chess-books',
  load: () => loadTextsOf('books').then(() => import('./root/chess-books.ts')),
  title: english('Books'),
  address: BOOKS_PREFIX,
  siteSection: {},
  waiting: {
    'book-to-write': (waiting) => [
      firstOf(waiting, english('{USERNAME} invites you to write "{TITLE}"')),
      BOOKS_PREFIX + makeEditBookLink(waiting.id ?? 0, waiting.title),
    ],
    'book-to-read': (waiting) => [
      firstOf(waiting, english('You have been given the book "{TITLE}"')),
      BOOKS_PREFIX + makeReadBookLink(waiting.id ?? 0, waiting.title),
    ],
  },
};
