import { type Watch, whenNear } from '../../foundation/component/lazy.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { loadMarkdown, renderMarkdown } from '../markdown/comment-text.ts';
import { cutText, foldText } from './comment-parts.ts';

/** Formatting more rows than these at once would take noticeably long. */
const ROWS_AT_A_TIME = 60;

/** The text in a comment's card. It is formatted in parts, so that even a very long one doesn't block the page. */
export class CommentBody {
  private readonly _place: HTMLElement;
  private readonly _text: string;
  private _watches: Watch[] = [];

  constructor(place: HTMLElement, text: string) {
    this._place = place;
    this._text = text;
    const [beginning, rest] = foldText(text);
    // The browser's search in the page also finds the hidden rest.
    const more = html`<p class="ov-comment-plain" hidden="until-found">${rest}</p>
      ${ButtonElement.create({ label: translate('Show more') }, 'ov-comment-more-button')}`;
    fill(place, html`${unformatted(beginning)}${rest && more}`);
    place.querySelector('.ov-comment-more-button')?.addEventListener('click', () => this._showAll());
    format(place.firstElementChild);
  }

  destroy(): void {
    for (const watch of this._watches) watch.disconnect();
  }

  /** Shows the whole text. Its later parts are formatted when the reader comes near them. */
  private _showAll(): void {
    const parts = [...cutText(this._text, ROWS_AT_A_TIME)];
    fill(this._place, html`${parts.map(unformatted)}`);
    const [first, ...others] = this._place.children;
    format(first);
    this._watches = others.map((part) => {
      const watch = whenNear(part, '100%', () => {
        watch.disconnect();
        format(part);
      });
      return watch;
    });
    this.focus(); // the button that had the focus is gone
  }

  /** Makes screen readers read the text. */
  focus(): void {
    this._place.tabIndex = -1;
    this._place.focus({ preventScroll: true });
  }
}

const unformatted = (part: string): Markup => html`<p class="ov-comment-plain">${part}</p>`;

/** Replaces the text of a part with the formatted text, as soon as the parser has loaded. */
function format(part: Element | undefined | null): void {
  const replace = () => {
    const formatted = renderMarkdown(part?.textContent ?? '');
    if (formatted) part?.replaceWith(htmlToFragment(formatted));
    return formatted;
  };
  if (!replace()) void loadMarkdown().then(replace);
}
