import { Logger } from '../../foundation/logger.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import type { MarkdownRenderer } from './markdown-renderer.ts';

/** Stand for "#" and "[#]" while the markdown is read: there a number sign would begin a heading. */
const DIAGRAM = '\uE000';
const BRACKETED_DIAGRAM = '\uE001';

/** One line of plain prose, as most comments on moves are: nothing in it can mean anything to the parser. */
const PROSE = /^(?!\d+\.(?: |$))(?:[\p{L}\p{N}]+(?:['-][\p{L}\p{N}]+)*[.,;:!?]?(?: (?=\S)|$))+$/u;

const log = new Logger('move-list-renderer');
let markdown: MarkdownRenderer | undefined;
let loading: Promise<void> | undefined;
let announce: () => void;

/**
 * Resolves when the markdown parser is there. Until then, comments that need it have only their boards and figurines,
 * in a paragraph of the class `ov-comment-unformatted`.
 */
export const markdownArrived = new Promise<void>((resolve) => {
  announce = resolve;
});

/** Fetches the markdown parser, which would be a fifth of the app's main script. After a failure the next call tries again. */
export function loadMarkdown(): Promise<void> {
  loading ??= import('./markdown-renderer.ts')
    .then(({ MarkdownRenderer }) => {
      markdown = new MarkdownRenderer();
      announce();
    })
    .catch((error) => {
      loading = undefined;
      log.error(error, 'could not load the markdown parser');
    });
  return loading;
}

/** A text of a user's own as markup; nothing until the parser has been loaded. */
export function renderMarkdown(text: string): Markup | undefined {
  try {
    return markdown?.render(text);
  } catch (error) {
    log.error(error, 'could not render a text');
    return undefined;
  }
}

/** The text of one comment as markup: markdown, figurines, and the `board`, if any, where a diagram is asked for. */
export function renderText(comment: string, board: () => Markup | undefined): Markup {
  const text = comment.trim();
  if (!text) return html``;
  // Reading prose takes the parser ten times as long, and most of the time that opening a game takes.
  if (PROSE.test(text)) return html`<p>${text.replaceAll("'", '’')}</p>\n`;
  const source = joinChessLines(text)
    .replaceAll('[#]', BRACKETED_DIAGRAM)
    .replace(/(^|\s)#(?!#)/g, `$1${DIAGRAM}`)
    .replaceAll('&mdash;', '—')
    .replace(/&zerowidthspace;/gi, '\u200B');
  const decorate = (escaped: string) =>
    escaped
      .replace(/\\([KQRBNP])/g, '<span class="ov-move-list-comment-figurine">$1</span>')
      .replace(/\s?\uE000|\uE001/g, (sign) => String(board() ?? sign));
  if (!markdown) {
    void loadMarkdown();
    return withSigns(`<p class="ov-comment-unformatted">${decorate(String(html`${source}`))}</p>\n`);
  }
  try {
    return withSigns(String(markdown.render(source, { plainText: true, decorate })));
  } catch (error) {
    log.error(error, 'could not render a comment');
    return html`${text}`;
  }
}

/** Puts back the number signs that became no board: those in code, in titles and in embedded games. */
function withSigns(markup: string): Markup {
  return trusted(markup.replaceAll(DIAGRAM, '#').replaceAll(BRACKETED_DIAGRAM, '[#]'));
}

/** Puts each [moves …] and [fen …] form on one line, as markdown wants it. `joint` replaces its line breaks. */
export function joinChessLines(text: string, joint = ' '): string {
  let joined = text;
  for (const tag of ['moves', 'fen']) {
    const end = joined.lastIndexOf(`[/${tag}]`);
    if (end < 0 || !joined.includes('\n')) continue;
    const forms = new RegExp(`\\[${tag}[^]*?\\[/${tag}\\]`, 'g');
    const last = end + tag.length + 3;
    joined = joined.slice(0, last).replace(forms, (form) => form.replace(/[\r\n]+/g, joint)) + joined.slice(last);
  }
  return joined;
}
