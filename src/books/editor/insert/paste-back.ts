import type { Slice } from 'prosemirror-model';
import type { Selection, Transaction } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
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
  /** What was in this part before, and what the cut has left of it. */
  before: Slice;
  after: Slice;
  /** Where the selected content ended in `before`. */
  end: number;
}

export function readCut({ mapping, before, doc, selection }: Transaction, selected: Selection, copied: Slice): Cut {
  let { from, to } = selection;
  for (const [i, map] of mapping.maps.entries()) {
    const later = mapping.slice(i + 1);
    map.forEach((_oldStart, _oldEnd, start, end) => {
      from = Math.min(from, later.map(start, -1));
      to = Math.max(to, later.map(end, 1));
    });
  }
  const oldTo = to + before.content.size - doc.content.size;
  return {
    copied,
    cursor: selection,
    from,
    to,
    before: before.slice(from, oldTo),
    after: doc.slice(from, to),
    end: selected.to - from,
  };
}

/** The same cut after a later change of the book. */
export function followCut(cut: Cut, { mapping, doc }: Transaction): Cut {
  const [from, to] = [mapping.map(cut.from, -1), mapping.map(cut.to, 1)];
  return { ...cut, from, to, cursor: cut.cursor.map(doc, mapping) };
}

/**
 * Takes back a cut if its content is pasted where the cursor and the text around it are still as the cut has left them.
 * Otherwise returns undefined: elsewhere, pasted content adapts to its new place.
 */
export function pasteBack(tr: Transaction, { cursor, from, to, before, after, end }: Cut): Transaction | undefined {
  if (!tr.selection.eq(cursor) || !tr.doc.slice(from, to).eq(after)) return undefined;
  tr.step(new ReplaceStep(from, to, before));
  if (!goIntoGroup(tr, from + end)) goBehind(tr, from + end);
  return tr.setMeta(JUDGED, true).scrollIntoView();
}
