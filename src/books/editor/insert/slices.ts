import { Fragment, type Node, Slice } from 'prosemirror-model';
import { isBlock } from '../../document/block-kinds.ts';

type Edge = 'firstChild' | 'lastChild';

export const isPage = ({ type }: Node) => type.name === 'book' || type.spec.group === 'page';
export const isComplete = ({ type, content }: Node) => type.validContent(content);

/** The text of content that is only a line, or part of one. */
export function lineOf(content: Fragment): Fragment | undefined {
  const { firstChild, childCount } = content;
  if (!firstChild || firstChild.isInline) return content;
  const isAround = childCount === 1 && !firstChild.isAtom && (firstChild.isTextblock || firstChild.childCount > 0);
  return isAround ? lineOf(firstChild.content) : undefined;
}

/** The nodes around the start or end of content, down to a line, or to what holds moves or a picture. */
export function pathTo(edge: Edge, content: Fragment): Node[] {
  const node = content[edge];
  return node && !node.isAtom ? [node, ...pathTo(edge, node.content)] : [];
}

export const endsInLine = (path: readonly Node[]) => Boolean(path.at(-1)?.isTextblock);

/** Whether the first or last line of a slice is to be joined to the line at the cursor. */
export function isOpen(edge: Edge, { content, openStart, openEnd }: Slice): boolean {
  const path = pathTo(edge, content);
  return endsInLine(path) && (edge === 'firstChild' ? openStart : openEnd) >= path.length;
}

const toParagraph = ({ type, content }: Node) => type.schema.node('paragraph', null, content);

/** The same content without the pages around it. Their titles become paragraphs. */
export const withoutPages = ({ content }: Fragment): Fragment =>
  Fragment.from(
    content.flatMap((node) => {
      if (isPage(node)) return withoutPages(node.content).content;
      return node.type.spec.placeholder ? toParagraph(node) : node;
    }),
  );

/**
 * Content in which problems, games and variations are whole. Of those that are only partly selected, it has the words of
 * the title, because a cut leaves their moves where they are.
 */
const withoutCutBlocks = ({ content }: Fragment, openStart: number, openEnd: number): Fragment =>
  Fragment.from(
    content.flatMap((node, i) => {
      const [start, end] = [i === 0 ? openStart : 0, i === content.length - 1 ? openEnd : 0];
      if (start <= 0 && end <= 0) return node;
      if (isBlock(node.type.name)) return toParagraph(node.child(0));
      const inside = withoutCutBlocks(node.content, start - 1, end - 1);
      return node.type.name === 'chess_problem_group' ? inside.content : node.copy(inside);
    }),
  );

/**
 * Reads what was copied, from the start or the middle of a line to the end or the middle of another. A heading, item or
 * title that was copied as a whole, with other lines, stays one. Paragraphs and parts of lines are joined to others.
 */
export function readCopied(slice: Slice, isStartWhole: boolean, isEndWhole: boolean): Slice {
  const content = withoutCutBlocks(slice.content, slice.openStart, slice.openEnd);
  const open = (edge: Edge, depth: number, isWhole: boolean) => {
    const path = pathTo(edge, content);
    // The library can't close an incomplete block, not even one that ends before the selection does.
    const incomplete = path.findLastIndex((node) => !isComplete(node)) + 1;
    const closed = Math.max(incomplete, path.findLastIndex(isPage) + 1);
    const isKept = isWhole && path[closed]?.type.name !== 'paragraph';
    return Math.max(incomplete, Math.min(depth, isKept ? closed : path.length));
  };
  return new Slice(
    content,
    open('firstChild', slice.openStart, isStartWhole),
    open('lastChild', slice.openEnd, isEndWhole),
  );
}
