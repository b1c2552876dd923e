import { entryByKey } from '../../ui/controls/list-keys.ts';
import { DialogFocus } from '../../ui/notices/dialog-focus.ts';
import { markCurrentEntry } from './drawer.ts';

const OPEN = 'ov-side-menu--open';
const CLOSING = 'ov-side-menu--closing';

/** Slides the side drawer in and out. A tap beside it or Escape closes it, and meanwhile it keeps the focus. */
export class SideMenu {
  private readonly _root: HTMLElement;
  private readonly _focus: DialogFocus;
  /** Hears of "Back" in a browser on Android, which would else leave the view. Not every browser has it. */
  private _back: CloseWatcher | undefined;

  constructor(root: HTMLElement) {
    this._root = root;
    this._focus = new DialogFocus(root);
    root.tabIndex = -1;
    root.addEventListener('keydown', (event) => this._keyPressed(event));
    root.addEventListener('animationend', ({ target }) => target === root && root.classList.remove(CLOSING));
    root.nextElementSibling?.addEventListener('click', () => this.close());
  }

  get isOpen(): boolean {
    return this._root.classList.contains(OPEN);
  }

  toggle(): void {
    if (this.isOpen) {
      this.close();
      return;
    }
    markCurrentEntry();
    this._root.classList.remove(CLOSING);
    this._root.classList.add(OPEN);
    if ('CloseWatcher' in window) {
      this._back = new CloseWatcher();
      this._back.onclose = () => this.close();
    }
    this._focus.take(
      this._root.querySelector<HTMLElement>('nav > [aria-current]') ?? this._root.querySelector('nav > a'),
    );
  }

  close(): void {
    if (!this.isOpen) return;
    this._root.classList.replace(OPEN, CLOSING);
    this._back?.destroy();
    this._focus.giveBack();
  }

  private _keyPressed(event: KeyboardEvent): void {
    if (event.key === 'Escape') this.close();
    this._focus.keepInside(event);
    // Some show only in the view that they are for.
    const entries = [...this._root.querySelectorAll<HTMLElement>('nav > *')].filter((entry) => entry.offsetWidth > 0);
    if (!entries.includes(event.target as HTMLElement)) return;
    const next = entryByKey(event, entries);
    if (!next) return;
    event.preventDefault();
    next.focus();
  }
}
