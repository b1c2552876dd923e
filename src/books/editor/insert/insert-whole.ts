import { GapCursor } from 'prosemirror-gapcursor';
import { Fragment, type Node, Slice } from 'prosemirror-model';
import { NodeSelection, TextSelection, type Transaction } from 'prosemirror-state';
import { deleteSelected, isWhole, repeat, trial } from '../blocks/whole-blocks.ts';

/**
 * Replaces the selection with content. If the content, or what is around the selection, can't stay whole there, inserts
 * it at the next place behind. Selected moves stay. Everything from menus, files and other programs comes in here.
 */
export function insertWhole(tr: Transaction, content: Slice | Node): Transaction {
  const slice = content instanceof Slice ? content : new Slice(Fragment.from(content), 0, 0);
  const { selection } = tr;
  const isMoves = selection instanceof NodeSelection && selection.node.type.name === 'move_list';
  if (!isMoves) deleteSelected(tr);
  if (selection instanceof NodeSelection) goTo(tr, isMoves ? selection.to : tr.mapping.map(selection.from));
  const amount = amountOf(tr.doc.content) + amountOf(slice.content);
  for (const [from, to, form] of attemptsFor(tr, slice)) {
    const change = trial(tr);
    try {
      change.replaceRange(from, to, form).doc.check();
    } catch {
      continue; // the library can't fit some content into some places
    }
    const isEmptyPage = from < to && tr.doc.resolve(from).depth < 2;
    if (amountOf(change.doc.content) !== amount || !(isEmptyPage || isWhole(change, tr.selection))) continue;
    repeat(tr, change);
    // If the content has divided a line, the rest of the line counts as another change behind it.
    const ends: number[] = [];
    tr.mapping.maps.at(-1)?.forEach((_oldStart, _oldEnd, _newStart, newEnd) => void ends.push(newEnd));
    if (ends[0] !== undefined) goBehind(tr, ends[0]);
    break;
  }
  return tr.scrollIntoView();
}

/** Where content could go, in which form, and what it would replace there. The best place comes first. */
function attemptsFor({ doc, selection }: Transaction, slice: Slice): [from: number, to: number, form: Slice][] {
  const { $from, from } = selection;
  const [book] = slice.content.content;
  // A book or chapter that was cut as a whole comes back without the empty pages that were left of it.
  const emptied: [from: number, to: number, form: Slice][] = [];
  if (book && isWholeBook(book)) {
    const isLike = (page: Node | null) => page?.type === book.firstChild?.type;
    if (isLike(doc.child(0).firstChild) && doc.textContent === '')
      emptied.push([0, doc.content.size, new Slice(slice.content, 0, 0)]);
    if (isLike($from.node(2)) && $from.node(2).textContent === '')
      emptied.push([$from.before(2), $from.after(2), new Slice(book.content, 0, 0)]);
  }
  const forms = [slice];
  for (let loose = withoutPages(slice); loose.size > 0; loose = withoutPages(loose)) forms.push(loose);
  // Several lines don't go into a title, nor do whole pages into a line.
  const hasRoom = isLine(slice) || !$from.parent.type.spec.placeholder;
  const here = hasRoom ? forms.slice(0, slice.openStart > 0 ? forms.length : 1) : [];
  // At the end of a page, the content may go on with other pages.
  const isAtEnd = $from.end(2) === from + $from.depth - 2;
  const ends = isAtEnd ? [from, $from.after(2)] : [from];
  const behind = Array.from({ length: $from.depth }, (_, i) => $from.after($from.depth - i));
  return [
    ...emptied,
    ...here.flatMap((form) => ends.map((to) => [from, to, form] as [number, number, Slice])),
    ...forms.flatMap((form) => behind.map((place) => [place, place, form] as [number, number, Slice])),
  ];
}

/** The amount of text and pictures. Moves count twice, so that text can't become moves unnoticed. */
function amountOf(content: Fragment): number {
  let amount = content.textBetween(0, content.size, '', ' ').length;
  content.descendants(({ type, textContent }) => {
    if (type.name === 'move_list') amount += textContent.length;
  });
  return amount;
}

/** Whether content only continues a line. What was copied in a book is still inside its chapter and its game. */
function isLine({ content: { firstChild, childCount }, openStart }: Slice): boolean {
  if (!firstChild || firstChild.isInline) return true;
  if (childCount > 1 || openStart === 0) return false;
  return firstChild.isTextblock || isLine(new Slice(firstChild.content, openStart - 1, 0));
}

const isWholeBook = (node: Node) =>
  node.type.name === 'book' && [node, ...node.children].every(({ type, content }) => type.validContent(content));

/** The same content without the pages around it. Their titles become paragraphs. */
function withoutPages({ content, openStart, openEnd }: Slice): Slice {
  const isPage = content.firstChild?.type.spec.group === 'page';
  if (!isPage && content.firstChild?.type.name !== 'book') return Slice.empty;
  const blocks = content.content.flatMap(({ children }) =>
    children.map((node) =>
      isPage && node.type.spec.placeholder ? node.type.schema.node('paragraph', null, node.content) : node,
    ),
  );
  return new Slice(Fragment.from(blocks), Math.max(0, openStart - 1), Math.max(0, openEnd - 1));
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
  const { nodeBefore, nodeAfter } = tr.doc.resolve(place);
  const isText = (node: Node | null) => node?.isTextblock && !node.isAtom;
  let last = nodeBefore;
  let end = place - 1;
  for (; last && !last.isTextblock && !last.type.spec.isolating; end--) last = last.lastChild;
  goTo(tr, isText(last) ? end : isText(nodeAfter) ? place + 1 : place);
}
