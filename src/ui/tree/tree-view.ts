import './tree-view.css';
import { EventElement } from '../../foundation/component/event-element.ts';
import type { EventAggregator } from '../../foundation/events.ts';
import { type DelegatedEvent, EventDelegator } from '../../foundation/input/delegator.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { type Markup, trusted } from '../../foundation/markup.ts';
import { type ContextAction, ContextMenu } from '../menus/context-menu.ts';
import { itemOf, textOf } from './tree-items.ts';
import { menuEvent, stopOf, TreeKeys } from './tree-keys.ts';
import { labelOf, type TreeNode } from './tree-node.ts';
import { TreeRows } from './tree-rows.ts';

/** A node whose label was tapped. */
interface TreeSelection<Node> {
  id: string;
  node: Node;
  domNode: HTMLElement;
  e: MouseEvent;
}

/** The entry that a context menu is about. */
interface TreeContext {
  id: string;
  label: Markup;
  leaf?: true;
  branch?: true;
  /** Only of a leaf. */
  domNode?: HTMLElement;
}

/** The context menu of a tree's entries. Its callbacks get the label that was pressed. */
interface TreeMenuOptions {
  contextActions?: ContextAction[];
  generateContextActions?(label: Element, context: Partial<TreeContext>): ContextAction[];
  checkTrigger?(label: Element): boolean;
}

/** Each command of the context menu is an event of its name. */
type TreeEvents<Node, Command extends string> = Record<'leafSelected' | 'branchSelected', TreeSelection<Node>> &
  Record<Command, TreeContext>;

const logger = new Logger('tree-ui');

/**
 * Shows nodes as an indented list whose branches open and close. Its attributes:
 * - `progressive-render`: what is below a closed branch is drawn when it is first opened
 * - `collapse-single-children`: a run of only children stands on one row
 * - `label-clicks-expand="false"`: a tap on a branch's text selects it and leaves it open or closed
 * - `selection-highlighting="true"`: the selected label is marked
 */
export class TreeView<Node extends TreeNode = TreeNode, Command extends string = never> extends EventElement<
  TreeEvents<Node, Command>
