import type { Fragment, Node } from 'prosemirror-model';
import { EditorState, type Transaction } from 'prosemirror-state';
import { stepsBetween } from './document-diff.ts';
import { rebase } from './rebase.ts';
import { repairRebase } from './repair-rebase.ts';
import { UnconfirmedPlugin } from './unconfirmed-steps.ts';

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
  let merged = EditorState.create({ doc: seen, plugins: [UnconfirmedPlugin] });
  const editor = {
    getState: () => merged,
    dispatch: (transaction: Transaction) => {
      merged = merged.apply(transaction);
    },
  };
  const replace = (transaction: Transaction, next: Node) => {
    for (const step of stepsBetween(transaction.doc, next, false)) transaction.step(step);
    return transaction;
  };
  editor.dispatch(replace(merged.tr, seen.copy(content)));
  const result = rebase(merged, UnconfirmedPlugin.getState(merged)?.steps ?? [], stepsBetween(seen, doc));
  editor.dispatch(result.transaction);
  repairRebase(result, editor);
  return replace(tr, merged.doc).setMeta('addToHistory', false).setMeta(NEW_BOOK, true);
}
