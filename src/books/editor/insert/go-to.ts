import { GapCursor } from 'prosemirror-gapcursor';
import type { Node } from 'prosemirror-model';
import { TextSelection, type Transaction } from 'prosemirror-state';
import { CursorBetween } from '../together/cursor-between.ts';
import { isPage } from './slices.ts';

/** Puts the cursor at a place in a group of problems, so that the next problem goes there. Elsewhere, returns false. */
export function goIntoGroup(tr: Transaction, place: number): boolean {
  const $place = tr.doc.resolve(place);
  if ($place.parent.type.name !== 'chess_problem_group') return false;
  tr.setSelection(new GapCursor($place));
  return true;
}

/** Puts the cursor at a place, or at the next one behind where text can stand. */
export function goTo(tr: Transaction, place: number): void {
  const $place = tr.doc.resolve(Math.min(place, tr.doc.content.size - 2)); // behind its last page, a book has no room
  const { type } = tr.doc.type.schema.node('paragraph');
  const isText = $place.parent.inlineContent && !$place.parent.isAtom;
  let depth = isText ? 0 : $place.depth;
  const index = () => $place.indexAfter(depth);
  while (depth > 1 && !$place.node(depth).canReplaceWith(index(), index(), type)) depth--;
  const $gap = depth > 1 && tr.doc.resolve($place.posAtIndex(index(), depth));
  tr.setSelection($gap ? new CursorBetween($gap) : TextSelection.between($place, $place, -1));
}

/**
 * Puts the cursor behind something: at the end of its text, or into the text that follows. Without one, the library would
 * go on to the next title, perhaps of another chapter.
 */
export function goBehind(tr: Transaction, place: number): void {
  const isText = (node: Node | null) => Boolean(node?.isTextblock && !node.isAtom);
  const isAround = (node: Node) => isPage(node) || !(node.inlineContent || node.type.spec.isolating);
  let $end = tr.doc.resolve(place);
  while ($end.depth > 1 && !$end.parent.inlineContent && !$end.nodeBefore) $end = tr.doc.resolve($end.before());
  while ($end.nodeBefore?.lastChild && isAround($end.nodeBefore)) $end = tr.doc.resolve($end.pos - 1);
  goTo(tr, $end.pos + (isText($end.nodeBefore) ? -1 : Number(isText($end.nodeAfter))));
}
