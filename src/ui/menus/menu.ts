import './menu.css';
import { onEnd } from '../../foundation/lifetime.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { entryByKey, isPress } from '../controls/list-keys.ts';
import { watchBack } from '../notices/back-watch.ts';

/** The space between a menu and the window's edge. */
const MARGIN_PX = 8;
const OPEN = 'ov-menu--open';
const LEAVING = 'ov-menu--leaving';
/** How long a closed menu still catches clicks. The second click of a mouse's double click would press what lies below. */
const LEAVING_MS = 300;
/** A press this soon after the opening doesn't close the menu: it is the second of two quick taps. */
export const OPENING_MS = 350;

/**
 * A list that opens beside its anchor, over all else. The keys walk along its entries, and choosing one closes it. The
 * entries have the role of a menu item or an option.
 */
export class Menu {
  private readonly _root: HTMLElement;
  private readonly _anchor: Element;
  private readonly _life = new AbortController();
  /** Aborted when the menu closes. */
  private _opening: AbortController | undefined;
  private _openedAt = 0;
  private _opener: Element | null = null;
  private _leaving: ReturnType<typeof setTimeout> | undefined;

  constructor(root: HTMLElement, anchor: Element, chosen?: (entry: HTMLElement) => void) {
    this._root = root;
    this._anchor = anchor;
    const { signal } = this._life;
    root.addEventListener('keydown', (event) => this._keyPressed(event), { signal });
    root.addEventListener('mousedown', (event) => event.preventDefault(), { signal }); // keeps the focus in place
    root.addEventListener('focusout', (event) => this._focusLeft(event), { signal });
    const clicked = ({ target }: Event) => {
      const entry = this.entries.find((one) => one.contains(target as Node));
      if (!entry) return;
      this.close();
      chosen?.(entry);
    };
    root.addEventListener('click', clicked, { signal });
    this._tellState();
  }

  get isOpen(): boolean {
    return this._opening !== undefined;
  }

  /** The entries that can be chosen. */
  get entries(): HTMLElement[] {
    const entries = this._root.querySelectorAll<HTMLElement>('[role="menuitem"], [role="option"]');
    return [...entries].filter((entry) => entry.getAttribute('aria-disabled') !== 'true');
  }

  /** Opens or closes the menu, like a press on the anchor. */
  toggle(): void {
    if (!this.isOpen) this.open();
    else if (runningTime() - this._openedAt >= OPENING_MS) this.close();
  }

  /** Opens the menu below the anchor, or with `isAbove` above it. Without enough room, it opens on the other side. */
  open(isAbove = false): void {
    if (this.isOpen || this._life.signal.aborted) return;
    this._opening = new AbortController();
    this._openedAt = runningTime();
    // Some browsers don't give a button the focus when it is tapped.
    this._opener = this._anchor.matches('button') ? this._anchor : document.activeElement;
    this._show(true);
    this._place(isAbove);
    this._watch(() => this._place(isAbove), this._opening.signal);
    for (const entry of this.entries) entry.tabIndex = -1;
    const list = this._root.querySelector('ul') as HTMLElement;
    const chosen = this.entries.find((entry) => entry.matches('[aria-selected="true"], [aria-current]'));
    // Without popovers, the browser would scroll the page to the list. The anchor may then be out of sight.
    (chosen ?? list).focus({ preventScroll: true });
    if (chosen) list.scrollTop = chosen.offsetTop - list.clientHeight / 2;
  }

  /** Closes the menu, and returns the focus. */
  close(): void {
    if (!this.isOpen) return;
    const hadFocus = this._root.contains(document.activeElement);
    this._opening?.abort();
    this._opening = undefined;
    this._root.classList.replace(OPEN, LEAVING);
    this._tellState();
    this._leaving = setTimeout(() => this._show(false), LEAVING_MS);
    if (hadFocus && this._opener instanceof HTMLElement) this._opener.focus({ preventScroll: true });
  }

