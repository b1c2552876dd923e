import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import type { EditorState, Transaction } from 'prosemirror-state';
import { type Mappable, Mapping, type ReplaceStep, type Step, StepMap, Transform } from 'prosemirror-transform';
import { applyStep, mapOf } from './apply-step.ts';
import type { Draft } from './draft.ts';
import { mergeChangedGames, removeCopies } from './merge-games.ts';
import { markReceived, pairSteps } from './prosemirror-internals.ts';
import { addedBy, lastDeletion, type Written } from './ranges.ts';
import { cursorAfter, restoreText } from './restore-text.ts';
import type { OwnStep } from './unconfirmed-steps.ts';

/** The result of applying our unconfirmed steps again, on top of others' steps. */
export interface Rebase {
  transaction: Transaction;
  /** The steps that repeat ours, and those that restore our text where ours didn't fit any more. */
  unconfirmed: OwnStep[];
  /** The document before the steps of both sides. */
  base: Node;
  ours: Written;
  theirs: Pick<Written, 'doc' | 'toResult'>;
  /** These map positions from `ours` to the other documents. */
  toBase: Mappable;
  toTheirs: Mappable;
}

type Edited = Pick<OwnStep, 'step' | 'inverted'> & Partial<OwnStep>;

/** Applies others' steps before our own unconfirmed ones, and adapts ours to them. */
export function rebase(state: EditorState, all: readonly OwnStep[], received: readonly Step[]): Rebase {
  const { tr, selection, doc } = state;
  const takenBack = new Map<number, number>();
  const numbered = all.map((edit, i) => ({ ...edit, age: all.length - i }));
  const own = withoutUndone(numbered, (reverted, { age }) => void takenBack.set(reverted.age, age));
  for (const { inverted } of [...own].reverse()) tr.step(inverted);
  const base = tr.doc;
  const others = withoutUndone(withInverses(base, received));
  for (const { step } of others) tr.step(step);
  const theirs = tr.doc;
  const mapping = new Mapping(tr.steps.map(mapOf));
  const both = tr.steps.length;
  const unconfirmed: OwnStep[] = [];
  const repeated = new Map(own.map(({ age }): [number, number[]] => [age, []]).reverse());
  /** Counts the latest steps of the transaction among those that repeat this step of ours. */
  const addSteps = ({ age, origin }: (typeof own)[number]) => {
    for (let i = mapping.maps.length; i < tr.steps.length; i++) {
      const step = tr.steps[i] as Step;
      mapping.appendMap(mapOf(step));
      unconfirmed.push({ step, inverted: step.invert(tr.docs[i] as Node), origin });
      repeated.get(age)?.push(i);
    }
  };
  for (const [i, edit] of own.entries()) {
    const undone = own.length - 1 - i;
    const start = tr.steps.length;
    const isRepeated = applyStep(tr, edit.step, mapping.slice(undone + 1));
    addSteps(edit);
    if (isRepeated) for (const way of [mapping, tr.mapping]) pairSteps(way, undone, start);
  }
  const ranges = addedBy(own.map(({ step }) => step.getMap()));
  const ours = { doc, ranges, toResult: mapping, cursor: selection.head };
  tr.setSelection(cursorAfter(selection, tr.doc, mapping));
  const toBase = mapping.slice(0, own.length);
  // `restoreText` gets a copy of the mapping, because `addSteps` extends it.
  restoreText(tr, { ...ours, toResult: mapping.slice() }, (parts) => {
    // Restored text belongs to the earliest step that has written in it. An undo of a later step must not remove it.
    addSteps(own.at(-1 - lastDeletion(parts, toBase)) as (typeof own)[number]);
  });
  return {
    transaction: markReceived(tr, { repeated, takenBack }),
    unconfirmed,
    base,
    ours,
    theirs: { doc: theirs, toResult: mapping.slice(both) },
    toBase,
    toTheirs: mapping.slice(0, both),
  };
}

/** Repairs the games in the result of a rebase: neither side may lose what it wrote in one that the other has changed. */
export function repairRebase(result: Rebase, draft: Draft): void {
  const { base, ours, theirs } = result;
  const { tr } = draft.getState();
  mergeChangedGames(tr, result);
  const { maps, from } = theirs.toResult;
  removeCopies(tr, addedBy([...maps.slice(from), ...tr.mapping.maps]), [base, theirs.doc, ours.doc]);
  if (tr.docChanged) draft.dispatch(tr.setMeta('addToHistory', false));
}

/**
 * Leaves out steps that were reverted, and those that reverted them. Otherwise, text that was deleted and restored
 * would count as new, and appear a second time if others have moved the old text. Also leaves out steps that have changed
 * nothing: an undo has no steps that revert them.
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
  // An undo may also revert an older step, if the steps after it have changed other text. Another change, such as a paste,
  // may only revert the latest.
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
