import { Fragment, type Node, type ResolvedPos, Slice } from 'prosemirror-model';
import { NodeSelection, type Selection, type Transaction } from 'prosemirror-state';
import { canSplit, ReplaceStep } from 'prosemirror-transform';
import { deleteSelected, JUDGED } from '../blocks/whole-blocks.ts';
import { goBehind, goIntoGroup } from './go-to.ts';
import { isOpen, isPage, isSound, pathTo, toSlice, wholeNodes, withoutFirstLine } from './slices.ts';

/**
 * Replaces the selection with content from a menu, the clipboard or a file. This is what an author sees who pastes
 * something into the middle of a line:
 *
 * - A single line becomes a part of it, also a heading or an item of a list. In an empty line, these stay what they are if
 *   they were copied as a whole.
 * - Of several paragraphs, the first one continues the text before the cursor. The text behind it continues the last one.
 * - Games, diagrams, lists and headings with text divide the line, and stand between its two parts.
 * - Chapters divide the open chapter. The last one goes on with the rest of it.
 *
 * A title takes a single line. Everything else comes behind its game or group of problems, or below the title of a page.
 */
export function insertWhole(tr: Transaction, content: Slice | Node): Transaction {
  const slice = toSlice(content);
  if (slice.content.size === 0) return tr; // such as from an empty clipboard
  const { selection } = tr;
  const kept = placeBesideKept(selection, slice.content);
  if (kept === undefined) deleteSelected(tr);
  const $place = tr.doc.resolve(kept ?? tr.mapping.map(selection.from));
  const isOutside = $place.depth < 2; // if the whole book was selected
  const $at = selection.empty || isOutside ? tr.selection.$from : $place;
  const end = restorePages(tr, $at, slice.content) ?? insertAt(tr, $at, slice);
  if (!goIntoGroup(tr, end)) goBehind(tr, end);
  return tr.setMeta(JUDGED, true).scrollIntoView();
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

const isEmpty = (node: Node) => node.textBetween(0, node.content.size, '', ' ') === '';

/**
 * Brings back a book or chapter that was cut as a whole, in place of the empty pages that were left of it. Returns the
 * end of what it has inserted, or undefined for other content.
 */
function restorePages(tr: Transaction, $at: ResolvedPos, { firstChild: cut }: Fragment): number | undefined {
  if (cut?.type.name !== 'book' || !isSound(cut) || !isEmpty($at.node(2))) return undefined;
  const book = $at.node(1);
  const [first, last] = isEmpty(book) ? [0, book.childCount] : [$at.index(1), $at.index(1) + 1];
  if (book.child(first).type !== cut.child(0).type || !book.canReplace(first, last, cut.content)) return undefined;
  const from = $at.posAtIndex(first, 1);
  tr.replaceWith(from, $at.posAtIndex(last, 1), cut.content);
  return from + cut.content.size;
}

/** Whether a node is a line that can be divided, and not a title. */
const isText = ({ isTextblock, isAtom, type }: Node) => isTextblock && !isAtom && !type.spec.placeholder;

/** Whether a place is in an empty line that belongs to no list or quote. */
const isNewLine = ({ parent, depth }: ResolvedPos) =>
  depth === 3 && parent.type.name === 'paragraph' && parent.childCount === 0;

/**
 * Inserts content between the two parts of the line at the cursor, and returns its end. Its first and last line are
 * joined to these parts if they are open.
 */
function insertAt(tr: Transaction, $at: ResolvedPos, slice: Slice): number {
  const line = lineToJoin($at, slice);
  const lineEnd = line && insertText(tr, $at, line);
  const isJoined = lineEnd !== undefined;
  const [blocks, chapters] = partsOf($at, isJoined ? withoutFirstLine(slice.content) : slice.content);
  const isLastOpen = chapters.size === 0 && isOpen('lastChild', slice);
  const replacedEnd = isJoined ? undefined : replaceLine(tr, $at, blocks);
  const end = replacedEnd ?? insertBlocks(tr, lineEnd ?? $at.pos, blocks, isLastOpen);
  return chapters.size > 0 ? insertChapters(tr, end, chapters) : end;
}

/** The first line of content, if it becomes a part of the line at the cursor. */
function lineToJoin($at: ResolvedPos, slice: Slice): Node | undefined {
  const path = pathTo('firstChild', slice.content).filter((node) => !isPage(node));
  const line = path.at(-1);
  if (!line?.isTextblock) return undefined;
  const isOnly = withoutFirstLine(slice.content).size === 0;
  const isPart = isOpen('firstChild', slice);
  // In a new line, headings, items and quotes stay what they are. Some words of them are only text.
  if (isNewLine($at) && !(isOnly && isPart)) return path.some(({ type }) => type.spec.defining) ? undefined : line;
  // In an empty item of a list, several pasted items begin with that one.
  const isNewItem = $at.parent.childCount === 0 && $at.node(-1).type.name === 'list_item';
  const fillsItem = isNewItem && !line.type.spec.placeholder;
  return isOnly || (isText($at.parent) && (fillsItem || isPart)) ? line : undefined;
}

/** Text that can contain lines of code, with line breaks that a paragraph can show. */
function withBreaks(node: Node): Node[] {
  const { schema } = node.type;
  const parts = node.text?.split(/(\n)/).filter(Boolean);
  return parts?.map((part) => (part === '\n' ? schema.node('hard_break') : schema.text(part, node.marks))) ?? [node];
}

/** Inserts the text of a line into the one at the cursor. Returns its end, or undefined if it can't be there. */
function insertText(tr: Transaction, $at: ResolvedPos, line: Node): number | undefined {
  const { parent, pos } = $at;
  if (!parent.isTextblock || parent.isAtom) return undefined;
  const canBreak = isText(parent) && !parent.type.spec.code;
  const nodes = canBreak ? line.children.flatMap(withBreaks) : line.children;
  const text = Fragment.from(nodes.map((node) => node.mark(parent.type.allowedMarks(node.marks))));
  if (!parent.canReplace($at.index(), $at.index(), text)) return undefined;
  tr.insert(pos, text);
  return pos + text.size;
}

/** Divides content into blocks for the open page, and chapters behind them. */
function partsOf($at: ResolvedPos, content: Fragment): [blocks: Fragment, chapters: Fragment] {
  const nodes = wholeNodes(content, true);
  const first = nodes.findIndex(isPage);
  const chapters = Fragment.from(nodes.slice(first));
  if (chapters.content.every(isPage) && placeForChapters($at, chapters) !== undefined)
    return [Fragment.from(nodes.slice(0, first)), chapters];
  const blocks = Fragment.from(wholeNodes(content, false));
  const only = blocks.childCount === 1 ? blocks.firstChild : null;
  const around = isText($at.parent) ? $at.node(-1) : $at.parent;
  // Items go into the list around the cursor, and the lines of a quote into the quote there.
  const isAlike = !around.inlineContent && [only?.type, only?.firstChild?.type].includes(around.type);
  return [only && isAlike ? only.content : blocks, Fragment.empty];
}

/** Inserts blocks in place of an empty line, and returns their end. Returns undefined if the line has to stay. */
function replaceLine(tr: Transaction, $at: ResolvedPos, blocks: Fragment): number | undefined {
  if (!isText($at.parent) || $at.parent.childCount > 0) return undefined;
  const index = $at.index(-1);
  if (!$at.node(-1).canReplace(index, index + 1, blocks)) return undefined; // such as the first line of an item
  tr.replaceWith($at.before(), $at.after(), blocks);
  return $at.before() + blocks.size;
}

/**
 * Inserts blocks, and returns the place of the text that follows in the same line. If the last line of the blocks is open,
 * joins it to that text, unless only one of the two is in a list, or is code.
 */
function insertBlocks(tr: Transaction, place: number, blocks: Fragment, isLastOpen: boolean): number {
  if (blocks.size === 0) return place;
  const { parent, parentOffset } = tr.doc.resolve(place);
  const $start = leave(tr, place, ($gap) => $gap.parent.canReplace($gap.index(), $gap.index(), blocks));
  tr.insert($start.pos, blocks);
  const end = $start.pos + blocks.size;
  if (!isText(parent) || parentOffset === parent.content.size) return end;
  const rest = pathTo('firstChild', Fragment.from(tr.doc.resolve(end).nodeAfter));
  const last = pathTo('lastChild', blocks);
  const { length } = rest;
  const isAlike = isLastOpen && length === last.length && rest.every(({ type }, i) => type === last[i]?.type);
  const isJoined = isAlike && !tr.maybeStep(new ReplaceStep(end - length, end + length, Slice.empty)).failed;
  return isJoined ? end - length : end + length;
}

/** Inserts chapters. If they divide another one, the last of them goes on with the rest of that. */
function insertChapters(tr: Transaction, place: number, chapters: Fragment): number {
  if (tr.doc.resolve(place).node(2).type.name === 'chapter') {
    const $gap = leave(tr, place, ({ parent }) => isPage(parent));
    const isBehindTitle = $gap.index() === 1;
    if (!isBehindTitle && $gap.nodeAfter) {
      const content = Fragment.from($gap.parent.copy()).append(chapters);
      tr.step(new ReplaceStep($gap.pos, $gap.pos, new Slice(content, 1, 1)));
      return $gap.pos + chapters.size;
    }
  }
  const behind = placeForChapters(tr.doc.resolve(place), chapters) ?? place;
  tr.insert(behind, chapters);
  return behind + chapters.size;
}

/** The next place behind a page where chapters can be. There is none behind the conclusion of a book. */
function placeForChapters($at: ResolvedPos, chapters: Fragment): number | undefined {
  const book = $at.node(1);
  for (let index = $at.indexAfter(1); index <= book.childCount; index++) {
    if (book.canReplace(index, index, chapters)) return $at.posAtIndex(index, 1);
  }
  return undefined;
}

/**
 * Leaves the nodes around a place, up to the first one that has room. Divides lines, lists and quotes, but goes behind
 * everything else.
 */
function leave(tr: Transaction, place: number, hasRoom: ($place: ResolvedPos) => boolean): ResolvedPos {
  let $place = tr.doc.resolve(place);
  while (!hasRoom($place)) {
    const { parent, parentOffset, pos } = $place;
    const { spec, name } = parent.type;
    const isWhole = spec.isolating || spec.placeholder || name === 'chess_problem_group';
    let next = $place.after();
    if (!isWhole && parentOffset === 0) next = $place.before();
    else if (!isWhole && parentOffset < parent.content.size && canSplit(tr.doc, pos)) {
      tr.split(pos);
      next = pos + 1;
    }
    $place = tr.doc.resolve(next);
  }
  return $place;
}
