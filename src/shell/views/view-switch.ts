import { dropStrayClick } from '../../foundation/input/stray-click.ts';
import { fill, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import type { Router } from '../../foundation/router/router.ts';
import { withFeature } from '../../ui/chunks.ts';
import { barPartOf } from '../frame/top-bar.ts';
import { dialogsInSight } from './dialogs-in-sight.ts';
import { type Screens, screen } from './screens.ts';
import { ViewFocus } from './view-focus.ts';

/** Shows one view at a time, and brings the screen in it to life when it is first needed. */
export abstract class ViewSwitch extends HTMLElement {
  /** Made with the frame: only then is it known which features the app has. */
  protected _router!: Router;
  protected _subView: string | undefined;
  private _view: string | undefined;
  /** What the present view last asked of its screen. */
  private _errand: object | undefined;
  private readonly _visited = new Set<string>();
  /** What a view does before it is left, or shows another page. */
  protected readonly _leaving = new Map<string, () => void>();
  protected readonly _life = new AbortController();
  private readonly _focus = new ViewFocus(this, this._life.signal);

  getView(): string | undefined {
    return this._view;
  }

  /** Goes to an address of the app. */
  pushRoute(path: string): void {
    this._router.push(path);
  }

  /** Shows a view, or a page of it. */
  setView(view: string, subView?: string): void {
    this._leaving.get(this._view ?? '')?.();
    this._focus.around(view, subView, () => this._change(view, subView));
    dropStrayClick();
  }

  /** The body's classes say what shows; the style sheet does the rest. */
  private _change(view: string, subView?: string): void {
    const { classList } = document.body;
    const dialogs = view === this._view ? [] : dialogsInSight();
    classList.remove(`ov-mobile-view-${this._view}`, `ov-mobile-view-sub-view-${this._subView}`);
    classList.add(`ov-mobile-view-${view}`);
    if (subView) classList.add(`ov-mobile-view-sub-view-${subView}`);
    if (view !== this._view) {
      this._errand = undefined;
      this.parentElement?.scrollTo(0, 0); // all views scroll in the same box
    }
    this._view = view;
    this._subView = subView;
    // Dialogs go with the view that they lie over, but for those that the style sheet keeps there.
    for (const dialog of dialogsInSight().filter((each) => dialogs.includes(each))) {
      if (dialog.getConf().outlivesView) dialog.hide(true);
      else dialog.close();
    }
  }

  /**
   * Calls `use` with a screen of the present view as soon as its code is there, unless the user has asked for something
   * else by then. For a screen that isn't in the page, such as one that guests lack, nothing is loaded.
   */
  protected _withScreen<Tag extends keyof Screens>(tag: Tag, use?: (screen: Screens[Tag]) => void): void {
    if (!this.querySelector(tag)) return;
    const errand = {};
    this._errand = errand;
    this._extendBar(tag);
    withFeature(tag, () => {
      const found = screen(tag);
      if (found && errand === this._errand) use?.(found);
    });
  }

  /** Draws a screen's part of the top bar when it is first needed: all of them would hold up the start. */
  protected _extendBar(tag: string): void {
    const part = this._isFirstVisit(`top bar of ${tag}`) && barPartOf(tag);
    if (part) document.querySelector('.ov-header [role=toolbar]')?.append(htmlToFragment(part));
  }

  /** True once for each place. */
  protected _isFirstVisit(place: string): boolean {
    const isFirst = !this._visited.has(place);
    this._visited.add(place);
    return isFirst;
  }

  /** Fills a panel that is still empty. False when it wasn't. */
  protected _fillOnce(selector: string, content: Markup | undefined): boolean {
    const panel = this.querySelector(selector);
    if (!panel || !content || panel.firstElementChild) return false;
    fill(panel, content);
    return true;
  }
}
