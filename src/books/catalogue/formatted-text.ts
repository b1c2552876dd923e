import '../../board/markdown/markdown-renderer.ts'; // `loadMarkdown` would only request it now
import { cutText } from '../../board/comments/comment-parts.ts';
import { loadMarkdown, renderMarkdown } from '../../board/markdown/comment-text.ts';
import { destroyEmbedded } from '../../board/notation/move-nodes.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';

/** A long text is shown in parts of about this many rows on a phone. Each tap on "Show more" adds one. */
const ROWS_PER_PART = 75;

/** Loads the parser. Resolves with the function that shows a formatted text. */
export const loadFormatter = () => loadMarkdown().then(() => showFormatted);

/** Shows a Markdown text with its boards, a long one in parts. */
function showFormatted(place: Element, text: string): void {
  const parts = [...cutText(text, ROWS_PER_PART)];
  let count = 1;
  const show = () => {
    const shown = parts.slice(0, count).join('');
    const more = count < parts.length && ButtonElement.create({ label: translate('Show more') }, 'ov-show-more');
    destroyEmbedded(place);
    fill(place, html`${renderMarkdown(shown) ?? shown}${more}`);
    place.querySelector(':scope > .ov-show-more')?.addEventListener('click', () => {
      count++;
      show();
    });
  };
  show();
}
