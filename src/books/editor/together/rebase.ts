import type { Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { type Mappable, Mapping, ReplaceAroundStep, ReplaceStep, type Step, Transform } from 'prosemirror-transform';
import { markReceived, pairSteps } from './prosemirror-internals.ts';
import { addedBy, holdsText, moved, type Range, type Written } from './ranges.ts';
import { NEW_BOOK, type NewBook } from './replace-book.ts';
import { cursorAfter } from './restore-text.ts';
import type { OwnStep } from './unconfirmed-steps.ts';
import { OthersTextPlugin } from './undo-guard.ts';

/**
 * Whether a step replaces the whole book. If only the beginning is deleted, its step starts there, too, but its slice is
 * open at the end.
 */
const bringsNewBook = (step: Step) =>
  step instanceof ReplaceStep && step.from === 0 && step.to > 0 && step.slice.openEnd === 0;

/** The result of applying our unconfirmed steps again, on top of others' steps. */
export interface Rebase {
  transaction: Transaction;
  /** Those of our steps that could be applied again. */
  unconfirmed: OwnStep[];
  /** The document before the steps of both sides. */
  base: Node;
  ours: Written;
  theirs: Written;
  /** These map positions from `ours` to the other documents. */
  toBase: Mappable;
  toTheirs: Mappable;
  /**
   * The ranges that we had deleted, but that are still there: others have just written in them, or our step doesn't fit
   * any more. `kept` is what was written since.
   */
  halfDeleted: { range: Range; kept: Range[] }[];
  /** Which side has replaced the whole book last. */
  newBookOf: 'us' | 'them' | undefined;
  /** Set if our latest change was made by `replaceBook`. It isn't in the result: make it again, from the new text. */
  newBook: NewBook | undefined;
}

/** Applies others' steps before our own unconfirmed ones, and adapts ours to them. */
export function rebase(state: EditorState, all: readonly OwnStep[], received: readonly Step[]): Rebase {
  const newBookAt = findNewBook(all);
  const own = withoutUndone(all.slice(0, newBookAt));
  const { tr, selection } = state;
  for (const { inverted } of [...all].reverse()) tr.step(inverted);
  const base = tr.doc;
  const ours = [...tr.docs, base][all.length - newBookAt] as Node;
  const others = withoutUndone(withInverses(base, received)).map(({ step }) => step);
  for (const step of others) tr.step(step);
  const theirs = tr.doc;
  const undoing = own.map(({ inverted }) => inverted).reverse();
  const mapping = new Mapping([...undoing, ...others].map((step) => step.getMap()));
  const both = own.length + others.length;
  let theirText = addedBy(mapping.maps.slice(own.length));
  const halfDeleted: { range: Range; count: number }[] = [];
  const unconfirmed: OwnStep[] = [];
  for (const [i, edit] of own.entries()) {
    const undone = own.length - 1 - i;
    const way = mapping.slice(undone + 1);
    const rest = moved(deletedBy(edit.step), way);
    const isWrittenIn = rest.some((range) => theirText.some((text) => holdsText(tr.doc, text, range)));
    const step = adapt(edit.step, way, tr.doc, rest, isWrittenIn);
    const isApplied = step !== null && !tr.maybeStep(step).failed;
    if (isWrittenIn || !isApplied) halfDeleted.push(...rest.map((range) => ({ range, count: mapping.maps.length })));
    if (!isApplied) continue;
    mapping.appendMap(step.getMap(), undone);
    pairSteps(tr.mapping, all.length - 1 - all.indexOf(edit), tr.steps.length - 1);
    theirText = moved(theirText, step.getMap());
    unconfirmed.push({ step, inverted: step.invert(tr.docs.at(-1) as Node), origin: edit.origin });
  }
  if (newBookAt === all.length) tr.setSelection(cursorAfter(selection, tr.doc, mapping));
  const isOurBook = own.some(({ step }) => bringsNewBook(step));
  // If both sides have replaced the book, ours wins. Of theirs, only what they have written since then is kept.
  const theirNewBookAt = others.map(bringsNewBook).lastIndexOf(true);
  const writtenSince = addedBy(mapping.maps.slice(own.length + theirNewBookAt + 1, both));
  return {
    transaction: markReceived(tr, all.length).setMeta(OthersTextPlugin, theirText),
    unconfirmed,
    base,
    ours: {
      doc: ours,
      ranges: addedBy(own.map(({ step }) => step.getMap())),
      toResult: mapping,
      cursor: newBookAt === all.length ? selection.head : undefined,
    },
    theirs: { doc: theirs, ranges: writtenSince, toResult: mapping.slice(both) },
    toBase: mapping.slice(0, own.length),
    toTheirs: mapping.slice(0, both),
    halfDeleted: halfDeleted.flatMap(({ range, count }) => {
      const kept = [...theirText, ...addedBy(mapping.maps.slice(count))];
      return moved([range], mapping.slice(count)).map((now) => ({ range: now, kept }));
    }),
    newBookOf: isOurBook ? 'us' : theirNewBookAt >= 0 ? 'them' : undefined,
    newBook: all[newBookAt]?.origin.getMeta(NEW_BOOK),
  };
}

/**
 * Adapts a step of ours to others' steps. `rest` is what is left for it to delete. If others have written there, the step
 * may only insert, and `repairRebase` deletes the rest. Returns null if the step has nothing to do or doesn't fit.
 */
function adapt(step: Step, way: Mappable, doc: Node, rest: readonly Range[], isWrittenIn: boolean): Step | null {
  const mapped = step.map(way);
  if (step instanceof ReplaceStep && step.from < step.to) {
    if (bringsNewBook(step)) return new ReplaceStep(0, doc.content.size, step.slice);
    // If both sides have deleted the same part, doesn't delete what others have put in its place.
    const end = rest[0]?.to ?? way.map(step.to);
    const from = isWrittenIn ? end : (rest[0]?.from ?? end);
    // If the place of our text is gone, for instance with a game, drops the step. `repairRebase` restores the text.
    return from < end || (mapped && step.slice.size > 0) ? new ReplaceStep(from, end, step.slice) : null;
  }
  if (isWrittenIn) return null;
  if (!(mapped instanceof ReplaceAroundStep)) return mapped;
  // Drops a step that wraps content which is gone. It would create an empty list, for instance. Also drops one that would
  // replace something else, because others have changed the edges of the content.
  const sizeOf = (ranges: readonly Range[]) => ranges.reduce((sum, { from, to }) => sum + to - from, 0);
  return mapped.from < mapped.to && sizeOf(rest) === sizeOf(deletedBy(step)) ? mapped : null;
}

/**
 * The index of the first step of our latest change, if that was made by `replaceBook`. Otherwise the number of steps.
 */
function findNewBook(all: readonly OwnStep[]): number {
  const latest = all.at(-1)?.origin;
  const start = latest?.getMeta(NEW_BOOK) ? all.findIndex(({ origin }) => origin === latest) : -1;
  const first = all[start];
  return first && bringsNewBook(first.step) ? start : all.length;
}

/**
 * Leaves out steps that were reverted, and those that reverted them. Otherwise, text that was deleted and restored
 * would count as new, and appear a second time if others have moved the old text.
 */
export function withoutUndone<Edit extends Pick<OwnStep, 'step' | 'inverted'>>(steps: readonly Edit[]): Edit[] {
  const left: Edit[] = [];
  for (const next of steps) {
    const last = left.at(-1);
    if (last && JSON.stringify(last.inverted) === JSON.stringify(next.step)) left.pop();
    else left.push(next);
  }
  return left;
}

function withInverses(doc: Node, steps: readonly Step[]): Pick<OwnStep, 'step' | 'inverted'>[] {
  const { docs } = steps.reduce((all, step) => all.step(step), new Transform(doc));
  return steps.map((step, i) => ({ step, inverted: step.invert(docs[i] as Node) }));
}

/** The parts of a document that a step deletes or replaces. */
function deletedBy(step: Step): Range[] {
  const ranges: Range[] = [];
  if (!bringsNewBook(step)) step.getMap().forEach((from, to) => void (from < to && ranges.push({ from, to })));
  return ranges;
}
