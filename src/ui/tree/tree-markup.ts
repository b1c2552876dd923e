import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { chainBelow, labelOf, type TreeNode, visibleChildren } from './tree-node.ts';

/** How a tree is laid out. */
export interface TreeLayout {
  /** A run of only children stands on one row. */
  chains: boolean;
  /** What is below a closed branch is left out. */
  progressive: boolean;
  isOpen(head: TreeNode, isChain: boolean): boolean;
}

/** Writes the items of a tree, and notes whose labels they hold. */
export class TreeMarkup {
  /** The nodes written so far, in the order of their labels. */
  readonly nodes: TreeNode[] = [];
  private readonly _layout: TreeLayout;

  constructor(layout: TreeLayout) {
    this._layout = layout;
  }

  /** The row that begins with a node, and the list below that row. */
  item(head: TreeNode, children = head.children ?? []): Markup {
    const { chains, progressive, isOpen } = this._layout;
    const isChain = chains && children.length === 1;
    const chain = isChain ? chainBelow(head) : [];
    const last = chain.at(-1) ?? head;
    const isBranch = isChain ? (last.children?.length ?? 0) > 1 : children.length > 0;
    const open = isBranch && isOpen(head, isChain);
    const first = isBranch ? this._branch(head, open, isChain) : this._span(head, 'ov-tree-leaf', true);
    const rest = chain.map((node) => this._span(node, 'ov-tree-collapsed-child', false));
    const list = isBranch && (open || !progressive) && this.list(isChain ? last : { ...head, children });
    const count = children.length > 0 && (children.length > 1 ? 'ov-tree-multi-child' : 'ov-tree-single-child');
    const expanded = isBranch && html` aria-expanded="${String(open)}"`;
    return html`<li role="treeitem" tabindex="-1" class="${count}"${expanded}>${first}${rest}${list}</li>`;
  }

  /** The items of a node's children. */
  list(parent: TreeNode): Markup {
    return html`<ul role="group">${this.items(parent)}</ul>`;
  }

  items(parent: TreeNode): Markup {
    return html`${visibleChildren(parent).map((child) => this.item(child))}`;
  }

  private _branch(node: TreeNode, open: boolean, isChain: boolean): Markup {
    const id = uniqueId();
    const label = this._label(node, isChain && 'ov-tree-collapsed-child', true);
    return html`<input type="checkbox" id="${id}" class="ov-tree-expander-checkbox" tabindex="-1"${open && html` checked`}><label for="${id}" ${label.attributes}>${label.text}</label>`;
  }

  private _span(node: TreeNode, kind: string, isFirst: boolean): Markup {
    const label = this._label(node, kind, isFirst);
    return html`<span role="button" ${label.attributes}${!isFirst && html` tabindex="-1"`}>${label.text}</span>`;
  }

  private _label(node: TreeNode, kind: string | false, isFirst: boolean) {
    this.nodes.push(node);
    return {
      attributes: html`data-id="${encodeURIComponent(node.id)}" class="ov-tree-label ov-long-pressable ${kind}"`,
      text: html`<span class="ov-tree-label-span ${node.className}">${rowLabel(node, isFirst)}</span>`,
    };
  }
}

/** A node's label as it stands on a row. */
export function rowLabel(node: TreeNode, isFirst: boolean): Markup {
  return labelOf(node, isFirst ? { firstInList: true } : undefined);
}
