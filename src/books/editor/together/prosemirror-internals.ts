// The parts of ProseMirror that the editor needs, but that the library doesn't declare. Only this file, `undo-history.ts`
// and `step-log.ts` use them. If a new version of the library changes them, `prosemirror-internals.test.ts` fails.

import type { Transaction } from 'prosemirror-state';
import type { Mapping } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';

/**
 * Marks a step as the inverse of another. Positions in content that one removes are then found again when the other
 * restores it.
 */
export function pairSteps(mapping: Mapping, step: number, inverse: number): void {
  (mapping as Mapping & { setMirror(step: number, inverse: number): void }).setMirror(step, inverse);
}

/** What a transaction with others' steps does with the user's steps. The latest of the user's steps has the age 1. */
export interface Received {
  /** The ages of the steps that it reverts first, in this order. Each has the indices of the steps that repeat it. */
  repeated: ReadonlyMap<number, readonly number[]>;
  /** The ages of steps that the user has already reverted, each with that of the reverting step. Both are left out. */
  takenBack?: ReadonlyMap<number, number>;
}

/** Tells the undo history that a transaction contains others' steps. */
export function markReceived(transaction: Transaction, received: Received): Transaction {
  return transaction.setMeta('rebased', received).setMeta('addToHistory', false);
}

/** Undefined if a transaction contains no steps of others. */
export const receivedSteps = (transaction: Transaction): Received | undefined => transaction.getMeta('rebased');

type Internals = EditorView & {
  input: { lastKeyDispatched: boolean; domChangeCount: number };
  domSel: { suppress: boolean; suppressChanges(): void; ignore(): void };
  domObserver: { forceFlush(always: boolean): void };
};

/**
 * Lets the editor take over at once what a key has deleted, or where a tap has put the cursor. Otherwise, it might do so
 * only some frames later. If the text or the selection changed in between, the cursor would jump to another place.
 */
export function readInput(view: EditorView | undefined): void {
  (view as Internals | undefined)?.domObserver.forceFlush(true);
}

/**
 * Lets the editor ask the key map what to do in place of what the browser does. Otherwise it wouldn't, because it has
 * already asked for the key. But most phones' keyboards don't say which key it was. Also ends the effect of `endKey`:
 * otherwise, the cursor would jump back if the next key follows soon.
 */
export function forgetKey(view: EditorView): void {
  const { domSel, input } = view as Internals;
  input.lastKeyDispatched = false;
  domSel.suppress = false;
}

/**
 * Call this when the editor has handled a phone's key in place of the browser. Otherwise, Chrome on Android would move the
 * cursor a moment later, and the library would press Backspace once more if the browser had changed nothing.
 */
export function endKey(view: EditorView): void {
  const { domSel, input } = view as Internals;
  domSel.suppressChanges();
  input.domChangeCount++;
}

/** Lets the editor keep its selection, though the browser's is now another one. */
export function ignoreSelection(view: EditorView): void {
  (view as Internals).domSel.ignore();
}
