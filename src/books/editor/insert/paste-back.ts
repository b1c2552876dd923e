import type { Node, Slice } from 'prosemirror-model';
import type { Selection, Transaction } from 'prosemirror-state';
import { type Step, StepMap } from 'prosemirror-transform';
import { JUDGED } from '../blocks/whole-blocks.ts';
import { goBehind, goIntoGroup } from './go-to.ts';

/** The latest cut in a book. */
export interface Cut {
  /** What it has put into the clipboard. */
  copied: Slice;
  /** The cursor that it has left. */
  cursor: Selection;
  /** The part of the book that it has changed, up to that cursor. */
  from: number;
  to: number;
  /** What the cut has left of this part. */
  after: Slice;
  /** The steps that take the cut back, the place where this part was then, and where the selected content ended. */
  back: readonly Step[];
  start: number;
  end: number;
}

export function readCut(
  { mapping, steps, docs, doc, selection }: Transaction,
  selected: Selection,
  copied: Slice,
): Cut {
  let { from, to } = selection;
  for (const [i, map] of mapping.maps.entries()) {
    const later = mapping.slice(i + 1);
    map.forEach((_oldStart, _oldEnd, start, end) => {
      from = Math.min(from, later.map(start, -1));
      to = Math.max(to, later.map(end, 1));
    });
  }
  return {
    copied,
    cursor: selection,
    from,
    to,
    after: doc.slice(from, to),
    back: steps.map((step, i) => step.invert(docs[i] as Node)).reverse(),
    start: from,
    end: selected.to,
  };
}

/** The same cut after a later change of the book. */
export function followCut(cut: Cut, { mapping, doc }: Transaction): Cut {
  const [from, to] = [mapping.map(cut.from, -1), mapping.map(cut.to, 1)];
  return { ...cut, from, to, cursor: cut.cursor.map(doc, mapping) };
}

/**
 * Takes back a cut if its content is pasted where the cursor and the text around it are still as the cut has left them.
 * Otherwise returns undefined: elsewhere, pasted content adapts to its new place. Reverts each step of the cut by one of
 * its own, as an undo does. A single step for the whole part would collide with all that others write there meanwhile.
 */
export function pasteBack(tr: Transaction, cut: Cut): Transaction | undefined {
  const { cursor, from, to, after, back, start, end } = cut;
  if (!tr.selection.eq(cursor) || !tr.doc.slice(from, to).eq(after)) return undefined;
  const way = StepMap.offset(from - start);
  for (const step of back) tr.step(step.map(way) as Step);
  const behind = way.map(end);
  if (!goIntoGroup(tr, behind)) goBehind(tr, behind);
  return tr.setMeta(JUDGED, true).scrollIntoView();
}
