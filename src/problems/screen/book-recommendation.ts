import { fill, html, type Markup } from '../../foundation/markup.ts';
import { tell } from '../../foundation/net/ask.ts';
import { onWebSite } from '../../foundation/net/web-site.ts';
import { slugify } from '../../foundation/util/text.ts';
import { TACTICS } from '../problem-kinds.ts';
import { problemMessages } from '../problem-messages.ts';
import type { RecommendedBook } from '../records.ts';
import type { ScreenContext } from './screen-context.ts';

/** The start dialog has this class while it expects a book, or shows one. */
export const USING_RECOMMENDATION = 'ov-using-problem-reco';

/** Asks for a book, if the screen has room for one and the user wants that. Says whether it has asked. */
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
  return html`<span class="material-icons" aria-hidden="true">menu_book</span><span>${recommendationText(book)}</span>`;
}

/** What the service says of a book, with a link to it. */
export function recommendationText({ recoDescription, title, bookId }: RecommendedBook): Markup {
  const address = onWebSite(`/chess-books/${slugify(title)}/book/${Number(bookId)}`);
  const link = html`<a href="${address}" target="_blank" rel="external noopener">${title}</a>`;
  return html`${recoDescription.split(/\{?BOOK_TITLE\}?/).map((piece, i) => html`${i > 0 && link}${piece}`)}`;
}
