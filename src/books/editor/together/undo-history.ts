// The undo history. It is the library's, except for what happens to its steps when others' steps arrive, or when a plugin
// adds a change to an undo. For that, it uses parts that the library doesn't declare.

import { history } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { Plugin, type SelectionBookmark, type StateField, type Transaction } from 'prosemirror-state';
import type { Step, StepMap } from 'prosemirror-transform';

/** A step that an undo or a redo would revert, or only the map of another step. */
interface PastStep {
  map: StepMap;
  step?: Step | undefined;
  /** The selection from before. Only the first step of each change has it. */
  selection?: SelectionBookmark | undefined;
  /** How many steps before this one its inverse is. Positions in what that one has removed are then found again. */
  mirrorOffset?: number | undefined;
}

/** The steps that an undo or a redo would revert. */
interface Steps {
  items: {
    length: number;
    slice(from: number, to?: number): Steps['items'];
    append(items: PastStep[]): Steps['items'];
    forEach(use: (item: PastStep) => void, from?: number): void;
  };
  /** The number of changes, each of which may have several steps. */
  eventCount: number;
  /** The same steps, adapted to changes that aren't reverted with them. */
  addMaps(maps: readonly StepMap[]): Steps;
  /** Adds steps to the latest change, or begins a new one if there is a selection. */
  addTransform(tr: Transaction, selection: SelectionBookmark | undefined, limits: object, keepsSteps: boolean): Steps;
  rebased(tr: Transaction, count: number): Steps;
  emptyItemCount(): number;
  /** Adapts the oldest `count` steps to the maps among them, which then go. */
  compress(count: number): Steps;
}

interface Past {
  done: Steps;
  undone: Steps;
}

const MAX_MAPS = 500;
const MAX_CHANGES = 100;

/** The transaction to which a plugin has added another one, or that one itself. */
export const changeOf = (transaction: Transaction): Transaction =>
  transaction.getMeta('appendedTransaction') ?? transaction;

export const isUndo = (transaction: Transaction): boolean => transaction.getMeta('history$')?.redo === false;

/**
 * Lets an undo revert a transaction together with `earlier`, which must be the latest one of the user. If that was an undo,
 * a redo reverts both. `isLeft` says whether the history still has steps of `earlier`.
 */
export function undoWith(transaction: Transaction, earlier: Transaction, isLeft: boolean): Transaction {
  return transaction.setMeta('appendedTransaction', earlier).setMeta('beginsChange', !isLeft);
}

const copyOf = <T extends object>(original: T, changes: Partial<T>): T =>
  Object.assign(Object.create(Object.getPrototypeOf(original)), original, changes);

/** Whether a step inserts anything. */
function inserts(map: StepMap): boolean {
  let isFound = false;
  map.forEach((_from, _to, from, to) => {
    isFound ||= from < to;
  });
  return isFound;
}

/**
 * The first step of a change may not fit any more. The next one then gets its selection: otherwise, the rest of the change
 * could no longer be undone, or only with the change before.
 */
function passOnSelections(steps: PastStep[], fits: (index: number) => boolean): void {
  for (const [i, item] of steps.entries()) {
    if (!item.selection || (item.step && fits(i))) continue;
    steps[i] = copyOf(item, { selection: undefined });
    const next = steps[i + 1];
    if (next && !next.selection) steps[i + 1] = copyOf(next, { selection: item.selection.map(item.map) });
  }
}

/**
 * Adapts past steps to a transaction with others' steps. This has first reverted the latest `count` steps of the user, and
 * in the end repeated those that still fit, which take the place of the old ones. Steps that the user had reverted before
 * are not repeated. But an undo or a redo may need them, so they stay, followed by all maps of the transaction. Only those
 * after a repeated one go, because the order would change.
 */
