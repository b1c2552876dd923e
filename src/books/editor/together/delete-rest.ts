import { type Node, Slice } from 'prosemirror-model';
import type { Transaction } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { isWholeGame } from './find-games.ts';
import { holdsText, overlap, type Range, rangeOf, without } from './ranges.ts';

/**
 * Deletes a part of a document, except what others have just written in it. A game in which they have written stays
 * whole.
 */
export function deleteRest(tr: Transaction, range: Range, kept: readonly Range[]): void {
  for (const { from, to } of deletable(tr.doc, tr.doc, 0, range, kept).reverse()) {
    tr.maybeStep(new ReplaceStep(from, to, Slice.empty)); // fails if the node must not be empty
  }
}

function deletable(doc: Node, parent: Node, start: number, range: Range, kept: readonly Range[]): Range[] {
  const found: Range[] = [];
  parent.forEach((node, offset) => {
    const whole = rangeOf(node, start + offset);
    const part = overlap(range, whole);
    if (part.from >= part.to) return;
    const isKept = kept.some((other) => holdsText(doc, other, whole));
    if (node.isText) found.push(...without([part], kept));
    else if (!isKept && part.from === whole.from && part.to === whole.to) found.push(whole);
    else if (!isWholeGame(node)) found.push(...deletable(doc, node, whole.from + 1, range, kept));
  });
  return found;
}