> {
  /** Writes an id in the form that `data-id` has. */
  static readonly escapeAttribute = encodeURIComponent;
  static readonly unescapeAttribute = decodeURIComponent;

  private readonly _life = new AbortController();
  private readonly _events = new EventDelegator(this._life.signal);
  private readonly _keys: TreeKeys;
  private _rows: TreeRows | undefined;
  private _selected: TreeNode | undefined;
  private _highlighted: HTMLElement | undefined;
  private _usesTargetForContextLabel = true;

  constructor() {
    super();
    this._events.delegate(this, 'click', '.ov-tree-label', this._clicked, this);
    this._events.delegate(this, 'change', '.ov-tree-expander-checkbox', this._toggled, this);
    const setOpen = (item: Element, open: boolean) => this._change((rows) => rows.setOpen(item, open));
    this._keys = new TreeKeys(this, setOpen, this._life.signal);
  }

  connectedCallback(): void {
    this.classList.toggle('ov-collapse-single-children', this.hasAttribute('collapse-single-children'));
  }

  /** Gives the entries a context menu. Call it once. */
  init({ contextActions: actions = [], generateContextActions, checkTrigger }: TreeMenuOptions = {}): void {
    if (actions.length === 0 && !generateContextActions) return;
    const menu = new ContextMenu<TreeContext>({ actions, generateContextActions, checkTrigger });
    menu.on('ov-context-action', ({ cmd, context }) => this._tell(cmd as Command, context));
    onEnd(this._life.signal, () => menu.destroy());
    this._events.delegate(this, menuEvent(), '.ov-tree-label', (e) => {
      const context = this._contextOf(e.currentTarget);
      const hasOpened = !menu.trigger({ e, context });
      const isBranchText = context.branch && e.target === textOf(e.currentTarget);
      if (hasOpened || (isBranchText && !this._labelClicksExpand)) e.preventDefault();
    });
  }

  /**
   * Replaces the tree by the children of `root`, with nothing selected. If the tree has the focus, it stays at the node
   * with the same id, or at the nearest one above that is left.
   */
  setup(root: Node): void {
    const way = this.contains(document.activeElement) ? this._way : [];
    this._selected = undefined;
    const rows = new TreeRows(this, root, {
      chains: this.hasAttribute('collapse-single-children'),
      progressive: this.hasAttribute('progressive-render'),
    });
    this._rows = rows;
    const place = way.map(({ id }) => rows.index.find(id)).find(Boolean);
    const [parent] = place ? rows.index.ancestorsOf(place) : [];
    if (parent) rows.openTo(parent); // the branch itself stays as it is
    this._keys.offer(rows.labelOf(place));
    if (way.length > 0) this._keys.refocus();
  }

  /** Shows a node that the owner has added to its parent. An unknown `parentId` stands for the root. */
  addNode(node: Node, parentId: string): void {
    if (!node.invisibleNode) this._change((rows) => rows.add(node, rows.index.find(parentId)));
  }

  /** Takes away a node that the owner has taken from its parent, with all below it. */
  removeNode(node: Node): void {
    this._change((rows) => {
      rows.remove(node);
      if (this._selected && !rows.index.has(this._selected)) this._selected = undefined;
    });
  }

  /** Also changes the node's `id`. */
  renameNodeId(oldId: string, newId: string): void {
    const node = this._rows?.index.rename(oldId, newId);
    this._rows?.labelOf(node)?.setAttribute('data-id', TreeView.escapeAttribute(newId));
  }

  redrawLabel(id: string): void {
    const node = this.getNodeFromId(id);
    if (node) this._change((rows) => rows.redrawLabel(node));
  }

  /** Opens all branches above a node and selects it, without an event. The root's id selects nothing. */
  markSelected(id: string): void {
    const isRoot = id === this._rows?.index.root.id;
    const node = isRoot ? undefined : this._known(id);
    if (!node && !isRoot) return;
    this._change((rows) => {
      this._selected = node;
      if (node) rows.openTo(node);
    });
  }

  /** Closes a node's children; with `children` false, all branches at the nearest fork above the node. */
  closeAllAtLevel(id: string, children = true): void {
    const node = this._known(id);
    if (!node) return;
    this._change((rows) => {
      const parent = children ? node : rows.index.ancestorsOf(node).find((each) => Number(each.children?.length) > 1);
      if (!parent) logger.error(id, 'close at level, no parent:');
      for (const child of parent?.children ?? []) rows.setOpenAt(child, false);
    });
  }

  /** Finds also nodes that aren't drawn yet. */
  getNodeFromId(id: string): Node | undefined {
    return this._rows?.index.find(id) as Node | undefined;
  }

  /** The node's label, if it is drawn. */
  getNodeDomFromId(id: string): HTMLElement | null {
    return this._rows?.labelOf(this.getNodeFromId(id)) ?? null;
  }

  getSelected(): Node | null {
    return (this._selected as Node | undefined) ?? null;
  }

  isNodeExpanded(expander: HTMLInputElement): boolean {
    return expander.checked;
  }

  /** With false, the context menu's header is the node's label `forContext`, not the label that was pressed. */
  setUseTargetForContextLabel(flag: boolean): void {
    this._usesTargetForContextLabel = flag;
  }

  override destroy(): void {
    this._life.abort();
  }

  private get _labelClicksExpand(): boolean {
    return this.getAttribute('label-clicks-expand') !== 'false';
  }

  private _known(id: string): TreeNode | undefined {
    const node = this.getNodeFromId(id);
    if (!node) logger.error(id, 'unknown id in tree');
    return node;
  }

  /** The node at which the Tab key stops, and those above it. */
  private get _way(): TreeNode[] {
    const stop = this._rows?.nodeOf(this._keys.label);
    return stop ? [stop, ...(this._rows?.index.ancestorsOf(stop) ?? [])] : [];
  }

  /**
   * Runs a change to the rows, which may redraw, hide or remove them. Then restores the highlight and the focus. While the
   * focus is elsewhere, the Tab key leads to the selected node, or to the nearest one above a removed row.
   */
  private _change(change: (rows: TreeRows) => void): void {
    const rows = this._rows;
    if (!rows) return;
    const focused = this.contains(document.activeElement) ? document.activeElement : null;
    const way = this._way;
    change(rows);
    const label = rows.labelOf(this._selected);
    const places = way.map((node) => rows.labelOf(node));
    this._keys.offer(...(focused || !places[0] ? places : [label, ...places]));
    if (focused && focused.getClientRects().length === 0) this._keys.refocus();
    if (this.getAttribute('selection-highlighting') !== 'true') return;
    if (this._highlighted) highlight(this._highlighted, false);
    if (label) highlight(label, true);
    this._highlighted = label;
  }

  private _clicked(e: DelegatedEvent<'click'>): void {
    const domNode = e.currentTarget;
    const node = this._rows?.nodeOf(domNode);
    const isBranch = domNode instanceof HTMLLabelElement;
    if (!node || (isBranch && !isOnText(e, textOf(domNode)))) return;
    if (isBranch && !this._labelClicksExpand) e.preventDefault();
    this._tell(isBranch ? 'branchSelected' : 'leafSelected', { id: String(node.id), node, domNode, e });
    this._change(({ index }) => {
      if (index.has(node)) this._selected = node; // a handler may have set up another tree
    });
  }

  private _toggled({ currentTarget }: DelegatedEvent<'change'>): void {
    const isOpen = this.isNodeExpanded(currentTarget as HTMLInputElement);
    this._change((rows) => rows.setOpen(itemOf(currentTarget), isOpen));
  }

  private _contextOf(domNode: HTMLElement): TreeContext {
    const node = this._rows?.nodeOf(domNode) as TreeNode;
    const label = this._usesTargetForContextLabel ? trusted(domNode.innerHTML) : labelOf(node, { forContext: true });
    const kind = domNode instanceof HTMLLabelElement ? ({ branch: true } as const) : ({ leaf: true, domNode } as const);
    return { id: String(node.id), label, ...kind };
  }

  private _tell(name: keyof TreeEvents<Node, Command>, data: object): void {
    (this as unknown as EventAggregator).fire(String(name), data);
  }
}

function highlight(label: HTMLElement, isOn: boolean): void {
  label.classList.toggle('ov-tree-selected', isOn);
  stopOf(label).ariaCurrent = isOn ? 'true' : null;
}

/** Whether a click is on a label's text. A screen reader clicks the label itself, at its middle. */
function isOnText({ target, clientX, clientY }: MouseEvent, text: Element): boolean {
  const { left, right, top, bottom } = text.getBoundingClientRect();
  return text.contains(target as Element) || (left < clientX && clientX < right && top < clientY && clientY < bottom);
}

customElements.define('ov-tree', TreeView);
