import { fill, html, type Markup } from '../../foundation/markup.ts';
import { tell } from '../../foundation/net/ask.ts';
import { onWebSite } from '../../foundation/net/web-site.ts';
import { slugify } from '../../foundation/util/text.ts';
import { glyph } from '../../ui/controls/glyph.ts';
import { TACTICS } from '../problem-kinds.ts';
import { problemMessages } from '../problem-messages.ts';
import type { RecommendedBook } from '../records.ts';
import type { ScreenContext } from './screen-context.ts';

/** The class of a start dialog that shows a recommended book, or waits for one. */
export const USING_RECOMMENDATION = 'ov-using-problem-reco';

/** Requests a recommended book if the screen has room for it and the user wants that. Returns whether it did. */
export function requestRecommendation({ kind, conf, socket, isInApp, isInBook }: ScreenContext): boolean {
  if (isInApp || isInBook || !(kind === TACTICS ? conf.useTacticsRecos : conf.useEndgameRecos)) return false;
  tell(socket, problemMessages, 'get-book-recos', { recoType: kind.plural });
  return true;
}

/** Shows the first of the books in a start dialog. */
export function showRecommendation(dialog: Element, [book]: RecommendedBook[] = []): void {
  const place = dialog.querySelector('.ov-start-dialog-reco-panel');
  if (book && place) fill(place, describe(book));
  else dialog.classList.remove(USING_RECOMMENDATION);
}

function describe(book: RecommendedBook): Markup {
  return html`${glyph('menu_book')}<span>${recommendationText(book)}</span>`;
}

/** The service's text about a book, with a link to it. */
export function recommendationText({ recoDescription, title, bookId }: RecommendedBook): Markup {
  const address = onWebSite(`/chess-books/${slugify(title)}/book/${Number(bookId)}`);
  const link = html`<a href="${address}" target="_blank" rel="external noopener">${title}</a>`;
  return html`${recoDescription.split(/\{?BOOK_TITLE\}?/).map((piece, i) => html`${i > 0 && link}${piece}`)}`;
}
