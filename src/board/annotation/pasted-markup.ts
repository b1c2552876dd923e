import { DOMParser, type ParseOptions, type Schema, type Slice } from 'prosemirror-model';
import { makeLists } from './pasted-lists.ts';

const BLOCKS = 'p, div, ul, ol, li, h1, h2, h3, h4, h5, h6, pre, blockquote, table, hr';
/** A wide blank between the cells of a table. With an ordinary one, they would read like one sentence. */
const GAP = '\u2003';
/** What office programs add to a text: deleted words, and comments with the links to them. */
const NOTES = 'del, [style*="mso-element:comment-list"], [style*="mso-special-character:comment"], a[href^="#_mso"]';

/** Reads pasted and dropped content. What comes from other programs, it reduces to what our texts can have. */
export class TidyParser extends DOMParser {
  constructor(schema: Schema, rules = DOMParser.fromSchema(schema).rules) {
    super(schema, rules);
  }

  override parseSlice(pasted: HTMLElement, options?: ParseOptions): Slice {
    if (isOwn(pasted)) removeFrame(pasted);
    else tidy(pasted);
    return super.parseSlice(pasted, options);
  }
}

/** Whether content was copied in an editor like ours. */
export const isOwn = (pasted: Element) => pasted.querySelector('[data-pm-slice]') !== null;

/** Removes the line breaks that Windows adds around copied elements. */
function removeFrame(pasted: HTMLElement): void {
  for (const node of [...pasted.childNodes]) {
    if (node.nodeType === Node.TEXT_NODE && /^\n+$/.test(node.textContent ?? '')) node.remove();
  }
}

function tidy(pasted: HTMLElement): void {
  for (const element of pasted.querySelectorAll<HTMLElement>('[style]')) element.style.removeProperty('font-size');
  for (const note of pasted.querySelectorAll(NOTES)) note.remove();
  // Links to a place in the same document, or to a file, lead nowhere from here.
  for (const link of pasted.querySelectorAll('a:not([href^="http" i], [href^="mailto:" i])')) {
    link.replaceWith(...link.childNodes);
  }
  // From the innermost table to the outermost.
  for (const table of [...pasted.querySelectorAll('table')].reverse()) table.replaceWith(...linesOf(table));
  makeLists(pasted);
  removeBreaks(pasted);
  for (const picture of foreignPictures(pasted)) picture.remove();
}

/** The pictures that aren't on the web. One inside the text would be sent to all authors again and again. */
export const foreignPictures = (pasted: Element) =>
  [...pasted.querySelectorAll('img')].filter((image) => !/^https?:/i.test(image.getAttribute('src') ?? ''));

/**
 * Converts a table into a line for each row. If a cell has several lines, the table was only used for layout: then each
 * cell gets a line.
 */
function linesOf(table: HTMLTableElement): Element[] {
  const rows = [...table.rows].map(({ cells }) => [...cells]);
  const isPlain = rows.flat().every((cell) => cell.querySelectorAll(BLOCKS).length <= 1);
  const lines: Element[][] = isPlain ? rows : rows.flat().map((cell) => [cell]);
  return [...(table.caption ? [[table.caption]] : []), ...lines].map((cells) => {
    const line = document.createElement(isPlain ? 'p' : 'div');
    for (const [i, cell] of cells.entries()) {
      if (isPlain) for (const block of cell.querySelectorAll(BLOCKS)) block.replaceWith(...block.childNodes);
      line.append(...(i > 0 ? [GAP] : []), ...cell.childNodes);
    }
    return line;
  });
}

/** Removes line breaks at the end of a line. Those that are a line of their own become empty paragraphs. */
function removeBreaks(pasted: HTMLElement): void {
  const neighbour = (node: Node, side: 'previousSibling' | 'nextSibling'): Node | null => {
    const next = node[side];
    return next?.nodeType === Node.TEXT_NODE && !next.textContent?.trim() ? neighbour(next, side) : next;
  };
  const isBlock = (node: Node | null) => node instanceof Element && node.matches(BLOCKS);
  for (const br of pasted.querySelectorAll('br')) {
    const [before, after] = [neighbour(br, 'previousSibling'), neighbour(br, 'nextSibling')];
    if (!isBlock(after ?? br.parentElement)) continue;
    if (isBlock(before ?? br.parentElement) && (before || after)) br.replaceWith(document.createElement('p'));
    else br.remove();
  }
}
