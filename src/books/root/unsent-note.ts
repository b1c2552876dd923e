import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { BOOKS_PREFIX, makeEditBookLink } from '../book-links.ts';

/** Names the books with text that waits on this device, by their ids. Whoever opens one has it saved. */
export function unsentNote(titles: Record<string, string>): Markup {
  const links = Object.entries(titles).map(
    ([id, title]) =>
      html` <a class="ov-route-link" href="${BOOKS_PREFIX}${makeEditBookLink(id, title)}">${title || translate('Book')}</a>`,
  );
  return html`${links.length > 0 && translate('Your latest text waits on this device. Open the book to save it:')}${links}`;
}
