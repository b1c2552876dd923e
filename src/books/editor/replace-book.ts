import type { Fragment, Node } from 'prosemirror-model';
import { EditorState, type Transaction } from 'prosemirror-state';
import { stepsBetween } from './document-diff.ts';
import { keepText } from './keep-text.ts';
import { addedBy } from './ranges.ts';

/**
 * Replaces the content of a book. Keeps what was written since the version that the author has `seen`, because the
 * author hasn't decided about that.
 */
export function replaceBook({ tr, doc }: EditorState, content: Fragment, seen: Node): Transaction {
  tr.replaceWith(0, doc.content.size, content).setMeta('addToHistory', false);
  const { tr: mended } = EditorState.create({ doc: tr.doc });
  const kept = addedBy(stepsBetween(seen, doc).map((step) => step.getMap()));
  keepText(mended, { doc, toResult: tr.mapping, kept, base: seen });
  // All in one transaction, so that others get the new book and the kept text together.
  for (const step of mended.steps) tr.step(step);
  return tr;
}
