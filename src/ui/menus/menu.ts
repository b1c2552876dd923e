import './menu.css';
import { entryByKey, isPress } from '../controls/list-keys.ts';

/** What is left free between a menu and the window's edge. */
const MARGIN = 8;
const OPEN = 'ov-menu--open';

/**
 * A list that opens beside its anchor, over all else. The keys walk along its entries, and choosing one closes it. The
 * entries have the role of a menu item or an option.
 */
export class Menu {
  private readonly _root: HTMLElement;
  private readonly _anchor: Element;
  private readonly _life = new AbortController();
  /** Lives while the menu is open. */
  private _opening: AbortController | undefined;
  private _opener: Element | null = null;

  constructor(root: HTMLElement, anchor: Element, chosen?: (entry: HTMLElement) => void) {
    this._root = root;
    this._anchor = anchor;
    const { signal } = this._life;
    root.addEventListener('keydown', (event) => this._keyPressed(event), { signal });
    const clicked = ({ target }: Event) => {
      const entry = this._entries().find((one) => one.contains(target as Node));
      if (!entry) return;
      this.close();
      chosen?.(entry);
    };
    root.addEventListener('click', clicked, { signal });
  }

  get isOpen(): boolean {
    return this._opening !== undefined;
  }

  toggle(): void {
    if (this.isOpen) this.close();
    else this.open();
  }

  /** Opens below the anchor, or above it, as long as there is room. */
  open(isAbove = false): void {
    if (this.isOpen) return;
    this._opening = new AbortController();
    // Some browsers don't give a button the focus when it is tapped.
    this._opener = this._anchor.matches('button') ? this._anchor : document.activeElement;
    this._show(true);
    this._place(isAbove);
    const options = { capture: true, signal: this._opening.signal };
    const gone = ({ target }: Event) => target instanceof Node && target.contains(this._anchor) && this.close();
    document.addEventListener('pointerdown', ({ target }) => this._pagePressed(target as Node), options);
    document.addEventListener('scroll', gone, options);
    window.addEventListener('resize', () => this._place(isAbove), options);
    for (const entry of this._entries()) entry.tabIndex = -1;
    const start = this._root.querySelector<HTMLElement>('[aria-selected="true"]') ?? this._root.querySelector('ul');
    start?.focus();
  }

  /** Closes, and gives the focus back. */
  close(): void {
    if (!this.isOpen) return;
    const hadFocus = this._root.contains(document.activeElement);
    this._opening?.abort();
    this._opening = undefined;
    this._show(false);
    if (hadFocus && this._opener instanceof HTMLElement) this._opener.focus({ preventScroll: true });
  }

  destroy(): void {
    this.close();
    this._life.abort();
  }

  private _entries(): HTMLElement[] {
    const entries = this._root.querySelectorAll<HTMLElement>('[role="menuitem"], [role="option"]');
    return [...entries].filter((entry) => entry.getAttribute('aria-disabled') !== 'true');
  }

  /** The browser's top layer lies over dialogs, and no box cuts it off. Older web views have none. */
  private _show(isOpen: boolean): void {
    const root = this._root;
    root.classList.toggle(OPEN, isOpen);
    if (this._anchor.hasAttribute('aria-haspopup')) this._anchor.setAttribute('aria-expanded', String(isOpen));
    if (!root.isConnected || !('togglePopover' in root)) return;
    root.popover = 'manual';
    root.togglePopover(isOpen);
  }

  /** Measures where the list lands by itself: a box around it that was moved has taken it along. */
  private _place(isAbove: boolean): void {
    const { style } = this._root;
    const anchor = this._anchor.getBoundingClientRect();
    Object.assign(style, { left: '0', top: '0', maxHeight: '', minWidth: `${anchor.width}px` });
    const { left, top, width, height } = this._root.getBoundingClientRect();
    const above = anchor.top - MARGIN;
    const below = (window.visualViewport?.height ?? window.innerHeight) - anchor.bottom - MARGIN;
    const opensUp = isAbove ? above >= height || above > below : below < height && above > below;
    const room = opensUp ? above : below;
    const x = Math.max(MARGIN, Math.min(anchor.left, window.innerWidth - width - MARGIN));
    const y = opensUp ? anchor.top - Math.min(height, room) : anchor.bottom;
    Object.assign(style, { left: `${x - left}px`, top: `${y - top}px`, maxHeight: `${room}px` });
  }

  /** Not every touch outside makes a click. */
  private _pagePressed(target: Node): void {
    if (!this._root.contains(target) && !this._anchor.contains(target)) this.close();
  }

  private _keyPressed(event: KeyboardEvent): void {
    if (event.key === 'Tab') {
      this.close(); // and the focus goes on from the anchor
      return;
    }
    const entries = this._entries();
    if (event.key === 'Escape') {
      event.stopPropagation(); // or it would also close the dialog around the menu
      this.close();
    } else if (isPress(event)) entries.find((entry) => entry === event.target)?.click();
    else {
      const next = entryByKey(event, entries);
      if (!next) return;
      next.focus();
    }
    event.preventDefault();
  }
}
