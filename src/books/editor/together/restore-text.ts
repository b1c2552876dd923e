// What authors have written, and where they go on, when others have deleted the paragraph meanwhile: both move to a
// paragraph of their own in the same place, not into somebody else's.

import { GapCursor } from 'prosemirror-gapcursor';
import type { Node, ResolvedPos } from 'prosemirror-model';
import { Selection, TextSelection, type Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { cursorBetween, placeFor } from './cursor-between.ts';
import { type FoundNode, isWholeGame } from './find-games.ts';
import { addedBy, goneFrom, overlap, overlaps, type Range, rangeOf, type Written } from './ranges.ts';

/**
 * Restores the parts of a text that have been deleted since. A game is restored as a whole. `toResult` leads to the document
 * in which `tr` has made so many steps.
 */
export function restoreText(tr: Transaction, { doc, ranges, toResult, cursor }: Written, steps = 0): void {
  const isGone = (place: number) => toResult.mapResult(place, 1).deletedAfter;
  const put = (place: number, node: Node) => insertNear(tr, tr.mapping.slice(steps).map(toResult.map(place), 1), node);
  const gone = goneFrom(ranges, toResult);
  doc.descendants((node, place) => {
    const inside = gone.filter((range) => overlaps(range, rangeOf(node, place)));
    if (inside.length === 0) return false;
    if (isWholeGame(node) && isGone(place)) {
      put(place, node);
      return false;
    }
    if (!node.isTextblock) return true;
    const lost = inside.flatMap((range) => lettersOf({ node, place }, range));
    if (lost[0] && isDeleted({ node, place }, toResult)) {
      const texts = lost.map((part) => part.node);
      const isPicture = !node.type.contentMatch.validEnd; // other text blocks may be empty
      put(lost[0].place, isPicture ? node : doc.type.schema.node('paragraph', null, texts));
      const [restored] = addedBy(tr.mapping.maps.slice(-1));
      // Otherwise, the author would write the rest of the sentence into another paragraph.
      const isWriting = cursor > place && cursor < place + node.nodeSize;
      if (isWriting && restored) tr.setSelection(Selection.near(tr.doc.resolve(restored.to), -1));
    } else for (const part of lost) put(part.place, part.node);
    return true;
  });
}

/** Whether a paragraph is gone with all its text. If it was only joined to another one, its text is still there. */
function isDeleted({ node, place }: FoundNode, way: Mappable): boolean {
  const [start, end] = [place + 1, place + node.nodeSize - 1];
  return way.mapResult(place, 1).deletedAfter && way.map(start, 1) >= way.map(end, -1);
}

/** Where authors go on writing after others have changed the book. `way` leads to the changed document. */
export function cursorAfter(selection: Selection, doc: Node, way: Mappable): Selection {
  const { $anchor, $head } = selection;
  // Text that others write at the cursor goes after it.
  const [$from, $to] = [$anchor, $head].map(({ pos }) => doc.resolve(way.map(pos, -1))) as [ResolvedPos, ResolvedPos];
  const isEmptyLine = $to.parent.isTextblock && $to.parent.childCount === 0;
  const isLost = $head.depth > 0 && !isEmptyLine && isDeleted({ node: $head.parent, place: $head.before() }, way);
  if (isLost || selection instanceof GapCursor) return cursorBetween(doc, $to.pos);
  return selection instanceof TextSelection ? TextSelection.between($from, $to, -1) : selection.map(doc, way);
}

/** The text and the pictures of a paragraph that are in a range. */
function lettersOf({ node: block, place }: FoundNode, range: Range): FoundNode[] {
  const pieces: FoundNode[] = [];
  block.forEach((node, offset) => {
    const start = place + 1 + offset;
    const { from, to } = overlap(range, rangeOf(node, start));
    if (from >= to || !(node.isText || node.type.name === 'image')) return;
    pieces.push({ node: node.isText ? node.cut(from - start, to - start) : node, place: from });
  });
  return pieces;
}

/**
 * Inserts text at a place if it is allowed there, else in a paragraph of its own. Inserts a block at the nearest place
 * where it is allowed.
 */
function insertNear(tr: Transaction, near: number, node: Node): void {
  const $near = tr.doc.resolve(near);
  const { parent } = $near;
  if (node.isInline && parent.isTextblock && parent.canReplaceWith($near.index(), $near.index(), node.type)) {
    tr.insert(near, node.mark(parent.type.allowedMarks(node.marks)));
    return;
  }
  const block = node.isInline ? tr.doc.type.schema.node('paragraph', null, node) : node;
  const place = placeFor(block.type, $near);
  if (place !== undefined) tr.insert(place, block);
}
