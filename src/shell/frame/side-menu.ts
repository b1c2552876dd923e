import { entryByKey } from '../../ui/controls/list-keys.ts';
import { watchBack } from '../../ui/notices/back-watch.ts';
import { DialogFocus } from '../../ui/notices/dialog-focus.ts';
import { markCurrentEntry } from './drawer.ts';

const OPEN = 'ov-side-menu--open';
const CLOSING = 'ov-side-menu--closing';

/** Opens and closes the side drawer. A tap beside it or Escape closes it. While it is open, it keeps the focus. */
export class SideMenu {
  private readonly _root: HTMLElement;
  private readonly _focus: DialogFocus;
  private _back: ReturnType<typeof watchBack> | undefined;

  constructor(root: HTMLElement) {
    this._root = root;
    this._focus = new DialogFocus(root);
    root.tabIndex = -1;
    root.addEventListener('keydown', (event) => this._keyPressed(event));
    root.nextElementSibling?.addEventListener('click', () => this.close());
    // Closes the drawer for links to the web site, which the phone opens over the app.
    root.addEventListener('click', ({ target }) => (target as Element).closest('[rel="external"]') && this.close());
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
    this._back = watchBack(this._root, () => this.close());
    this._focus.take(
      this._root.querySelector<HTMLElement>('nav > [aria-current]') ?? this._root.querySelector('nav > a'),
    );
  }

  close(): void {
    if (!this.isOpen) return;
    this._root.classList.replace(OPEN, CLOSING);
    const slides = this._root.getAnimations().map(({ finished }) => finished); // none if the user has turned them off
    void Promise.allSettled(slides).then(() => this._root.classList.remove(CLOSING));
    this._back?.destroy();
    this._focus.giveBack();
  }

  private _keyPressed(event: KeyboardEvent): void {
    if (event.key === 'Escape') {
      event.preventDefault(); // otherwise, it would also close a dialog below
      this.close();
    }
    this._focus.keepInside(event);
    // Some entries show only in their own view.
    const entries = [...this._root.querySelectorAll<HTMLElement>('nav > *')].filter((entry) => entry.offsetWidth > 0);
    if (!entries.includes(event.target as HTMLElement)) return;
    const next = entryByKey(event, entries);
    if (!next) return;
    event.preventDefault();
    next.focus();
  }
}
