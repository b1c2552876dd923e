import { Logger } from '../../foundation/logger.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import { keepLoading } from '../../foundation/util/keep-loading.ts';
import type { MarkdownRenderer } from './markdown-renderer.ts';

/** These stand for "#" and "[#]" while the Markdown is read, because a number sign would begin a heading. */
const DIAGRAM = '\uE000';
const BRACKETED_DIAGRAM = '\uE001';

/** One line of prose without any Markdown, as most comments on moves are. */
const PROSE = /^(?!\d+\.(?: |$))(?:[\p{L}\p{N}]+(?:['-][\p{L}\p{N}]+)*[.,;:!?]?(?: (?=\S)|$))+$/u;

const log = new Logger('move-list-renderer');
let markdown: MarkdownRenderer | undefined;
let isLoading = false;
let announce: () => void;

/**
 * Resolves when the Markdown parser has loaded. Until then, comments that need it have only their boards and figurines,
 * in a paragraph of the class `ov-comment-unformatted`.
 */
export const markdownArrived = new Promise<void>((resolve) => {
  announce = resolve;
});

/**
 * Loads the Markdown parser, and resolves when it is there. It isn't in the app's main script, because it would be a fifth
 * of it. After a failure, tries again by itself: the reader of a game or a discussion may not ask again.
 */
export function loadMarkdown(): Promise<void> {
  if (!isLoading) void load();
  return markdownArrived;
}

async function load(): Promise<void> {
  isLoading = true;
  const code = await keepLoading(() => import('./markdown-renderer.ts'));
  if (code) markdown = new code.MarkdownRenderer();
  announce();
}

/** Renders a user's text. Undefined until the parser has loaded, or if it fails. */
export function renderMarkdown(text: string): Markup | undefined {
  try {
    return markdown?.render(text);
  } catch (error) {
    log.error(error, 'could not render a text');
    return undefined;
  }
}

/** Renders the text of one comment, with Markdown and figurines. Where the text asks for a diagram, calls `board`. */
export function renderText(comment: string, board: () => Markup | undefined): Markup {
  const text = comment.trim();
  if (!text) return html``;
  // For plain prose, the parser takes ten times as long. That would be most of the time that it takes to open a game.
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

/** Restores the number signs that haven't become boards: those in code, in titles and in embedded games. */
function withSigns(markup: string): Markup {
  return trusted(markup.replaceAll(DIAGRAM, '#').replaceAll(BRACKETED_DIAGRAM, '[#]'));
}

/** Puts each [moves …] and [fen …] block on one line, as the parser needs it. `joint` replaces the line breaks. */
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
