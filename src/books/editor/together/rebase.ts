import type { Node, ResolvedPos } from 'prosemirror-model';
import { type EditorState, TextSelection, type Transaction } from 'prosemirror-state';
import { type Mappable, Mapping, ReplaceAroundStep, ReplaceStep, type Step, Transform } from 'prosemirror-transform';
import { markReceived, pairSteps } from './prosemirror-internals.ts';
import { addedBy, holdsText, moved, type Range } from './ranges.ts';
import { NEW_BOOK, type NewBook } from './replace-book.ts';
import { cursorInNewBook } from './restore-text.ts';
import type { OwnStep } from './unconfirmed-steps.ts';
import { OthersTextPlugin } from './undo-guard.ts';

/** Whether a step replaces the whole book. All other steps change something inside it. */
export const bringsNewBook = (step: Step) => step instanceof ReplaceStep && step.from === 0 && step.to > 0;

/** The result of applying our unconfirmed steps again, on top of others' steps. */
export interface Rebase {
  transaction: Transaction;
  /** Those of our steps that could be applied again. */
  unconfirmed: OwnStep[];
  /**
   * The ranges that we had deleted, but in which others have just written. They are still there. `kept` is what was
   * written since.
   */
  halfDeleted: { range: Range; kept: Range[] }[];
  /** The document before the steps of both sides, after ours, after theirs, and after both. */
  base: Node;
  ours: Node;
  theirs: Node;
  result: Node;
  /** Where the user's cursor was in `ours`. */
  $cursor: ResolvedPos;
  /** These map positions from our document to the others, and from theirs to the result. */
  toBase: Mappable;
  toTheirs: Mappable;
  toResult: Mappable;
  theirsToResult: Mappable;
  /** The ranges in `ours` that our steps have added. */
  added: Range[];
  /** The ranges in `theirs` that their steps have added. */
  theirAdded: Range[];
  /** Which side has replaced the whole book. */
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
  const theirAdded = addedBy(mapping.maps.slice(own.length));
  let theirText = theirAdded;
  const halfDeleted: { range: Range; count: number }[] = [];
  const unconfirmed: OwnStep[] = [];
  for (const [i, edit] of own.entries()) {
    const { step, origin } = edit;
    const undone = own.length - 1 - i;
    const way = mapping.slice(undone + 1);
    let mapped = step.map(way);
    if (bringsNewBook(step)) mapped = new ReplaceStep(0, tr.doc.content.size, (step as ReplaceStep).slice);
    else if (step instanceof ReplaceStep && step.from < step.to) {
      const range = survivors(step, way);
      const isWrittenIn = range && theirText.some((text) => holdsText(tr.doc, text, range));
      if (isWrittenIn) halfDeleted.push({ range, count: mapping.maps.length });
      // If both sides have deleted the same part, doesn't delete what others have put in its place.
      const end = range?.to ?? way.map(step.to);
      const start = isWrittenIn ? end : (range?.from ?? end);
      // If the place of our text is gone, for instance with a game, drops the step. `mendRebase` restores the text.
      const hasPlace = start < end || (mapped && step.slice.size > 0);
      mapped = hasPlace ? new ReplaceStep(start, end, step.slice) : null;
    }
    // Drops a step that wraps content which is gone. It would create an empty list, for instance.
    if (mapped instanceof ReplaceAroundStep && mapped.from === mapped.to) mapped = null;
    if (!mapped || tr.maybeStep(mapped).failed) continue;
    mapping.appendMap(mapped.getMap(), undone);
    pairSteps(tr.mapping, all.length - 1 - all.indexOf(edit), tr.steps.length - 1);
    theirText = moved(theirText, mapped.getMap());
    unconfirmed.push({ step: mapped, inverted: mapped.invert(tr.docs.at(-1) as Node), origin });
  }
  const newBookOf = others.some(bringsNewBook)
    ? 'them'
    : own.some(({ step }) => bringsNewBook(step))
      ? 'us'
      : undefined;
  if (newBookOf === 'them') tr.setSelection(cursorInNewBook(tr.doc, selection.$head));
  else if (selection instanceof TextSelection && newBookAt === all.length) {
    // Text that others write at the cursor goes after it.
    const [anchor, head] = [selection.anchor, selection.head].map((place) => tr.doc.resolve(mapping.map(place, -1)));
    if (anchor && head) tr.setSelection(TextSelection.between(anchor, head, -1));
  }
  return {
    transaction: markReceived(tr, all.length).setMeta(OthersTextPlugin, theirText),
    unconfirmed,
    halfDeleted: halfDeleted.flatMap(({ range, count }) => {
      const kept = [...theirText, ...addedBy(mapping.maps.slice(count))];
      return moved([range], mapping.slice(count)).map((now) => ({ range: now, kept }));
    }),
    base,
    ours,
    theirs,
    result: tr.doc,
    $cursor: selection.$head,
    toBase: mapping.slice(0, own.length),
    toTheirs: mapping.slice(0, both),
    toResult: mapping,
    theirsToResult: mapping.slice(both),
    added: addedBy(own.map(({ step }) => step.getMap())),
    theirAdded,
    newBookOf,
    newBook: all[newBookAt]?.origin.getMeta(NEW_BOOK),
  };
}

/** The index of the first step of our latest change, if that was made by `replaceBook`. Otherwise the number of steps. */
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
function withoutUndone<Edit extends Pick<OwnStep, 'step' | 'inverted'>>(steps: readonly Edit[]): Edit[] {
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

/** The part of a range that others have left, from the first piece that still exists to the last one. */
function survivors({ from, to }: Range, way: Mappable): Range | undefined {
  const find = (place: number) => moved([{ from: place, to: place + 1 }], way)[0];
  for (let start = from; start < to; start++) {
    const first = find(start);
    for (let end = to; first && end > start; end--) {
      const last = find(end - 1);
      if (last) return { from: first.from, to: last.to };
    }
  }
  return undefined;
}
