import type { Fragment, Node } from 'prosemirror-model';
import { EditorState, type Transaction } from 'prosemirror-state';
import { stepsBetween } from './document-diff.ts';
import { addedBy } from './ranges.ts';
import { restoreText } from './restore-text.ts';

/** A new content for a book, and the version that its author has seen. */
export interface NewBook {
  content: Fragment;
  seen: Node;
}

/** The metadata of transactions by `replaceBook`: their `NewBook`, because they may have to be made again. */
export const NEW_BOOK = 'new-book';

/**
 * Replaces the content of a book. Keeps what was written since `seen`, because the author hasn't decided about that.
 */
export function replaceBook({ tr, doc }: EditorState, { content, seen }: NewBook): Transaction {
  tr.replaceWith(0, doc.content.size, content).setMeta('addToHistory', false).setMeta(NEW_BOOK, { content, seen });
  const { tr: mended } = EditorState.create({ doc: tr.doc });
  const ranges = addedBy(stepsBetween(seen, doc).map((step) => step.getMap()));
  restoreText(mended, { doc, ranges, toResult: tr.mapping }, seen);
  // All in one transaction, so that others get the new book and the kept text together.
  for (const step of mended.steps) tr.step(step);
  return tr;
}
