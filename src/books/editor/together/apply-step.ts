import type { Node } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import { AddMarkStep, Mapping, ReplaceAroundStep, ReplaceStep, type Step, StepMap } from 'prosemirror-transform';
import { deleteRest } from './delete-rest.ts';
import { addedBy, holdsText, moved, type Range, sizeOf, without } from './ranges.ts';
import { insertBlocks, restoreText } from './restore-text.ts';

/**
 * Applies a step of ours to a document that has changed since. `way` leads there. Deletes what the step has deleted, but
 * nothing that others have written there meanwhile. Returns whether the first of the new steps takes the place of the old
 * one.
 */
export function applyStep(tr: Transaction, step: Step, way: Mapping): boolean {
  const start = tr.steps.length;
  const left = deletedBy(step).map((range) => moved([range], way));
  const adapted = adapt(step, way, left.flat(), tr.doc);
  const isApplied = adapted !== null && !tr.maybeStep(adapted).failed;
  if (isApplied && deletedBy(adapted).length > 0) return true;
  for (const pieces of left) deleteRest(tr, moved(pieces, new Mapping(tr.mapping.maps.slice(start))));
  return isApplied;
}

/**
 * Reverts a step. If the deleted text can't be restored beside others' text, moves theirs to another place. If the place of
 * deleted blocks is gone, restores them near it.
 */
export function revertStep(tr: Transaction, inverse: Step, way: Mapping): void {
  const { doc } = tr;
  const left = moved(deletedBy(inverse), way);
  const whole = addedBy([inverse.getMap()]).length > 0 && inverse.map(way);
  if (whole && !adapt(inverse, way, left, doc)?.apply(doc).doc && !tr.maybeStep(whole).failed) {
    const ranges = without(deletedBy(whole), left);
    restoreText(tr, { doc, ranges, toResult: new Mapping([whole.getMap()]), cursor: 0 });
  } else if (!applyStep(tr, inverse, way) && inverse instanceof ReplaceStep && inverse.from === inverse.to) {
    const { content, openStart } = inverse.slice;
    if (openStart === 0 && content.firstChild?.isBlock) insertBlocks(tr, way.map(inverse.from), content);
  }
}

/**
 * Adapts a step of ours to others' steps. `left` is what is left for it to delete. If there is other text between, the
 * step may only insert, and `deleteRest` deletes the rest. Returns null if the step has nothing to do or doesn't fit.
 */
function adapt(step: Step, way: Mapping, left: readonly Range[], doc: Node): Step | null {
  const mapped = step.map(way);
  if (step instanceof ReplaceStep && step.from === step.to) {
    // Lines may follow what others have begun at the cursor. Letters go before it, or they would mingle with theirs.
    if (!step.slice.content.firstChild?.isInline && mapped?.apply(doc).doc) return mapped;
    const { pos, deletedAcross } = way.mapResult(step.from, -1);
    return deletedAcross ? null : new ReplaceStep(pos, pos, step.slice);
  }
  const isSafe = (next: Step) => without(deletedBy(next), left).every((range) => !holdsText(doc, range, range));
  if (step instanceof ReplaceStep) {
    // If both sides have deleted the same part, doesn't delete what others have put in its place.
    const from = left[0]?.from ?? way.map(step.to);
    const whole = new ReplaceStep(from, left.at(-1)?.to ?? from, step.slice);
    const next = isSafe(whole) ? whole : new ReplaceStep(from, from, step.slice);
    // If the place of our text is gone, for instance with a game, drops the step. `rebase` then restores the text.
    return next.from < next.to || (mapped && step.slice.size > 0) ? next : null;
  }
  // If others have put a game between emphasised words, it must not be emphasised, too.
  if (mapped instanceof AddMarkStep && !doc.resolve(mapped.from).sameParent(doc.resolve(mapped.to))) return null;
  // If others have deleted the paragraphs that we have put into a list or taken out of it, there is nothing to do.
  const isEmpty = mapped instanceof ReplaceAroundStep && mapped.gapFrom === mapped.gapTo;
  if (isEmpty && !doc.resolve(mapped.gapFrom).parent.isTextblock) return null;
  // All that the step replaces must still be there. Otherwise, it would replace something else, and positions couldn't
  // be found again after it.
  return mapped && isSafe(mapped) && sizeOf(left) === sizeOf(deletedBy(step)) ? mapped : null;
}

/** The map of a step. A paragraph that becomes a heading is still the same one. */
export function mapOf(step: Step): StepMap {
  if (!(step instanceof ReplaceAroundStep)) return step.getMap();
  const { from, to, gapFrom, gapTo, insert, slice } = step;
  const isSamePlace = insert === gapFrom - from && slice.size - insert === to - gapTo;
  return isSamePlace ? StepMap.empty : step.getMap();
}

/** The parts of a document that a step deletes or replaces. */
const deletedBy = (step: Step) => addedBy([step.getMap().invert()]);
