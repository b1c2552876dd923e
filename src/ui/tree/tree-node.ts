import { type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';

/** Where a label is shown. A label that follows another one on its row has neither. */
interface LabelPlace {
  firstInList?: boolean;
  /** As the header of the context menu. */
  forContext?: boolean;
}

/** An entry of a tree. Its owner makes the record and keeps it current. */
export interface TreeNode {
  /** Unique within the tree. */
  id: string;
  /** Markup: the owner escapes what others wrote. */
  label?: MarkupText;
  getLabel?(place?: LabelPlace): MarkupText;
  children?: TreeNode[];
  /** The branch is open when it is drawn. The user's opening and closing don't change this. */
  open?: boolean;
  className?: string;
  /** Neither the node nor what is below it shows. */
  invisibleNode?: boolean;
}

/** What a node is called on the page. */
export function labelOf(node: TreeNode, place?: LabelPlace): Markup {
  return trusted(node.getLabel?.(place) ?? node.label ?? '??');
}

/** The children that can show. */
export function visibleChildren({ children = [] }: TreeNode): TreeNode[] {
  return children.filter((child) => !child.invisibleNode);
}

/** The only child of a node, the only child of that one, and so on. */
export function chainBelow(head: TreeNode): TreeNode[] {
  const chain: TreeNode[] = [];
  for (let { children } = head; children?.length === 1; ) {
    const child = children[0] as TreeNode;
    if (child.invisibleNode) break;
    chain.push(child);
    children = child.children;
  }
  return chain;
}
