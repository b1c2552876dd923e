import { history } from 'prosemirror-history';
import { Plugin, type StateField, type Transaction } from 'prosemirror-state';
import type { StepMap } from 'prosemirror-transform';

/** The steps that an undo or a redo would revert. The library has this type, but doesn't export it. */
interface Steps {
  /** The same steps, adapted to changes that aren't reverted with them. */
  addMaps(maps: readonly StepMap[]): Steps;
}

interface Past {
  done: Steps;
  undone: Steps;
}

/**
 * The undo history. When a plugin adds a change to an undo, the library registers it only for the redo. The next undo
 * would then delete text in the wrong place. So this registers it for both.
 */
export function ownHistory(): Plugin {
  const { spec } = history();
  const state = spec.state as StateField<Past>;
  const apply: StateField<Past>['apply'] = (transaction, past, before, after) => {
    const next = state.apply(transaction, past, before, after);
    const undo = (transaction.getMeta('appendedTransaction') as Transaction | undefined)?.getMeta('history$');
    if (!undo || !transaction.docChanged) return next;
    const { maps } = transaction.mapping;
    return Object.assign(next, undo.redo ? { undone: past.undone.addMaps(maps) } : { done: past.done.addMaps(maps) });
  };
  return new Plugin({ ...spec, state: { ...state, apply } });
}
