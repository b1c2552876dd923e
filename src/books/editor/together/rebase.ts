import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import {
  AddMarkStep,
  type Mappable,
  Mapping,
  ReplaceAroundStep,
  ReplaceStep,
  type Step,
  StepMap,
  Transform,
} from 'prosemirror-transform';
import { markReceived, pairSteps } from './prosemirror-internals.ts';
import { addedBy, holdsText, moved, type Range, type Written, without } from './ranges.ts';
import { cursorAfter } from './restore-text.ts';
import type { OwnStep } from './unconfirmed-steps.ts';
import { OthersTextPlugin } from './undo-guard.ts';

/** The result of applying our unconfirmed steps again, on top of others' steps. */
export interface Rebase {
  transaction: Transaction;
  /** Those of our steps that could be applied again. */
  unconfirmed: OwnStep[];
  /** The transaction of our latest step, also if that couldn't be applied again. */
  latest: Transaction | undefined;
  /** The document before the steps of both sides. */
  base: Node;
  ours: Written;
  theirs: Pick<Written, 'doc' | 'toResult'>;
  /** These map positions from `ours` to the other documents. */
  toBase: Mappable;
  toTheirs: Mappable;
  /**
   * What we had deleted, but is still there, because others have written in it, or because our step doesn't fit any more.
   */
  halfDeleted: { pieces: Range[]; origin: Transaction }[];
}

type Edited = Pick<OwnStep, 'step' | 'inverted'> & Partial<OwnStep>;

/** Applies others' steps before our own unconfirmed ones, and adapts ours to them. */
export function rebase(state: EditorState, all: readonly OwnStep[], received: readonly Step[]): Rebase {
  const { tr, selection, doc } = state;
  const numbered = all.map((edit, index) => ({ ...edit, index }));
  const own = withoutUndone(numbered, (reverted, reverting) => {
    pairSteps(tr.mapping, all.length - 1 - reverting.index, all.length - 1 - reverted.index);
  });
  for (const { inverted } of [...all].reverse()) tr.step(inverted);
  const base = tr.doc;
  const others = withoutUndone(withInverses(base, received)).map(({ step }) => step);
  for (const step of others) tr.step(step);
  const theirs = tr.doc;
  const undoing = own.map(({ inverted }) => inverted).reverse();
  const mapping = new Mapping([...undoing, ...others].map(mapOf));
  const both = own.length + others.length;
  const theirText = addedBy(mapping.maps.slice(own.length));
  const halfDeleted: { pieces: Range[]; count: number; origin: Transaction }[] = [];
  const unconfirmed: OwnStep[] = [];
  for (const [i, edit] of own.entries()) {
    const undone = own.length - 1 - i;
    const way = mapping.slice(undone + 1);
    const left = deletedBy(edit.step).map((range) => moved([range], way));
    const step = adapt(edit.step, way, left.flat(), tr.doc);
    const isApplied = step !== null && !tr.maybeStep(step).failed;
    if (!isApplied || deletedBy(step).length === 0) {
      halfDeleted.push(...left.map((pieces) => ({ pieces, count: mapping.maps.length, origin: edit.origin })));
    }
    if (!isApplied) continue;
    mapping.appendMap(mapOf(step), undone);
    pairSteps(tr.mapping, all.length - 1 - edit.index, tr.steps.length - 1);
    unconfirmed.push({ step, inverted: step.invert(tr.docs.at(-1) as Node), origin: edit.origin });
  }
  tr.setSelection(cursorAfter(selection, tr.doc, mapping));
  return {
    transaction: markReceived(tr, all.length).setMeta(OthersTextPlugin, moved(theirText, mapping.slice(both))),
    unconfirmed,
    latest: all.at(-1)?.origin,
    base,
    ours: {
      doc,
      ranges: addedBy(own.map(({ step }) => step.getMap())),
      toResult: mapping,
      cursor: selection.head,
    },
    theirs: { doc: theirs, toResult: mapping.slice(both) },
    toBase: mapping.slice(0, own.length),
    toTheirs: mapping.slice(0, both),
    halfDeleted: halfDeleted.map(({ pieces, count, origin }) => ({
      pieces: moved(pieces, mapping.slice(count)),
      origin,
    })),
  };
}

/** Maps a place to the one before what was inserted there. */
const before = (way: Mappable): Mappable => ({
  map: (place) => way.map(place, -1),
  mapResult: (place) => way.mapResult(place, -1),
});

/**
 * Adapts a step of ours to others' steps. `left` is what is left for it to delete. If there is other text between, the
 * step may only insert, and `repairRebase` deletes the rest. Returns null if the step has nothing to do or doesn't fit.
 */
