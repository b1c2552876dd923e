import { DOMParser, Fragment, type Node, type ParseOptions, Slice } from 'prosemirror-model';
import { translate } from '../../../foundation/i18n/translate.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import type { BookSchema } from '../../document/book-schema.ts';
import { copyRules } from '../../document/copied-markup.ts';

const BLOCKS = 'p, div, li, h1, h2, h3, h4, h5, h6, pre, blockquote, table';
/** A wide blank between the cells of a table. With an ordinary one, they would read like one sentence. */
const GAP = '\u2003';

/** Reads pasted and dropped content. If it comes from other pages or programs, removes their formatting. */
export class PasteParser extends DOMParser {
  constructor(schema: BookSchema) {
    super(schema, copyRules(schema));
  }

  override parseSlice(pasted: HTMLElement, options?: ParseOptions): Slice {
    if (pasted.querySelector('[data-pm-slice]')) return super.parseSlice(pasted, options);
    clean(pasted);
    // If the library knew that the cursor is in the title of a game, it would make each line a board without moves.
    return withParagraphs(super.parseSlice(pasted, { ...options, context: undefined }));
  }
}

/**
 * Puts words that are in no paragraph into one of their own. Beside paragraphs, they couldn't be pasted into a title. In
 * place of a selected problem, the library would make a problem with them as its moves.
 */
function withParagraphs({ content }: Slice): Slice {
  const blocks: Node[] = [];
  for (const [i, node] of content.content.entries()) {
    const words = node.isInline && content.maybeChild(i - 1)?.isInline ? blocks.pop()?.content : undefined;
    blocks.push(
      node.isInline ? node.type.schema.node('paragraph', null, (words ?? Fragment.empty).addToEnd(node)) : node,
    );
  }
  return Slice.maxOpen(Fragment.from(blocks));
}

function clean(pasted: HTMLElement): void {
  for (const element of pasted.querySelectorAll<HTMLElement>('[style]')) element.style.removeProperty('font-size');
  // From the innermost table to the outermost.
  for (const table of [...pasted.querySelectorAll('table')].reverse()) table.replaceWith(...linesOf(table));
  // Removes pictures that aren't on the web. One inside the text would be sent to all authors again and again.
  const isForeign = (image: Element) => !/^https?:/i.test(image.getAttribute('src') ?? '');
  const pictures = [...pasted.querySelectorAll('img')].filter(isForeign);
  for (const picture of pictures) picture.remove();
  if (pictures.length > 0) {
    snackbar.showLongToast(translate('A picture was left out. Insert it from a file.'));
  }
}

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