function rebase(past: Steps, { mapping, steps, docs }: Transaction, count: number): Steps {
  if (past.eventCount === 0) return past;
  const start = Math.max(0, past.items.length - count);
  const latest: PastStep[] = [];
  past.items.forEach((item) => void latest.push(item), start);
  const { length } = latest;
  const mirrors = mapping.maps.map((_, at) => mapping.getMirror(at));
  /** The index in the transaction of what repeats a step, or of what reverts its inverse if the user had reverted it. */
  const mirrorOf = (i: number) => mirrors[length - 1 - i] ?? -1;
  const isRepeated = (i: number) => mirrorOf(i) >= count;
  const firstRepeated = latest.findIndex(({ step }, i) => step && isRepeated(i));
  const isKept = (i: number) => mirrorOf(i) >= 0 && !isRepeated(i) && (firstRepeated < 0 || i < firstRepeated);
  passOnSelections(latest, (i) => isRepeated(i) || isKept(i));
  const keepsOld = latest.some(({ step, mirrorOffset = Infinity }, i) =>
    isRepeated(i) ? mirrorOffset <= i : step && isKept(i),
  );
  const asMap = { step: undefined, selection: undefined };
  const old = keepsOld ? latest.map((item, i) => (isKept(i) ? item : copyOf(item, asMap))) : [];
  const first = keepsOld ? 0 : length;
  /** Add this to an index in the transaction to get the place in the history. */
  const shift = start + old.length - first;
  const added = mapping.maps.slice(first).map((map, n) => {
    const at = first + n;
    const mirror = mirrors[at] ?? Infinity;
    const i = length - 1 - mirror;
    const item = at >= count ? latest[i] : undefined;
    /** The place of the step that has removed what this one restores. */
    let inverse: number | undefined;
    if (!keepsOld) inverse = item?.mirrorOffset && start + i - item.mirrorOffset;
    else if (mirror < at && inserts(map)) inverse = shift + mirror;
    else if (mirror >= count && at < length && inserts(map)) inverse = start + length - 1 - at;
    return copyOf(latest[0] as PastStep, {
      map,
      step: item?.step && steps[at]?.invert(docs[at] as Node),
      selection: item?.selection?.map(mapping.slice(mirror + 1, at)),
      mirrorOffset: inverse === undefined ? undefined : shift + at - inverse,
    });
  });
  const items = past.items.slice(0, start).append([...old, ...added]);
  let eventCount = 0;
  items.forEach(({ selection }) => void (selection && eventCount++));
  const next = copyOf(past, { items, eventCount });
  if (next.emptyItemCount() <= MAX_MAPS) return next;
  const repeated = mirrors.filter((mirror, at) => at >= count && mirror !== undefined).length;
  const older = items.length - repeated;
  const newest = added.slice(added.length - repeated).map((item) => copyOf(item, { mirrorOffset: undefined }));
  return copyOf(next, { items: items.slice(0, older).append(newest) }).compress(older);
}

/** Makes the library call our `rebase` in place of its own. */
const withRebase = (past: Steps) => copyOf(past, { rebased: (tr, count) => rebase(past, tr, count) });

export function undoHistory(): Plugin {
  const { spec } = history({ depth: MAX_CHANGES });
  const state = spec.state as StateField<Past>;
  const apply: StateField<Past>['apply'] = (transaction, past, before, after) => {
    const { done, undone } = past;
    const ready = transaction.getMeta('rebased')
      ? copyOf(past, { done: withRebase(done), undone: withRebase(undone) })
      : past;
    const next = state.apply(transaction, ready, before, after);
    const undo = (transaction.getMeta('appendedTransaction') as Transaction | undefined)?.getMeta('history$');
    if (!undo || !transaction.docChanged) return next;
    // When a plugin adds a change to an undo, the library registers it only for the redo. The next undo would then delete
    // text in the wrong place.
    const { maps } = transaction.mapping;
    const selection = transaction.getMeta('beginsChange') ? before.selection.getBookmark() : undefined;
    const add = (steps: Steps) => steps.addTransform(transaction, selection, { depth: MAX_CHANGES }, true);
    const now = undo.redo
      ? { done: add(done), undone: undone.addMaps(maps) }
      : { done: done.addMaps(maps), undone: add(undone) };
    return Object.assign(next, now);
  };
  return new Plugin({ ...spec, state: { ...state, apply } });
}
