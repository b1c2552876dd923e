import type { Node, ResolvedPos } from 'prosemirror-model';
import { Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { type FoundNode, isWholeGame, movesIn } from './find-games.ts';
import { mergeIntoCopy } from './merge-games.ts';
import { addedBy, holdsText, overlap, overlaps, type Range, rangeOf, type Written } from './ranges.ts';

/**
 * Restores the parts of a text that have been deleted since. A game is restored as a whole. `base` is the document
 * before the latest changes of both sides.
 */
export function restoreText(tr: Transaction, { doc, ranges, toResult, cursor }: Written, base: Node): void {
  const isGone = (place: number) => toResult.mapResult(place, 1).deletedAfter;
  const put = (place: number, ...nodes: Node[]) => insertNear(tr, tr.mapping.map(toResult.map(place), 1), nodes);
  doc.descendants((node, place) => {
    const inside = ranges.filter((range) => overlaps(range, rangeOf(node, place)));
    if (inside.length === 0) return false;
    if (isWholeGame(node) && isGone(place)) {
      const moves = movesIn({ node, place });
      if (moves && inside.some((range) => holdsText(doc, range, rangeOf(moves.node, moves.place)))) {
        if (!mergeIntoCopy(tr, node, base)) put(place, node);
        return false;
      }
    }
    if (!node.isTextblock) return node.type.name !== 'move_list';
    const lost = inside.flatMap((range) => lettersOf({ node, place }, range, isGone));
    if (isGone(place) && lost[0]) {
      const texts = lost.map((part) => part.node);
      const end = findWordsBefore(tr.doc, doc.resolve(lost[0].place));
      if (end === undefined) put(lost[0].place, ...texts);
      else tr.insert(end, texts);
      const [restored] = addedBy(tr.mapping.maps.slice(-1));
      // Otherwise, the author would write the rest of the sentence into another paragraph.
      const isWriting = cursor !== undefined && cursor > place && cursor < place + node.nodeSize;
      if (isWriting && restored) tr.setSelection(Selection.near(tr.doc.resolve(restored.to), -1));
    } else for (const part of lost) put(part.place, part.node);
    return true;
  });
}

/**
 * Finds the words before `$place` in a document that has lost their paragraph. The new book may have them, too, or
 * another author has already put them back. Returns the end of their new paragraph.
 */
function findWordsBefore(doc: Node, { parent, parentOffset }: ResolvedPos): number | undefined {
  const before = parent.textBetween(0, parentOffset);
  let end: number | undefined;
  doc.descendants((node, place) => {
    if (!node.isTextblock) return true;
    const { type, textContent } = node;
    if (type === parent.type && textContent && before.endsWith(textContent)) end = place + node.nodeSize - 1;
    return false;
  });
  return end;
}

/** Where authors go on writing after another one has replaced the book. `$cursor` is where they were. */
export function cursorInNewBook(doc: Node, $cursor: ResolvedPos): Selection {
  const end = findWordsBefore(doc, $cursor);
  return end === undefined ? Selection.atEnd(doc) : TextSelection.create(doc, end);
}

/** The letters of a paragraph that are in a range, and whose place `suits`. Letters in a row are one piece. */
function lettersOf({ node: block, place }: FoundNode, range: Range, suits: (place: number) => boolean): FoundNode[] {
  const pieces: FoundNode[] = [];
  block.forEach((node, offset) => {
    const start = place + 1 + offset;
    const { from, to } = overlap(range, rangeOf(node, start));
    for (let at = from; node.isText && at < to; at++) {
      if (!suits(at)) continue;
      let end = at + 1;
      while (end < to && suits(end)) end++;
      pieces.push({ node: node.cut(at - start, end - start), place: at });
      at = end;
    }
  });
  return pieces;
}

/**
 * Inserts text at a place if it is allowed there, else in a paragraph of its own. Inserts a block at the nearest place
 * after this one where it is allowed.
 */
function insertNear(tr: Transaction, place: number, nodes: Node[]): void {
  const $place = tr.doc.resolve(place);
  const { parent } = $place;
  const [first] = nodes;
  if (!first) return;
  if (first.isInline && parent.isTextblock && parent.canReplaceWith($place.index(), $place.index(), first.type)) {
    tr.insert(
      place,
      nodes.map((node) => node.mark(parent.type.allowedMarks(node.marks))),
    );
    return;
  }
  const block = first.isInline ? tr.doc.type.schema.node('paragraph', null, nodes) : first;
  for (const $near of [$place, Selection.near($place).$from]) {
    for (let depth = $near.depth; depth >= 0; depth--) {
      const index = $near.indexAfter(depth);
      if (!$near.node(depth).canReplaceWith(index, index, block.type)) continue;
      tr.insert(depth === $near.depth ? $near.pos : $near.after(depth + 1), block);
      return;
    }
  }
}
