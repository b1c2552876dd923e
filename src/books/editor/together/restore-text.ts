// If others delete the paragraph in which an author is writing, the author's text and cursor move to a new paragraph in the
// same place, not into somebody else's.

import { GapCursor } from 'prosemirror-gapcursor';
import { Fragment, type Node, type ResolvedPos } from 'prosemirror-model';
import { Selection, TextSelection, type Transaction } from 'prosemirror-state';
import type { Mappable } from 'prosemirror-transform';
import { isPage, wholeNodes } from '../insert/slices.ts';
import { cursorBetween, placeFor } from './cursor-between.ts';
import { type FoundNode, staysWhole } from './find-games.ts';
import { addedBy, goneFrom, overlap, overlaps, type Range, rangeOf, type Written } from './ranges.ts';

/**
 * Restores the parts of a text that have been deleted since. A game is restored as a whole. `onRestored` is called after each
 * paragraph, game or piece of text, with its places in `doc`.
 */
export function restoreText(
  tr: Transaction,
  { doc, ranges, toResult, cursor }: Written,
  onRestored?: (parts: readonly Range[]) => void,
): void {
  const steps = tr.steps.length;
  const isGone = (place: number) => toResult.mapResult(place, 1).deletedAfter;
  const restored: { place: number; node: Node; parts?: FoundNode[]; isWriting?: boolean }[] = [];
  const gone = goneFrom(ranges, toResult);
  doc.descendants((node, place) => {
    const inside = gone.filter((range) => overlaps(range, rangeOf(node, place)));
    if (inside.length === 0) return false;
    if (staysWhole(node) && isGone(place)) {
      restored.push({ node, place });
      return false;
    }
    if (!node.isTextblock) return true;
    const lost = inside.flatMap((range) => lettersOf({ node, place }, range));
    if (lost[0] && isDeleted({ node, place }, toResult)) {
      const texts = lost.map((part) => part.node);
      const isPicture = !node.type.contentMatch.validEnd; // other text blocks may be empty
      const block = isPicture ? node : doc.type.schema.node('paragraph', null, texts);
      const isWriting = cursor > place && cursor < place + node.nodeSize;
      restored.push({ node: block, place: lost[0].place, parts: lost, isWriting });
    } else restored.push(...lost);
    return true;
  });
  // From the end to the beginning, because several may go to the same place.
  for (const { place, node, parts = [{ place, node }], isWriting } of restored.reverse()) {
    insertNear(tr, tr.mapping.slice(steps).map(toResult.map(place), -1), node);
    const [added] = addedBy(tr.mapping.maps.slice(-1));
    // Otherwise, the author would write the rest of the sentence into another paragraph.
    if (isWriting && added) tr.setSelection(Selection.near(tr.doc.resolve(added.to), -1));
    onRestored?.(parts.map((part) => rangeOf(part.node, part.place)));
  }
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

/** Inserts text at a place if it is allowed there, else in a paragraph of its own. Inserts a block near the place. */
function insertNear(tr: Transaction, near: number, node: Node): void {
  const $near = tr.doc.resolve(near);
  const { parent } = $near;
  if (!node.isInline) insertBlocks(tr, near, Fragment.from(node));
  else if (parent.isTextblock && parent.canReplaceWith($near.index(), $near.index(), node.type))
    tr.insert(near, node.mark(parent.type.allowedMarks(node.marks)));
  else insertBlocks(tr, near, Fragment.from(tr.doc.type.schema.node('paragraph', null, node)));
}

/** Inserts blocks at the nearest place where they are allowed. If there is none for a page, inserts only what is in it. */
export function insertBlocks(tr: Transaction, near: number, blocks: Fragment): void {
  const { firstChild } = blocks;
  const place = firstChild && placeFor(firstChild.type, tr.doc.resolve(near));
  if (place) tr.insert(place, blocks);
  else if (firstChild && isPage(firstChild)) insertBlocks(tr, near, Fragment.from(wholeNodes(blocks, false)));
}
