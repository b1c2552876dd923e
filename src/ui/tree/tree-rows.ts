import { fill, html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import { TreeIndex } from './tree-index.ts';
import { expanderOf, isHead, itemOf, labelsOf, listOf, setButtonStops, textOf } from './tree-items.ts';
import { rowLabel, type TreeLayout, TreeMarkup } from './tree-markup.ts';
import type { TreeNode } from './tree-node.ts';

/**
 * Chains are open from the start, but not in a progressive tree of more nodes than this. Nearly every row of a
 * repertoire is a chain, a move and its one answer: the whole tree would be drawn at once.
 */
const MAX_NODES_WITH_OPEN_CHAINS = 1000;

/** The rows of one tree on the page, kept in step with its nodes. */
export class TreeRows {
  readonly index: TreeIndex;
  private readonly _list: Element;
  private readonly _layout: TreeLayout;
  private readonly _labels = new WeakMap<TreeNode, HTMLElement>();
  private readonly _nodes = new WeakMap<Element, TreeNode>();
  private readonly _texts = new WeakMap<Element, Markup>();
  /** The branches that were opened or closed since the tree was drawn, so that they stay so when drawn again. */
  private readonly _toggled = new WeakMap<TreeNode, boolean>();

  /** Draws the root's children as the host's content. */
  constructor(host: Element, root: TreeNode, { chains, progressive }: Omit<TreeLayout, 'isOpen'>) {
    this.index = new TreeIndex(root);
    const opensChains = !progressive || !this.index.isLargerThan(MAX_NODES_WITH_OPEN_CHAINS);
    const isOpen = (head: TreeNode, isChain: boolean) =>
      this._toggled.get(head) ?? Boolean(head.open || (isChain && opensChains));
    this._layout = { chains, progressive, isOpen };
    this._list = this._draw(
      (markup) => html`<ul class="ov-tree" role="tree">${!root.invisibleNode && markup.items(root)}</ul>`,
    );
    host.replaceChildren(this._list);
  }

  /** The label of a node; undefined if it isn't drawn. */
  labelOf(node: TreeNode | undefined): HTMLElement | undefined {
    const label = node && this._labels.get(node);
    return label && this._list.contains(label) ? label : undefined;
  }

  nodeOf(label: Element | undefined): TreeNode {
    return this._nodes.get(label as Element) as TreeNode;
  }

  /** Opens or closes an item. What is below it is drawn at the first opening. */
  setOpen(item: Element, open: boolean): void {
    const expander = expanderOf(item);
    if (!expander) return;
    const labels = labelsOf(item);
    expander.checked = open;
    item.setAttribute('aria-expanded', String(open));
    this._toggled.set(this.nodeOf(labels[0]), open);
    if (!open || listOf(item)) return;
    const parent = this.nodeOf(labels.at(-1));
    this.index.addBelow(parent);
    item.append(this._draw((markup) => markup.list(parent)));
  }

  /** Opens a node and all branches above it. */
  openTo(node: TreeNode): void {
    const [_root, ...path] = [node, ...this.index.ancestorsOf(node)].reverse();
    for (const each of path) {
      each.open = true;
      this.setOpenAt(each, true);
    }
  }

  /** Opens or closes the item whose row holds a node, if that is drawn. */
  setOpenAt(node: TreeNode, open: boolean): void {
    const label = this.labelOf(node);
    if (label) this.setOpen(itemOf(label), open);
  }

  /** Draws a node as the last child of another, or of the root. */
  add(node: TreeNode, parent: TreeNode | undefined): void {
    if (this.labelOf(node)) return; // it came with a row that was drawn again
    this.index.add(node, parent ?? this.index.root);
    if (!parent) {
      this._list.append(this._draw((markup) => markup.item(node)));
      return;
    }
    const label = this.labelOf(parent);
    const item = label && itemOf(label);
    const list = item && listOf(item);
    const isLeaf = label?.matches('.ov-tree-leaf');
    if (item && (label.matches('.ov-tree-collapsed-child') || (isLeaf && this._layout.chains))) {
      const head = this.nodeOf(labelsOf(item)[0]);
      parent.open = head.open = true;
      this._toggled.set(parent, true).set(head, true);
      this._redraw(item);
    } else if (item && isLeaf) {
      this._toggled.set(parent, true);
      item.replaceWith(this._draw((markup) => markup.item(parent, [node])));
    } else if (item && list) {
      list.append(this._draw((markup) => markup.item(node)));
      item.classList.replace('ov-tree-single-child', 'ov-tree-multi-child');
    } else if (!parent.children?.includes(node)) parent.children = [...(parent.children ?? []), node];
  }

  /** Takes away a node that its parent no longer lists, with all below it. */
  remove(node: TreeNode): void {
    const label = this.labelOf(node);
    this.index.remove(node);
    if (!label) return;
    const item = itemOf(label);
    if (!isHead(label)) {
      this._redraw(item);
      return;
    }
    const above = item.parentElement?.closest('[role="treeitem"]');
    item.remove();
    if (above && !listOf(above)?.firstChild) this._redraw(above); // nothing is left to open
  }

  /** Draws a label again if its text has changed. Otherwise a finger on a button in it would lose its tap. */
  redrawLabel(node: TreeNode): void {
    const label = this.labelOf(node);
    if (!label) return;
    const text = rowLabel(node, isHead(label));
    if (String(text) === String(this._texts.get(label))) return;
    this._texts.set(label, text);
    fill(textOf(label), text);
    setButtonStops(label, -1);
  }

  private _redraw(item: Element): void {
    const head = this.nodeOf(labelsOf(item)[0]);
    item.replaceWith(this._draw((markup) => markup.item(head)));
  }

  /** Creates one element from the markup of `write`, and links its labels with their nodes. */
  private _draw(write: (markup: TreeMarkup) => Markup): Element {
    const markup = new TreeMarkup(this._layout);
    const element = htmlToFragment(write(markup)).firstElementChild as Element;
    element.querySelectorAll<HTMLElement>('[role="treeitem"] > .ov-tree-label').forEach((label, i) => {
      const { node, text } = markup.labels[i] as TreeMarkup['labels'][number];
      this._labels.set(node, label);
      this._nodes.set(label, node);
      this._texts.set(label, text);
    });
    setButtonStops(element, -1);
    return element;
  }
}