  destroy(): void {
    this.close();
    this._show(false);
    this._life.abort();
  }

  /** Shows or hides the list as a popover: it lies over dialogs, and no box cuts it off. Older web views have none. */
  private _show(isOpen: boolean): void {
    const root = this._root;
    clearTimeout(this._leaving);
    root.classList.remove(LEAVING);
    root.classList.toggle(OPEN, isOpen);
    this._tellState();
    if (!root.isConnected || !('togglePopover' in root)) return;
    root.popover = 'manual';
    root.togglePopover(isOpen);
  }

  private _tellState(): void {
    if (this._anchor.hasAttribute('aria-haspopup')) this._anchor.setAttribute('aria-expanded', String(this.isOpen));
  }

  /** Keeps an open menu at its anchor. Closes it when that goes out of sight, at "Back", or when the page is left. */
  private _watch(place: () => void, signal: AbortSignal): void {
    const scrolled = ({ target }: Event) => (target as Node).contains(this._anchor) && place();
    document.addEventListener('scroll', scrolled, { capture: true, signal });
    window.visualViewport?.addEventListener('resize', place, { signal });
    window.addEventListener('popstate', () => this.close(), { signal });
    document.addEventListener('pointerdown', (press) => this._pagePressed(press), { capture: true, signal });
    const sight = new IntersectionObserver((news) => news.at(-1)?.isIntersecting || this.close());
    sight.observe(this._anchor);
    const back = watchBack(this._root, () => this.close());
    onEnd(signal, () => {
      sight.disconnect();
      back?.destroy();
    });
  }

  /** Measures where the list lands at left 0 and top 0: a transformed box around it shifts it. */
  private _place(isAbove: boolean): void {
    const { style } = this._root;
    const anchor = this._anchor.getBoundingClientRect();
    Object.assign(style, { left: '0', top: '0', minWidth: `${anchor.width}px` });
    const { left, top, width } = this._root.getBoundingClientRect();
    const height = this._root.firstElementChild?.scrollHeight ?? 0;
    const { offsetTop: start, height: seen } = window.visualViewport ?? { offsetTop: 0, height: window.innerHeight };
    const above = anchor.top - start - MARGIN_PX;
    const below = start + seen - anchor.bottom - MARGIN_PX;
    const opensUp = isAbove ? above >= height || above > below : below < height && above > below;
    const room = opensUp ? above : below;
    const x = Math.max(MARGIN_PX, Math.min(anchor.left, window.innerWidth - width - MARGIN_PX));
    const y = opensUp ? anchor.top - Math.min(height, room) : anchor.bottom;
    Object.assign(style, { left: `${x - left}px`, top: `${y - top}px`, maxHeight: `${room}px` });
  }

  /** Closes the menu at a press beside the list, which does nothing else. The menu's own box catches such presses. */
  private _pagePressed({ target }: Event): void {
    if (target === this._root || this._isElsewhere(target as Node)) this.toggle();
  }

  /** Closes the menu when the focus moves elsewhere, also because the dialog around the menu closes. */
  private _focusLeft({ relatedTarget: next }: FocusEvent): void {
    if (next ? this._isElsewhere(next as Node) : this._root.closest('[inert]')) this.close();
  }

  private _isElsewhere(node: Node): boolean {
    return !this._root.contains(node) && !this._anchor.contains(node);
  }

  private _keyPressed(event: KeyboardEvent): void {
    if (event.key === 'Tab') {
      this.close(); // and the focus goes on from the anchor
      return;
    }
    const { entries } = this;
    if (event.key === 'Escape') {
      event.stopPropagation(); // otherwise the dialog around the menu would close, too
      this.close();
    } else if (isPress(event)) {
      const entry = entries.find((one) => one === event.target);
      if (!event.repeat) entry?.click(); // a held key has just opened the menu
    } else {
      const next = entryByKey(event, entries);
      if (!next) return;
      next.focus();
    }
    event.preventDefault();
  }
}
