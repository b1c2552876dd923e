import type { Node } from 'prosemirror-model';
import { type EditorState, Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { type Mappable, Mapping, ReplaceAroundStep, ReplaceStep, type Step, Transform } from 'prosemirror-transform';
import { OthersTextPlugin } from './others-text.ts';
import { addedBy, holdsText, moved, type Range } from './ranges.ts';

/** A step that the service has not confirmed, as the collaboration facility keeps it. */
export interface OwnStep {
  step: Step;
  inverted: Step;
  origin: Transaction;
}

/** Not declared, but the framework's own facilities use it: a place in what one step removes comes back with the other. */
type Mirrored = Mapping & { setMirror(step: number, other: number): void };

/** Whether a step gives the document another book: all others stay inside of the one that it has. */
export const bringsNewBook = (step: Step) => step instanceof ReplaceStep && step.from === 0 && step.to > 0;

/** Our steps, made anew on top of those that others have made at the same time. */
export interface Rebase {
  transaction: Transaction;
  /** Those that could be made again. */
  unconfirmed: OwnStep[];
  /** What we had deleted, and others have just written in: it is still there. `kept` is what was written since. */
  halfDeleted: { range: Range; kept: Range[] }[];
  /** The document before the steps of either side, as we had it, and as the others have it. */
  base: Node;
  ours: Node;
  theirs: Node;
  result: Node;
  /** The ways from our document to the other ones. */
  toBase: Mappable;
  toTheirs: Mappable;
  toResult: Mappable;
  theirsToResult: Mappable;
  /** The places in our document of what our steps have added. */
  added: Range[];
  /** The same of theirs, in their document. */
  theirAdded: Range[];
  /** Which side has replaced the whole book. */
  newBookOf: 'us' | 'them' | undefined;
}

/** Puts the steps of others under our own. */
export function rebase(state: EditorState, all: readonly OwnStep[], received: readonly Step[]): Rebase {
  const own = withoutUndone(all);
  const { tr, selection } = state;
  for (const { inverted } of [...all].reverse()) tr.step(inverted);
  const base = tr.doc;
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
      // What has come in the place of something that both sides deleted is not ours to delete.
      const end = range?.to ?? way.map(step.to);
      const start = isWrittenIn ? end : (range?.from ?? end);
      // Where the place is gone, too, as when it was in a game, what we have written there is kept in another way.
      const hasPlace = start < end || (mapped && step.slice.size > 0);
      mapped = hasPlace ? new ReplaceStep(start, end, step.slice) : null;
    }
    // All that was to become a list, say, can have gone: an empty one would come.
    if (mapped instanceof ReplaceAroundStep && mapped.from === mapped.to) mapped = null;
    if (!mapped || tr.maybeStep(mapped).failed) continue;
    mapping.appendMap(mapped.getMap(), undone);
    (tr.mapping as Mirrored).setMirror(all.length - 1 - all.indexOf(edit), tr.steps.length - 1);
    theirText = moved(theirText, mapped.getMap());
    unconfirmed.push({ step: mapped, inverted: mapped.invert(tr.docs.at(-1) as Node), origin });
  }
  const newBookOf = others.some(bringsNewBook)
    ? 'them'
    : own.some(({ step }) => bringsNewBook(step))
      ? 'us'
      : undefined;
  if (newBookOf === 'them') tr.setSelection(Selection.atEnd(tr.doc));
  else if (selection instanceof TextSelection) {
    // What others write at the cursor comes after it.
    const [anchor, head] = [selection.anchor, selection.head].map((place) => tr.doc.resolve(mapping.map(place, -1)));
    if (anchor && head) tr.setSelection(TextSelection.between(anchor, head, -1));
  }
  return {
    transaction: tr.setMeta('rebased', all.length).setMeta('addToHistory', false).setMeta(OthersTextPlugin, theirText),
    unconfirmed,
    halfDeleted: halfDeleted.flatMap(({ range, count }) => {
      const kept = [...theirText, ...addedBy(mapping.maps.slice(count))];
      return moved([range], mapping.slice(count)).map((now) => ({ range: now, kept }));
    }),
    base,
    ours: state.doc,
    theirs,
    result: tr.doc,
    toBase: mapping.slice(0, own.length),
    toTheirs: mapping.slice(0, both),
    toResult: mapping,
    theirsToResult: mapping.slice(both),
    added: addedBy(own.map(({ step }) => step.getMap())),
    theirAdded,
    newBookOf,
  };
}

/**
 * Without the steps that were taken back, and those that did so. What was deleted and came back would else be new text,
 * and stand beside the old one that others have moved.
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

/** What others have left of a part of a document: from the first thing that is still there to the last one. */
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
