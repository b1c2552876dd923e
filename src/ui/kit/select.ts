import { MDCSelect } from '@material/select';
import { Menu } from './fixes.ts';

/**
 * A select whose list no scrolling box cuts off, which opens by code, shows the markup of its choice and notices when
 * entries are removed from its list.
 */
export class Select extends MDCSelect {
  // Set while the parent's constructor runs: a plain field would lose it again.
  declare private _menu: Menu;
  declare private _chosen: Element | undefined;
  declare private _entries: MutationObserver;
  declare private _scrolled: (event: Event) => void;

  override initialize(): void {
    super.initialize(undefined, undefined, undefined, (element) => {
      this._menu = new Menu(element);
      return this._menu;
    });
    this._chosen = this._menu.items.find((entry) => entry.matches('.mdc-list-item--selected'));
  }

  override initialSyncWithDOM(): void {
    super.initialSyncWithDOM();
    this._floatList();
    this._trackChoice();
    this._chooseAgain(this._chosen); // the kit takes the first entry of that value
    this._watchEntries();
  }

  open(): void {
    if (!this.disabled) this.foundation.openMenu();
  }

  close(): void {
    this._menu.open = false;
  }

  override destroy(): void {
    this._entries.disconnect();
    removeEventListener('scroll', this._scrolled, true);
    super.destroy();
  }

  /** The list is fixed to the window, so it must close when its select scrolls away under it. */
  private _floatList(): void {
    const list = this._menu.root as HTMLElement;
    this._menu.setFixedPosition(true);
    this._scrolled = ({ target }) => {
      if (target instanceof Node && target.contains(this.root)) this.close();
    };
    this._menu.listen('MDCMenuSurface:opening', () => {
      list.style.width = `${this.root.getBoundingClientRect().width}px`;
      addEventListener('scroll', this._scrolled, true);
    });
    this._menu.listen('MDCMenuSurface:closing', () => removeEventListener('scroll', this._scrolled, true));
  }

  /**
   * @material/select 14.0.0 notes a choice only after it has reported it: a listener that takes the choice back leaves
   * the hidden input wrong. It also shows no more of an entry than its text.
   */
  private _trackChoice(): void {
    const choose = this.foundation.setSelectedIndex.bind(this.foundation);
    this.foundation.setSelectedIndex = (index, closeMenu, silent) => {
      const before = this._chosen;
      choose(index, closeMenu, true);
      this._chosen = this._menu.items[this.selectedIndex];
      const label = this._chosen?.querySelector('.mdc-list-item__text')?.cloneNode(true);
      this.root.querySelector('.mdc-select__selected-text')?.replaceChildren(...(label?.childNodes ?? []));
      if (!silent && this._chosen !== before) this.foundation.handleChange();
    };
  }

  private _chooseAgain(entry: Element | undefined): void {
    this.foundation.setSelectedIndex(entry ? this._menu.items.indexOf(entry) : -1, false, true);
    (this.root.querySelector('input') as HTMLInputElement).value = this.value;
  }

  /** The observer reports late: code that removes an entry and chooses another at once must not meet the old list. */
  private _watchEntries(): void {
    this._entries = new MutationObserver(() => this._entriesChanged());
    this._entries.observe(this.root.querySelector('.mdc-list') as Element, { childList: true });
    for (const name of ['setValue', 'setSelectedIndex'] as const) {
      const choose = this.foundation[name];
      this.foundation[name] = (...choice: unknown[]) => {
        if (this._entries.takeRecords().length > 0) this._entriesChanged();
        Reflect.apply(choose, this.foundation, choice);
      };
    }
  }

  /** The choice stays, unless its entry is gone: then the first that can be chosen takes its place. */
  private _entriesChanged(): void {
    const chosen = this._chosen;
    const isGone = chosen && !this.root.contains(chosen);
    this.layoutOptions();
    this._chooseAgain(isGone ? this._menu.items.find((entry) => entry.ariaDisabled !== 'true') : chosen);
    if (isGone) this.foundation.handleChange();
  }
}
