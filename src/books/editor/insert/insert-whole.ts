import { GapCursor } from 'prosemirror-gapcursor';
import { Fragment, type Node, type ResolvedPos, Slice } from 'prosemirror-model';
import { NodeSelection, type Selection, TextSelection, type Transaction } from 'prosemirror-state';
import { deleteSelected, isWhole, JUDGED, repeat, trial } from '../blocks/whole-blocks.ts';
import { endsInLine, isComplete, isOpen, isPage, lineOf, pathTo, withoutPages } from './slices.ts';

/**
 * Replaces the selection with content. If the content, or what is around the selection, can't stay whole there, inserts
 * it at the next place behind. Everything from menus, files and other programs comes in here.
 */
export function insertWhole(tr: Transaction, content: Slice | Node): Transaction {
  const slice = content instanceof Slice ? content : new Slice(Fragment.from(content), 0, 0);
  if (slice.content.size === 0) return tr; // such as from an empty clipboard
  const { selection } = tr;
  const kept = placeBesideKept(selection, slice.content);
  if (kept === undefined) deleteSelected(tr);
  const $place = tr.doc.resolve(kept ?? tr.mapping.map(selection.from));
  const isOutside = $place.depth < 2; // if the whole book was selected
  const $at = selection.empty || isOutside ? tr.selection.$from : $place;
  const [old, added] = [measure(tr.doc.content), measure(slice.content)];
  let best: Transaction | undefined;
  for (const insert of waysToInsert($at, slice)) {
    const change = trial(tr);
    try {
      insert(change);
      change.doc.check();
    } catch {
      continue; // the library can't fit some content into some places
    }
    const { amount, flaws } = measure(change.doc.content);
    const isSound = change.getMeta(JUDGED) || isWhole(change, new GapCursor($at));
    if (!isSound || amount !== old.amount + added.amount) continue;
    const isClean = flaws <= old.flaws + added.flaws;
    if (isClean || !best) best = change;
    if (isClean) break;
  }
  if (best) repeat(tr, best);
  // If the content has divided a line, the rest of the line counts as another change behind it.
  const ends: number[] = [];
  best?.mapping.maps.at(-1)?.forEach((_oldStart, _oldEnd, _newStart, newEnd) => void ends.push(newEnd));
  if (ends[0] !== undefined && !goIntoGroup(tr, ends[0])) goBehind(tr, ends[0]);
  return tr.scrollIntoView();
}

/**
 * Selected moves aren't replaced: new content goes behind them. Nor is a selected group, if it gets problems: they go to
 * its end. Returns that place, or undefined if the content replaces the selection.
 */
function placeBesideKept(selection: Selection, { firstChild }: Fragment): number | undefined {
  const name = selection instanceof NodeSelection && selection.node.type.name;
  if (name === 'move_list') return selection.to;
  return name === 'chess_problem_group' && firstChild?.type.name === 'chess_problem' ? selection.to - 1 : undefined;
}

/** The ways to insert content at the cursor, or else behind what is around it. The best one comes first. */
function waysToInsert($from: ResolvedPos, slice: Slice): ((change: Transaction) => void)[] {
  const { content, openStart, openEnd } = slice;
  // Several lines don't go into a title.
  const here = lineOf(content) || !$from.parent.type.spec.placeholder ? [$from.pos] : [];
  const places = [...here, ...Array.from({ length: $from.depth }, (_, i) => $from.after($from.depth - i))];
  const at = (form: Slice) => (place: number) => (change: Transaction) => insertAt(change, place, form);
  return [
    (change) => restorePages(change, $from, content.firstChild),
    ...here.map(at(slice)),
    ...places.map(at(new Slice(content, 0, 0))),
    ...places.map(at(new Slice(withoutPages(content), openStart, openEnd))),
  ];
}

/** Brings back a book or chapter that was cut as a whole, in place of the empty pages that were left of it. */
function restorePages(change: Transaction, $from: ResolvedPos, book: Node | null): void {
  if (book?.type.name !== 'book' || ![book, ...book.children].every(isComplete)) throw new RangeError('No whole pages');
  const isEmpty = change.doc.textContent === '';
  const [from, to] = isEmpty ? [1, change.doc.content.size - 1] : [$from.before(2), $from.after(2)];
  const left = change.doc.nodeAt(from);
  if (left?.type !== book.firstChild?.type || left?.textContent !== '') throw new RangeError('No empty page');
  change.replaceWith(from, to, book.content).setMeta(JUDGED, true);
}

