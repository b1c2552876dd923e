import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { slugify } from '../foundation/util/text.ts';
import type { AppFeature } from '../shell/app-feature.ts';
import { firstOf } from '../shell/views/waiting-list.ts';

/** Interactive books: their catalogue, the reader and the editor. */
export const books: AppFeature = {
  tag: 'chess-books',
  load: () => loadTextsOf('books').then(() => import('./root/chess-books.ts')),
  title: english('Books'),
  address: '/chess-books',
  siteSection: {},
  waiting: {
    'book-to-write': (waiting) => [
      firstOf(waiting, english('{USERNAME} invites you to write "{TITLE}"')),
      `/chess-books/${slugify(waiting.title)}/edit/${waiting.id}`,
    ],
    'book-to-read': (waiting) => [
      firstOf(waiting, english('You have been given the book "{TITLE}"')),
      `/chess-books/${slugify(waiting.title)}/read/${waiting.id}`,
    ],
  },
};
