import { whenIdle } from '../../foundation/util/next-turn.ts';
import { type TreeNode, visibleChildren } from './tree-node.ts';

/**
 * Finds the nodes of a tree, drawn or not, by their ids, and their parents. It is built from the records, because the
 * server's trees name no parents. Invisible nodes are left out: they may have the id of another. A large tree is shown
 * first, and indexed later.
 */
export class TreeIndex {
  readonly root: TreeNode;
  private readonly _nodes = new Map<string, TreeNode>();
  private readonly _parents = new Map<TreeNode, TreeNode>();
  private _isFilled = false;

  constructor(root: TreeNode) {
    this.root = root;
    whenIdle(() => this._fill());
  }

  isLargerThan(limit: number): boolean {
    let count = 0;
    const waiting = [this.root];
    for (let node = waiting.pop(); node && count <= limit; node = waiting.pop()) {
      const children = visibleChildren(node);
      count += children.length;
      waiting.push(...children);
    }
    return count > limit;
  }

  /** Finds a node by its id; undefined for the root. */
  find(id: string): TreeNode | undefined {
    if (id === this.root.id) return undefined; // without an index, as in `ancestorsOf`
    this._fill();
    return this._nodes.get(String(id));
  }

  has(node: TreeNode): boolean {
    this._fill();
    return this._parents.has(node);
  }

  /** The nodes above a node, from its parent up to the root. */
  ancestorsOf(node: TreeNode): TreeNode[] {
    if (this.root.children?.includes(node)) return [this.root]; // a large tree that opens at its top needs no index yet
    this._fill();
    const parent = this._parents.get(node);
    return parent ? [parent, ...this.ancestorsOf(parent)] : [];
  }

  /** Adds a node with all that is below it. */
  add(node: TreeNode, parent: TreeNode): void {
    this._fill();
    this._add(node, parent);
  }

  addBelow(parent: TreeNode): void {
    this._fill();
    this._addBelow(parent);
  }

  /** Removes a node with all that is below it. */
  remove(node: TreeNode): void {
    this._fill();
    if (this.find(node.id) === node) this._nodes.delete(String(node.id));
    this._parents.delete(node);
    for (const child of visibleChildren(node)) this.remove(child);
  }

  rename(oldId: string, newId: string): TreeNode | undefined {
    const node = this.find(oldId);
    if (!node) return undefined;
    this._nodes.delete(String(oldId));
    this._nodes.set(newId, node);
    node.id = newId;
    return node;
  }

  private _fill(): void {
    if (this._isFilled) return;
    this._isFilled = true;
    this._addBelow(this.root);
  }

  private _add(node: TreeNode, parent: TreeNode): void {
    this._nodes.set(String(node.id), node); // the server's ids may be numbers
    this._parents.set(node, parent);
    this._addBelow(node);
  }

  private _addBelow(parent: TreeNode): void {
    for (const child of parent.children ?? []) if (!child.invisibleNode) this._add(child, parent);
  }
}
