import { DOMParser, Fragment, type ParseRule } from 'prosemirror-model';
import { BLOCKS, isBlock } from './block-kinds.ts';
import type { BookSchema } from './book-schema.ts';

/** An element that shows moves of a book in place of their text. */
interface ShownMoves extends HTMLElement {
  bookPgn?: string;
}

/**
 * The rules for reading what was copied from a book. Unlike those of the schema, they keep the settings of problems, games
 * and variations, but not their ids: the copies may go into another book.
 */
export const copyRules = (schema: BookSchema): ParseRule[] =>
  DOMParser.fromSchema(schema).rules.map((rule) => {
    const name = rule.tag === undefined ? '' : (rule.node ?? '');
    if (rule.tag === undefined) return rule;
    if (name === 'move_list') return { ...rule, getContent: readMoves };
    if (!isBlock(name)) return rule;
    const settings = Object.entries(BLOCKS[name].attributes).filter(([key]) => key !== 'data-uuid');
    const getAttrs = (element: HTMLElement) =>
      Object.fromEntries(settings.map(([key, value]) => [key, readSetting(element.getAttribute(key), value)]));
    return { ...rule, getAttrs };
  });

/** Reads the moves of a list in the reader, or of a copied one, whose text is only for other programs. */
function readMoves(moves: Node, schema: BookSchema): Fragment {
  const { bookPgn, dataset, textContent } = moves as ShownMoves;
  const pgn = bookPgn || dataset.pgn || textContent;
  return pgn ? Fragment.from(schema.text(pgn)) : Fragment.empty;
}

/** Returns a setting with the type that it has in a document. */
function readSetting(text: string | null, preset: unknown): unknown {
  if (text === null) return preset;
  if (text === 'true' || text === 'false') return text === 'true';
  return typeof preset === 'number' ? Number(text) : text;
}
