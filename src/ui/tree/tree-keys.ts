import '../../foundation/input/long-press.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { expanderOf, isHead, itemOf, labelsOf, setButtonStops, textOf } from './tree-items.ts';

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
    // Firefox also focuses the tree itself if it scrolls sideways.
    const focused = ({ target }: Event) => target !== tree && this.offer(labelBy(target as Element));
    tree.addEventListener('focusin', focused, { signal });
  }

  /** The label at which the Tab key stops. */
  get label(): HTMLElement | undefined {
    return this._stop && labelBy(this._stop);
  }

  /**
   * Makes the first of some labels that shows the stop of the Tab key, or else the first row. Buttons in labels are stops
   * only on that row, because they all have the same name.
   */
  offer(...labels: (HTMLElement | undefined)[]): void {
    const shown = labels.find((label) => label?.matches(HIDDEN) === false);
    const stop = shown ? stopOf(shown) : this._tree.querySelector<HTMLElement>('[role="treeitem"]');
    this._setStop(-1);
    this._stop = stop ?? undefined;
    this._setStop(0);
  }

  /** Gives the focus back to the tree after the row that had it was drawn again, hidden or removed. */
  refocus(): void {
    this._stop?.focus({ preventScroll: true });
  }

  private _setStop(tabIndex: 0 | -1): void {
    if (!this._stop) return;
    this._stop.tabIndex = tabIndex;
    for (const label of labelsOf(itemOf(this._stop))) setButtonStops(label, tabIndex);
  }

  private _pressed(event: KeyboardEvent): void {
    const focused = event.target as Element;
    // The tree scrolls, and a button inside a label handles its own keys.
    if (focused.matches('ov-tree, .ov-tree-label button') || event.altKey || event.ctrlKey || event.metaKey) return;
    if (!this._run(event.shiftKey && event.key === 'F10' ? 'ContextMenu' : event.key, labelBy(focused))) return;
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

/** The element that has the focus when the user is at a label. */
export function stopOf(label: HTMLElement): HTMLElement {
  return isHead(label) ? itemOf(label) : label;
}

/** The label that an element is in, or else the first one of its row. */
function labelBy(element: Element): HTMLElement {
  return element.closest<HTMLElement>('.ov-tree-label') ?? (labelsOf(itemOf(element))[0] as HTMLElement);
}
