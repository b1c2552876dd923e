import type { Fragment, Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { adaptSteps } from './adapt-steps.ts';
import { stepsBetween } from './document-diff.ts';

/** The metadata of transactions by `replaceBook`. */
export const NEW_BOOK = 'new-book';

/**
 * Replaces the content of a book. Keeps what was written since `seen`, because the author hasn't decided about that.
 * Paragraphs that the new content has, too, stay as they are, so others can go on writing in them.
 */
export function replaceBook(
  { tr, doc }: EditorState,
  { content, seen }: { content: Fragment; seen: Node },
): Transaction {
  const replacing = stepsBetween(seen, seen.copy(content), false);
  for (const step of adaptSteps(seen, replacing, stepsBetween(seen, doc))) tr.step(step);
  return tr.setMeta('addToHistory', false).setMeta(NEW_BOOK, true);
}
