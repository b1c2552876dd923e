import { history } from 'prosemirror-history';
import { Plugin, type StateField, type Transaction } from 'prosemirror-state';

/** The steps that an undo and a redo would take back, as the library keeps them. */
interface Past {
  done: object;
  undone: object;
}

/**
 * What an author can undo and redo. When a plugin adds a change to an undo, the library notes it only for the redo. The
 * next undo would then look for its words in the wrong place, and take out others.
 */
export function ownHistory(): Plugin {
  const { spec } = history();
  const state = spec.state as StateField<Past>;
  const apply: StateField<Past>['apply'] = (transaction, past, before, after) => {
    const next = state.apply(transaction, past, before, after);
    const undo = (transaction.getMeta('appendedTransaction') as Transaction | undefined)?.getMeta('history$');
    if (!undo || !transaction.docChanged) return next;
    const getMeta = (name: string) => (name === 'addToHistory' ? false : undefined);
    const { done, undone } = state.apply(
      Object.create(transaction, { getMeta: { value: getMeta } }),
      past,
      before,
      after,
    );
    return Object.assign(next, undo.redo ? { undone } : { done });
  };
  return new Plugin({ ...spec, state: { ...state, apply } });
}