/**
 * Inserts content at a place. Between blocks, it gets a new line. In a line, its own first and last line are joined to
 * that if they are open. Otherwise the content comes between the two parts of the line, or beside it.
 */
function insertAt(change: Transaction, place: number, slice: Slice): void {
  const paragraph = change.doc.type.schema.node('paragraph');
  let $at = change.doc.resolve(place);
  if (!$at.parent.inlineContent && $at.parent.canReplaceWith($at.index(), $at.index(), paragraph.type))
    $at = change.insert(place, paragraph).doc.resolve(place + 1);
  const { pos, parent, parentOffset } = $at;
  const isNewLine = $at.depth === 3 && parent.eq(paragraph);
  const joinsFirst = !isNewLine && isOpen('firstChild', slice);
  const content = withoutFrames(slice.content, !joinsFirst && $at.node(-1).type.name === 'list_item');
  const { firstChild, lastChild } = content as { firstChild: Node; lastChild: Node };
  // The library would make a problem of a diagram, for instance, to fit it into a group.
  if (!parent.inlineContent && !parent.canReplace($at.index(), $at.index(), content)) throw new RangeError('No room');
  const line = lineOf(content);
  if (line && parent.inlineContent && !isNewLine) {
    change.insert(pos, line);
    return;
  }
  const [first, last] = [pathTo('firstChild', content), pathTo('lastChild', content)];
  const isAtEnd = parentOffset === parent.content.size;
  const joinsLast = endsInLine(last) && (isAtEnd ? !isPage(lastChild) : isOpen('lastChild', slice));
  const openStart = joinsFirst ? first.length : first.findLastIndex((node) => !isComplete(node)) + 1;
  const openEnd = joinsLast ? last.length : Number(isPage(lastChild));
  const from = joinsFirst ? pos : outOfLine($at, -1, firstChild);
  const to = joinsLast ? pos : outOfLine($at, 1, lastChild);
  change.replace(from, to, new Slice(content, openStart, openEnd));
}

/** The same content without an incomplete page or item around its start, nor a list that is inserted into another. */
function withoutFrames(content: Fragment, isInList: boolean): Fragment {
  const first = content.firstChild;
  const isList = isInList && first?.firstChild?.type.name === 'list_item';
  if (!first || !(isList || first.type.name === 'book' || !isComplete(first))) return content;
  return withoutFrames(first.content.append(content.cut(first.nodeSize)), isInList);
}

/** If a line begins or ends at a place, returns the place outside, and outside of lists that can't hold a node there. */
function outOfLine($at: ResolvedPos, side: -1 | 1, { type }: Node): number {
  const { parent, parentOffset, pos } = $at;
  if (!parent.inlineContent || parentOffset !== (side < 0 ? 0 : parent.content.size)) return pos;
  let { depth } = $at;
  for (; depth > 1; depth--) {
    const around = $at.node(depth - 1);
    const index = side < 0 ? $at.index(depth - 1) : $at.indexAfter(depth - 1);
    if (index !== (side < 0 ? 0 : around.childCount) || around.canReplaceWith(index, index, type)) break;
  }
  return side < 0 ? $at.before(depth) : $at.after(depth);
}

const FLAWED = ['chess_problem_group', 'learning_holder', 'conclusion'];

/**
 * Counts text and pictures, and flaws: empty lines, the groups into which a group was divided, and the pages that the
 * library makes of text that doesn't fit between chapters. Moves count twice, so that text can't become moves unnoticed.
 */
function measure(content: Fragment): { amount: number; flaws: number } {
  let amount = content.textBetween(0, content.size, '', ' ').length;
  let flaws = 0;
  content.descendants((node) => {
    if (node.type.name === 'move_list') amount += node.textContent.length;
    if ((node.isTextblock && node.childCount === 0) || FLAWED.includes(node.type.name)) flaws++;
  });
  return { amount, flaws };
}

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
  tr.setSelection($gap ? new GapCursor($gap) : TextSelection.between($place, $place, -1));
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
