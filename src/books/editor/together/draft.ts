/*
 * Keeps a state together with the transactions that led to it from the first one, in the order
 * they were applied.
 */
import type { EditorState, Transaction } from 'prosemirror-state';

/** Applies transactions to a state that isn't shown yet. */
export class Draft {
  readonly transactions: Transaction[] = [];
  private _state: EditorState;

  constructor(state: EditorState) {
    this._state = state;
  }

  getState(): EditorState {
    return this._state;
  }

  dispatch(transaction: Transaction): void {
    const { state, transactions } = this._state.applyTransaction(transaction);
    this._state = state;
    // Plugins can append transactions or filter this one out, so several or none may be added.
    this.transactions.push(...transactions);
  }
}
