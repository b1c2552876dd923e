import { Fragment, Slice } from 'prosemirror-model';
import { ReplaceStep, type Transform } from 'prosemirror-transform';
import { type FoundNode, staysWhole } from './find-games.ts';
import { holdsText, overlap, type Range, rangeOf, without } from './ranges.ts';

/**
 * Deletes pieces of a text, but nothing that others have written between them. A game in which others have written stays
 * whole.
 */
export function deleteRest(tr: Transform, pieces: readonly Range[]): void {
  const [first, last] = [pieces[0], pieces.at(-1)];
  if (!first || !last) return;
  const range = { from: first.from, to: last.to };
  const kept = without([range], pieces);
  const { doc } = tr;
  const remove = ({ from, to }: Range, slice = Slice.empty) => !tr.maybeStep(new ReplaceStep(from, to, slice)).failed;
  const emptyLine = new Slice(Fragment.from(doc.type.schema.node('paragraph')), 0, 0);
  /** Whether a node goes as a whole: a paragraph with its beginning and all its text, a list with all its items. */
  const isGone = ({ node, place }: FoundNode): boolean => {
    const part = overlap(range, rangeOf(node, place));
    if (part.from >= part.to || node.isText) return false;
    if (!staysWhole(node) && !node.inlineContent && !node.isLeaf) return childrenOf({ node, place }).every(isGone);
    const end = staysWhole(node) ? place + node.nodeSize : place + 1 + node.content.size;
    return part.from === place && part.to >= end && !kept.some((other) => holdsText(doc, other, part));
  };
  // From the end to the beginning, so that earlier positions stay valid.
  const removeIn = (parent: FoundNode) => {
    let row: FoundNode[] = [];
    for (const child of childrenOf(parent).reverse()) {
      if (isGone(child)) {
        row.unshift(child);
        continue;
      }
      removeRow(row);
      row = [];
      const part = overlap(range, rangeOf(child.node, child.place));
      if (part.from >= part.to) continue;
      if (child.node.isText) for (const piece of without([part], kept).reverse()) remove(piece);
      else if (!staysWhole(child.node)) removeIn(child);
    }
    removeRow(row);
  };
  /**
   * Removes nodes that stand side by side. A chapter must not be without a line, so it gets an empty one. Its title must not
   * be missing, and is emptied.
   */
  const removeRow = (row: readonly FoundNode[]) => {
    const [first, last] = [row[0], row.at(-1)];
    if (!first || !last) return;
    const whole = { from: first.place, to: last.place + last.node.nodeSize };
    if (remove(whole) || remove(whole, emptyLine)) return;
    if (first !== last) for (const found of [...row].reverse()) removeRow([found]);
    else if (!staysWhole(first.node)) removeIn(first);
  };
  removeIn({ node: doc, place: -1 });
}

function childrenOf({ node: parent, place }: FoundNode): FoundNode[] {
  const children: FoundNode[] = [];
  parent.forEach((node, offset) => void children.push({ node, place: place + 1 + offset }));
  return children;
}
