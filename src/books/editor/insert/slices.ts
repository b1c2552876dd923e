import { Fragment, type Node, type ResolvedPos, Slice } from 'prosemirror-model';
import { isBlock } from '../../document/block-kinds.ts';
import { movesText } from '../../document/move-list-node.ts';

type Edge = 'firstChild' | 'lastChild';

export const isPage = ({ type }: Node) => type.name === 'book' || type.spec.group === 'page';

/** The nodes around the start or end of content, down to a line, or to what holds moves or a picture. */
export function pathTo(edge: Edge, content: Fragment): Node[] {
  const node = content[edge];
  return node && !node.isAtom ? [node, ...pathTo(edge, node.content)] : [];
}

/** Whether the first or last line of a slice is to be joined to the line at the cursor. */
export function isOpen(edge: Edge, { content, openStart, openEnd }: Slice): boolean {
  const path = pathTo(edge, content);
  return Boolean(path.at(-1)?.isTextblock) && (edge === 'firstChild' ? openStart : openEnd) >= path.length;
}

/** Makes a slice of whole lines or blocks. Text and pictures become an open line. */
export function toSlice(content: Slice | Node): Slice {
  const slice = content instanceof Slice ? content : new Slice(Fragment.from(content), 0, 0);
  const { firstChild } = slice.content;
  if (!firstChild?.isInline) return slice;
  return new Slice(Fragment.from(firstChild.type.schema.node('paragraph', null, slice.content)), 1, 1);
}

const toParagraph = ({ type, content }: Node) => type.schema.node('paragraph', null, content);

const isComplete = ({ type, content }: Node) => type.validContent(content);

/** Whether nothing is missing in a node, such as the title of a chapter. */
export const isSound = (node: Node): boolean => isComplete(node) && node.children.every(isSound);

/** Adds what an incomplete node needs, such as the line of an item from which only an inner list was copied. */
function filled(node: Node): Node[] {
  if (isSound(node)) return [node];
  const children = node.children.flatMap(filled);
  const whole = node.type.createAndFill(node.attrs, children);
  return whole ? [whole] : children;
}

/** The same content as whole blocks and chapters. Other pages become blocks, their titles paragraphs. */
export function wholeNodes(content: Fragment, keepsChapters: boolean): Node[] {
  return content.content.flatMap((node) => {
    if (node.type.spec.placeholder) return toParagraph(node);
    const isFrame = isPage(node) ? !keepsChapters || node.type.name !== 'chapter' : node.type.name === 'list_item';
    const isCut = !isSound(node) && (isPage(node) || node.childCount === 1);
    return isFrame || isCut ? wholeNodes(node.content, keepsChapters) : filled(node);
  });
}

/** The same content without its first line. */
export function withoutFirstLine(content: Fragment): Fragment {
  const first = content.firstChild;
  if (!first) return content;
  const rest = first.isTextblock ? Fragment.empty : withoutFirstLine(first.content);
  return rest.size > 0 ? content.replaceChild(0, first.copy(rest)) : content.cut(first.nodeSize);
}

/**
 * Content in which problems, games and variations are whole. Of those that are only partly selected, it has the words of
 * the title, because a cut leaves their moves where they are.
 */
const withoutCutBlocks = ({ content }: Fragment, openStart: number, openEnd: number, isStartWhole: boolean): Fragment =>
  Fragment.from(
    content.flatMap((node, i) => {
      const [start, end] = [i === 0 ? openStart : 0, i === content.length - 1 ? openEnd : 0];
      if (start <= 0 && end <= 0) return node;
      if (isBlock(node.type.name)) return isStartWhole && end <= 0 ? node : toParagraph(node.child(0));
      const inside = withoutCutBlocks(node.content, start - 1, end - 1, isStartWhole);
      return node.type.name === 'chess_problem_group' ? inside.content : node.copy(inside);
    }),
  );

/**
 * Reads what was copied, from the start or the middle of a line to the end or the middle of another. A heading, item or
 * title that was copied as a whole, with other lines, stays one. Paragraphs and parts of lines are joined to others.
 */
export function readCopied(slice: Slice, isStartWhole: boolean, isEndWhole: boolean): Slice {
  const content = withoutCutBlocks(slice.content, slice.openStart, slice.openEnd, isStartWhole);
  const open = (edge: Edge, depth: number, isWhole: boolean) => {
    const path = pathTo(edge, content);
    const isParagraph = path.find((node) => !isPage(node))?.type.name === 'paragraph';
    const incomplete = path.findLastIndex((node) => !isComplete(node)) + 1; // the library can't close these
    return Math.max(incomplete, isWhole && !isParagraph ? 0 : Math.min(depth, path.length));
  };
  return new Slice(
    content,
    open('firstChild', slice.openStart, isStartWhole),
    open('lastChild', slice.openEnd, isEndWhole),
  );
}

/** Prepares selected content for the clipboard. */
export function copySelected({ $from, $to }: { $from: ResolvedPos; $to: ResolvedPos }, slice: Slice): Slice {
  // Without its list, a selected item would be pasted as a numbered one.
  const isItem = slice.content.firstChild?.type.name === 'list_item';
  const whole = isItem ? new Slice(Fragment.from($from.parent.copy(slice.content)), 0, 0) : slice;
  const [hasStart, hasEnd] = [$from.parentOffset === 0, $to.end() === $to.pos];
  const isPart = $from.sameParent($to) && !(hasStart && hasEnd); // such as the first words of an item
  return readCopied(whole, hasStart && !isPart, hasEnd && !isPart);
}

/**
 * What other programs get of copied content. Several games, or a single one, become PGN. With their titles, these programs
 * couldn't read them.
 */
export function plainText({ content }: Slice): string {
  const games: string[] = [];
  let hasText = false;
  content.descendants((node) => {
    const moves = isBlock(node.type.name) ? node.lastChild?.firstChild : node.type.name === 'move_list' && node;
    if (moves) games.push(movesText(moves));
    else if (node.isText) hasText = true;
    return !moves;
  });
  if (games.length > 0 && !hasText) return games.join('\n\n');
  return content.textBetween(0, content.size, '\n\n', ({ type }) => (type.name === 'hard_break' ? '\n' : ''));
}