function adapt(step: Step, way: Mapping, left: readonly Range[], doc: Node): Step | null {
  const isSafe = (next: Step) => without(deletedBy(next), left).every((range) => !holdsText(doc, range, range));
  // Text that others have begun at the cursor goes behind ours. Otherwise, the letters of both would mingle.
  const isTyped = step instanceof ReplaceStep && step.from === step.to && step.slice.content.firstChild?.isInline;
  const mapped = step.map(isTyped ? before(way) : way);
  if (step instanceof ReplaceStep && step.from < step.to) {
    // If both sides have deleted the same part, doesn't delete what others have put in its place.
    const from = left[0]?.from ?? way.map(step.to);
    const whole = new ReplaceStep(from, left.at(-1)?.to ?? from, step.slice);
    const next = isSafe(whole) ? whole : new ReplaceStep(from, from, step.slice);
    // If the place of our text is gone, for instance with a game, drops the step. `repairRebase` restores the text.
    return next.from < next.to || (mapped && step.slice.size > 0) ? next : null;
  }
  // If others have put a game between emphasised words, it must not be emphasised, too.
  if (mapped instanceof AddMarkStep && !doc.resolve(mapped.from).sameParent(doc.resolve(mapped.to))) return null;
  // If others have deleted the paragraphs that we have put into a list or taken out of it, there is nothing to do.
  const isEmpty = mapped instanceof ReplaceAroundStep && mapped.gapFrom === mapped.gapTo;
  if (isEmpty && !doc.resolve(mapped.gapFrom).parent.isTextblock) return null;
  // All that the step replaces must still be there. Otherwise, it would replace something else, and positions couldn't
  // be found again after it.
  const sizeOf = (ranges: readonly Range[]) => ranges.reduce((sum, { from, to }) => sum + to - from, 0);
  return mapped && isSafe(mapped) && sizeOf(left) === sizeOf(deletedBy(step)) ? mapped : null;
}

/**
 * Leaves out steps that were reverted, and those that reverted them. Otherwise, text that was deleted and restored
 * would count as new, and appear a second time if others have moved the old text. Also leaves out steps that have changed
 * nothing, because an undo doesn't revert them.
 */
export function withoutUndone<Edit extends Edited>(
  steps: readonly Edit[],
  onLeftOut?: (reverted: Edit, reverting: Edit) => void,
): Edit[] {
  let left: Edit[] = [];
  for (const next of steps) {
    const others = withoutReverted(left, next, onLeftOut);
    if (others) left = others;
    else if (next.inverted.map(StepMap.empty)) left.push(next);
  }
  return left;
}

/** Leaves out the step that `next` reverts, and adapts those after it. Undefined if there is none. */
function withoutReverted<Edit extends Edited>(
  steps: readonly Edit[],
  next: Edit,
  onLeftOut?: (reverted: Edit, reverting: Edit) => void,
): Edit[] | undefined {
  const later: Edit[] = [];
  // An undo may revert an older step, because others' changes were merged since. They mustn't have changed the same text.
  const oldest = next.origin && isHistoryTransaction(next.origin) ? 0 : steps.length - 1;
  let reverting = next.step;
  for (const edit of steps.slice(oldest).reverse()) {
    if (JSON.stringify(edit.inverted) === JSON.stringify(reverting)) {
      onLeftOut?.(edit, next);
      return [...steps.slice(0, steps.length - 1 - later.length), ...later];
    }
    const [changed, reverted] = [edit.inverted, reverting] as [ReplaceStep, ReplaceStep];
    const isBefore = changed.to <= reverted.from;
    const isAfter = reverted.to <= changed.from;
    const before = reverting.map(changed.getMap());
    const step = before && edit.step.map(before.getMap());
    const inverted = changed.map(reverted.getMap());
    if (!(isBefore || isAfter) || !before || !step || !inverted) return undefined;
    later.unshift(isBefore ? edit : { ...edit, step, inverted });
    reverting = before;
  }
  return undefined;
}

function withInverses(doc: Node, steps: readonly Step[]): Edited[] {
  const { docs } = steps.reduce((all, step) => all.step(step), new Transform(doc));
  return steps.map((step, i) => ({ step, inverted: step.invert(docs[i] as Node) }));
}

/** The map of a step. A paragraph that becomes a heading is still the same one. */
function mapOf(step: Step): StepMap {
  if (!(step instanceof ReplaceAroundStep)) return step.getMap();
  const { from, to, gapFrom, gapTo, insert, slice } = step;
  const isSamePlace = insert === gapFrom - from && slice.size - insert === to - gapTo;
  return isSamePlace ? StepMap.empty : step.getMap();
}

/** The parts of a document that a step deletes or replaces. */
function deletedBy(step: Step): Range[] {
  const ranges: Range[] = [];
  step.getMap().forEach((from, to) => void (from < to && ranges.push({ from, to })));
  return ranges;
}
