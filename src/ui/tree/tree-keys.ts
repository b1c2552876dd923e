import { DeviceInfo } from '../../foundation/page/device.ts';
import { expanderOf, isHead, itemOf, labelsOf, textOf } from './tree-items.ts';

const HIDDEN = '[aria-expanded="false"] > ul *';

/** The event that opens an entry's context menu. */
export const menuEvent = () => (DeviceInfo.isTouch() ? 'long-press' : 'contextmenu');

/**
 * Lets the keyboard control a tree. The tree is one stop of the Tab key. Up and down go from row to row, left and right
 * open, close and go along a chain. The focus is on an item, or on a later label of its row.
 */
export class TreeKeys {
  private readonly _tree: HTMLElement;
  private readonly _setOpen: (item: Element, open: boolean) => void;
  private _stop: HTMLElement | undefined;

  constructor(tree: HTMLElement, setOpen: (item: Element, open: boolean) => void, signal: AbortSignal) {
    this._tree = tree;
    this._setOpen = setOpen;
    tree.addEventListener('keydown', (event) => this._pressed(event), { signal });
    tree.addEventListener('click', (event) => this._clicked(event), { signal });
    tree.addEventListener('focusin', ({ target }) => this.offer(labelAt(target as Element)), { signal });
  }

  /** Makes a label the stop of the Tab key. If it doesn't show, keeps the old stop, or else takes the first row. */
  offer(label?: HTMLElement): void {
    const shows = (stop?: HTMLElement) => stop && this._tree.contains(stop) && !stop.matches(HIDDEN);
    const first = this._tree.querySelector<HTMLElement>('[role="treeitem"]') ?? undefined;
    const stop = [label && stopOf(label), this._stop, first].find(shows);
    if (this._stop) this._stop.tabIndex = -1;
    if (stop) stop.tabIndex = 0;
    this._stop = stop;
  }

  /** Gives the focus back to the tree after the row that had it was drawn again, hidden or removed. */
  refocus(): void {
    this._stop?.focus({ preventScroll: true });
  }

  private _pressed(event: KeyboardEvent): void {
    const label = labelAt(event.target as Element);
    if (!label || event.altKey || event.ctrlKey || event.metaKey) return;
    if (!this._run(event.shiftKey && event.key === 'F10' ? 'ContextMenu' : event.key, label)) return;
    event.preventDefault();
    event.stopPropagation(); // the arrows also step through a game
  }

  /** Screen readers click the item itself, which a pointer never does. Passes that on to the item's first label. */
  private _clicked({ target, detail }: MouseEvent): void {
    const item = target as Element;
    const label = detail === 0 && item.matches('[role="treeitem"]') && labelsOf(item)[0];
    if (label) textOf(label).click();
  }

  private _run(key: string, label: HTMLElement): boolean {
    const item = itemOf(label);
    const isOpen = expanderOf(item)?.checked;
    if (key === 'Enter' || key === ' ') {
      textOf(label).click();
      if (document.activeElement === expanderOf(item)) item.focus(); // the click has taken the focus there
    } else if (key === 'ContextMenu') openMenu(label);
    else if (key === 'ArrowRight' && isHead(label) && isOpen === false) this._setOpen(item, true);
    else if (key === 'ArrowLeft' && isHead(label) && isOpen) this._setOpen(item, false);
    else if (/^(Arrow|Home|End)/.test(key)) this._goal(key, label)?.focus();
    else return false;
    return true;
  }

  private _goal(key: string, label: HTMLElement): HTMLElement | null | undefined {
    const item = itemOf(label);
    const labels = labelsOf(item);
    const place = labels.indexOf(label);
    const rows = [...this._tree.querySelectorAll<HTMLElement>(`[role="treeitem"]:not(${HIDDEN})`)];
    const next = rows[rows.indexOf(item) + 1];
    if (key === 'Home') return rows[0];
    if (key === 'End') return rows.at(-1);
    if (key === 'ArrowDown') return next;
    if (key === 'ArrowUp') return rows[rows.indexOf(item) - 1];
    if (key === 'ArrowRight') return labels[place + 1] ?? (next && item.contains(next) ? next : undefined);
    const before = labels[place - 1];
    return before ? stopOf(before) : item.parentElement?.closest<HTMLElement>('[role="treeitem"]');
  }
}

function openMenu(label: HTMLElement): void {
  const { left: clientX, bottom: clientY } = label.getBoundingClientRect();
  label.dispatchEvent(new MouseEvent(menuEvent(), { bubbles: true, cancelable: true, clientX, clientY }));
}

function stopOf(label: HTMLElement): HTMLElement {
  return isHead(label) ? itemOf(label) : label;
}

/** The focused label; undefined for a button inside a label, which handles its own keys. */
function labelAt(focused: Element): HTMLElement | undefined {
  if (focused.matches('.ov-tree-label')) return focused as HTMLElement;
  return focused.matches('[role="treeitem"], .ov-tree-expander-checkbox') ? labelsOf(itemOf(focused))[0] : undefined;
}
