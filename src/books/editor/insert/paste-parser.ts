import { Fragment, type Node, type ParseOptions, Slice } from 'prosemirror-model';
import { foreignPictures, isOwn, TidyParser } from '../../../board/annotation/pasted-markup.ts';
import { translate } from '../../../foundation/i18n/translate.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import type { BookSchema } from '../../document/book-schema.ts';
import { copyRules } from '../../document/copied-markup.ts';

/** Reads content that is pasted or dropped into a book. */
export class PasteParser extends TidyParser {
  constructor(schema: BookSchema) {
    super(schema, copyRules(schema));
  }

  override parseSlice(pasted: HTMLElement, options?: ParseOptions): Slice {
    if (isOwn(pasted)) return super.parseSlice(pasted, options);
    if (foreignPictures(pasted).length > 0) {
      snackbar.showLongToast(translate('A picture was left out. Insert it from a file.'));
    }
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
  let words: Node[] = [];
  const endLine = () => {
    const [first] = words;
    if (first) blocks.push(first.type.schema.node('paragraph', null, words));
    words = [];
  };
  for (const node of content.content) {
    if (node.isInline) words.push(node);
    else {
      endLine();
      blocks.push(node);
    }
  }
  endLine();
  return Slice.maxOpen(Fragment.from(blocks));
}
