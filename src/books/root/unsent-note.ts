import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { BOOKS_PREFIX, makeEditBookLink } from '../book-links.ts';

/**
 * Links to the books that have unsent texts on this device. Opening a book sends its text. `titles` has the books' ids
 * as its keys.
 */
export function unsentNote(titles: Record<string, string>): Markup {
  const links = Object.entries(titles).map(
    ([id, title]) =>
      html` <a class="ov-route-link" href="${BOOKS_PREFIX}${makeEditBookLink(id, title)}">${title || translate('Book')}</a>`,
  );
  return html`${links.length > 0 && translate('Your latest text waits on this device. Open the book to save it:')}${links}`;
}
