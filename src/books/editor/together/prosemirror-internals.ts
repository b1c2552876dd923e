// The parts of ProseMirror that the editor needs, but that the library doesn't declare. No other file uses them. If a
// new version of the library changes them, `prosemirror-internals.test.ts` fails.

import { history } from 'prosemirror-history';
import { Plugin, type SelectionBookmark, type StateField, type Transaction } from 'prosemirror-state';
import type { Mapping, Step, StepMap } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';

/**
 * For the description of a plugin. Makes the undo history keep each step as it is. Otherwise it would merge steps, and
 * couldn't find them again in a rebase.
 */
export const KEEPS_STEPS = { historyPreserveItems: true };

/**
 * Marks a step as the inverse of another. Positions in content that one removes are then found again when the other
 * restores it.
 */
export function pairSteps(mapping: Mapping, step: number, inverse: number): void {
  (mapping as Mapping & { setMirror(step: number, inverse: number): void }).setMirror(step, inverse);
}

/**
 * Tells the undo history that a transaction contains others' steps. Before these, it must revert the latest `count`
 * steps of the user, and after them repeat those that still fit.
 */
export function markReceived(transaction: Transaction, count: number): Transaction {
  return transaction.setMeta('rebased', count).setMeta('addToHistory', false);
}

/** Whether a transaction contains others' steps. */
export const isReceived = (transaction: Transaction) => transaction.getMeta('rebased') !== undefined;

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

/** Whether a transaction repeats what the user has undone. */
export const isRedo = (transaction: Transaction) => Boolean(transaction.getMeta('history$')?.redo);

/** A step that an undo or a redo would revert. The first one of each has the selection from before. */
interface PastStep {
  map: StepMap;
  step?: Step;
  selection?: SelectionBookmark | undefined;
}

/** Lets an undo revert a transaction together with `earlier`, which must be the latest one of the user. */
export function undoWith(transaction: Transaction, earlier: Transaction): Transaction {
  return transaction.setMeta('appendedTransaction', earlier);
}

/** The steps that an undo or a redo would revert. */
interface Steps {
  items: {
    length: number;
    slice(from: number, to?: number): Steps['items'];
    append(items: PastStep[]): Steps['items'];
    forEach(use: (item: PastStep) => void, from: number): void;
  };
  /** The same steps, adapted to changes that aren't reverted with them. */
  addMaps(maps: readonly StepMap[]): Steps;
}

interface Past {
  done: Steps;
  undone: Steps;
}

/**
 * Prepares past steps for a transaction with others' steps. The first step of a change may not fit any more. The next one
 * then gets its selection: otherwise, the rest of the change could no longer be undone, or only with the change before.
 */
function passOnSelections(past: Steps, { mapping }: Transaction, count: number): Steps {
  const start = Math.max(0, past.items.length - count);
  const latest: PastStep[] = [];
  past.items.forEach((item) => void latest.push(item), start);
  for (const [i, { step, map, selection }] of latest.entries()) {
    const next = latest[i + 1];
    const fits = step && mapping.getMirror(latest.length - 1 - i) !== undefined;
    if (!selection || fits || !next || next.selection) continue;
    latest[i] = { ...latest[i], map, selection: undefined };
    latest[i + 1] = { ...next, selection: selection.map(map) };
  }
  const items = past.items.slice(0, start).append(latest);
  return Object.assign(Object.create(Object.getPrototypeOf(past)), past, { items });
}

/**
 * The undo history. When a plugin adds a change to an undo, the library registers it only for the redo. The next undo
 * would then delete text in the wrong place. So this registers it for both.
 */
export function undoHistory(): Plugin {
  const { spec } = history();
  const state = spec.state as StateField<Past>;
  const apply: StateField<Past>['apply'] = (transaction, past, before, after) => {
    const count = transaction.getMeta('rebased');
    const prepare = (steps: Steps) => passOnSelections(steps, transaction, count);
    const prepared = count ? { ...past, done: prepare(past.done), undone: prepare(past.undone) } : past;
    const next = state.apply(transaction, prepared, before, after);
    const undo = (transaction.getMeta('appendedTransaction') as Transaction | undefined)?.getMeta('history$');
    if (!undo || !transaction.docChanged) return next;
    const { maps } = transaction.mapping;
    return Object.assign(next, undo.redo ? { undone: past.undone.addMaps(maps) } : { done: past.done.addMaps(maps) });
  };
  return new Plugin({ ...spec, state: { ...state, apply } });
}
