/*
 * Describes the books section to the app shell: its tag and address, its drawer entry, and how its
 * code is loaded. Each kind of waiting book is mapped to a pair of message and link. Both writing
 * kinds lead to the editor and both reading kinds to the reader.
 */
import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import { translate } from '../foundation/i18n/translate.ts';
import { onWebSite } from '../foundation/net/web-site.ts';
import type { AppFeature } from '../shell/app-feature.ts';
import { siteEntry } from '../shell/frame/drawer.ts';
import { firstOf } from '../shell/views/waiting-list.ts';
import type { WaitingKind } from '../shell/views/waiting-messages.ts';
import { BOOKS_PREFIX, makeEditBookLink, makeReadBookLink } from './book-links.ts';

/**
 * A waiting entry without an id gets a link for book 0.
 */
const edit = ({ id = 0, title }: WaitingKind) => BOOKS_PREFIX + makeEditBookLink(id, title);
const read = ({ id = 0, title }: WaitingKind) => BOOKS_PREFIX + makeReadBookLink(id, title);

/** Interactive books: their catalogue, the reader and the editor. */
export const books: AppFeature = {
  tag: 'chess-books',
  // The import starts only after the texts have loaded, so modules that translate while they are
  // evaluated already find them. If loading the texts fails, the import is never started.
  load: () => loadTextsOf('books').then(() => import('./root/chess-books.ts')),
  title: english('Books'),
  address: BOOKS_PREFIX,
  siteSection: {},
  drawer: () => siteEntry(onWebSite(`${BOOKS_PREFIX}/`), 'library_books', translate('Books')),
  waiting: {
    'book-to-write': (waiting) => [
      firstOf(waiting, english('{USERNAME} invites you to write "{TITLE}"')),
      edit(waiting),
    ],
    'book-to-read': (waiting) => [firstOf(waiting, english('You have been given the book "{TITLE}"')), read(waiting)],
    'book-in-writing': (waiting) => [firstOf(waiting, english('Go on writing "{TITLE}"')), edit(waiting)],
    'book-in-reading': (waiting) => [firstOf(waiting, english('Go on reading "{TITLE}"')), read(waiting)],
  },
};
