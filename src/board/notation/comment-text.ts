import { Logger } from '../../foundation/logger.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import type { MarkdownRenderer } from './markdown-renderer.ts';

/** Stand for "#" and "[#]" while the markdown is read: there a number sign would begin a heading. */
const DIAGRAM = '\uE000';
const BRACKETED_DIAGRAM = '\uE001';
/** Stands before a move number meanwhile. A backslash would stay in code and in embedded games. */
const NO_LIST = '\uE002';

/** A move number at the start of a line, which markdown would take for a numbered list. */
const MOVE_NUMBER = /^([ \t]*)(?=\d+\.\s+(?:\.\.|O-O|[KQRBN]?[a-h]?[1-8]?x?[a-h][1-8]))/gm;

/** One line of plain prose, as most comments on moves are: nothing in it can mean anything to the parser. */
const PROSE = /^(?!\d+\.(?: |$))(?:[\p{L}\p{N}]+(?:['-][\p{L}\p{N}]+)*[.,;:!?]?(?: (?=\S)|$))+$/u;

const log = new Logger('move-list-renderer');
let markdown: MarkdownRenderer | undefined;

/**
 * Fetches the markdown parser, which would be a fifth of the app's main script. Until it is there, comments that need it
 * stand as they were typed, in a paragraph of the class `ov-comment-unformatted`. Never fails.
 */
export async function loadMarkdown(): Promise<void> {
  try {
    markdown ??= new (await import('./markdown-renderer.ts')).MarkdownRenderer();
  } catch (error) {
    log.error(error, 'could not load the markdown parser');
  }
}

/** The text of one comment as markup: markdown, figurines, and the `board` wherever a diagram is asked for. */
export function renderText(comment: string, board: () => Markup): Markup {
  const text = comment.trim();
  if (!text) return html``;
  // Reading prose takes the parser ten times as long, and most of the time that opening a game takes.
  if (PROSE.test(text)) return html`<p>${text.replaceAll("'", '’')}</p>\n`;
  if (!markdown) return html`<p class="ov-comment-unformatted">${text}</p>\n`;
  const source = joinChessLines(text)
    .replaceAll('[#]', BRACKETED_DIAGRAM)
    .replace(/(^|\s)#(?!#)/g, `$1${DIAGRAM}`)
    .replace(MOVE_NUMBER, `$1${NO_LIST}`)
    .replaceAll('&mdash;', '—')
    .replace(/&zerowidthspace;/gi, '\u200B');
  const decorate = (escaped: string) =>
    escaped
      .replace(/\\([KQRBNP])/g, '<span class="ov-move-list-comment-figurine">$1</span>')
      .replace(/\s?\uE000|\uE001/g, () => String(board()));
  try {
    const rendered = String(markdown.render(source, { plainText: true, decorate }));
    return trusted(rendered.replaceAll(DIAGRAM, '#').replaceAll(BRACKETED_DIAGRAM, '[#]').replaceAll(NO_LIST, ''));
  } catch (error) {
    log.error(error, 'could not render a comment');
    return html`${text}`;
  }
}

/** Puts each [moves …] and [fen …] form on one line, as markdown wants it. */
function joinChessLines(text: string): string {
  let joined = text;
  for (const tag of ['moves', 'fen']) {
    const end = joined.lastIndexOf(`[/${tag}]`);
    if (end < 0 || !joined.includes('\n')) continue;
    const forms = new RegExp(`\\[${tag}[^]*?\\[/${tag}\\]`, 'g');
    const last = end + tag.length + 3;
    joined = joined.slice(0, last).replace(forms, (form) => form.replace(/[\r\n]+/g, ' ')) + joined.slice(last);
  }
  return joined;
}
