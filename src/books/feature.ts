import { english } from '../foundation/i18n/english.ts';
import { loadTextsOf } from '../foundation/i18n/load-catalogue.ts';
import type { AppFeature } from '../shell/app-feature.ts';

/** Interactive books: their catalogue, the reader and the editor. */
export const books: AppFeature = {
  tag: 'chess-books',
  load: () => loadTextsOf('books').then(() => import('./root/chess-books.ts')),
  title: english('Books'),
  address: '/chess-books',
  siteSection: {},
};
