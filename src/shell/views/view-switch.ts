import { dropStrayClick } from '../../foundation/input/stray-click.ts';
import type { Router } from '../../foundation/router/router.ts';
import { featureOf } from '../app-feature.ts';
import { dialogsInSight } from './dialogs-in-sight.ts';
import { ViewFocus } from './view-focus.ts';

/** Shows one view at a time. */
export abstract class ViewSwitch extends HTMLElement {
  protected _router!: Router;
  protected _subView: string | undefined;
  private _view: string | undefined;
  /** What the present view last asked of its screen. */
  protected _errand: object | undefined;
  private readonly _visited = new Set<string>();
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
    featureOf(this._view)?.left?.();
    this._focus.around(view, subView, () => this._change(view, subView));
    dropStrayClick();
  }

  /** The body says what shows, for the style sheet; what belongs to other views is hidden. */
  private _change(view: string, subView?: string): void {
    const { classList, dataset } = document.body;
    const dialogs = view === this._view && subView === this._subView ? [] : dialogsInSight();
    classList.remove(`ov-mobile-view-${this._view}`, `ov-mobile-view-sub-view-${this._subView}`);
    classList.add(`ov-mobile-view-${view}`);
    if (subView) classList.add(`ov-mobile-view-sub-view-${subView}`);
    dataset.page = subView?.slice(view.length + 1) ?? '';
    dataset.wayBack = wayBackFrom(view, dataset.page, classList.contains('is-guest'));
    for (const part of document.querySelectorAll<HTMLElement>('[data-view]')) part.hidden = part.dataset.view !== view;
    if (view !== this._view) {
      this._errand = undefined;
      this.parentElement?.scrollTo(0, 0); // all views scroll in the same box
    }
    this._view = view;
    this._subView = subView;
    // Dialogs go with the page that they lie over, but for those that the style sheet keeps there.
    for (const dialog of dialogsInSight()) if (dialogs.includes(dialog)) dialog.putAway();
  }

  /** True once for each place. */
  isFirstVisit(place: string): boolean {
    const isFirst = !this._visited.has(place);
    this._visited.add(place);
    return isFirst;
  }
}

/** How the bar shows the way back; empty where the drawer's button stands there. */
function wayBackFrom(view: string, page: string, isGuest: boolean): string {
  const { wayBack = '', guestPrompt } = featureOf(view) ?? {};
  if (isGuest && guestPrompt) return 'titled';
  if (page === 'info') return 'alone'; // beside the board's buttons
  return page && page !== 'board' ? 'titled' : wayBack;
}
