import type { Router } from '../../foundation/router/router.ts';
import { featureOf } from '../app-feature.ts';
import { closeMenus, dialogsInSight } from './dialogs-in-sight.ts';
import { ViewFocus } from './view-focus.ts';

/** Shows one view at a time. */
export abstract class ViewSwitch extends HTMLElement {
  protected _router!: Router;
  protected _subView: string | undefined;
  private _view: string | undefined;
  /** Identifies the latest `openView`. If the code for an older one arrives late, nothing happens. */
  protected _latestRequest: object | undefined;
  private readonly _visited = new Set<string>();
  protected readonly _life = new AbortController();
  private readonly _focus = new ViewFocus(this);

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
  }

  /** Marks the view on the body for the style sheets, and hides the parts of all others. */
  private _change(view: string, subView?: string): void {
    const { classList, dataset } = document.body;
    const isOther = view !== this._view || subView !== this._subView;
    const dialogs = isOther ? dialogsInSight() : [];
    if (isOther) closeMenus();
    classList.remove(`ov-mobile-view-${this._view}`, `ov-mobile-view-sub-view-${this._subView}`);
    classList.add(`ov-mobile-view-${view}`);
    if (subView) classList.add(`ov-mobile-view-sub-view-${subView}`);
    dataset.page = subView?.slice(view.length + 1) ?? '';
    dataset.wayBack = wayBackFrom(view, dataset.page, classList.contains('is-guest'));
    for (const part of document.querySelectorAll<HTMLElement>('[data-view]')) part.hidden = part.dataset.view !== view;
    if (view !== this._view) {
      this._latestRequest = undefined;
      this.parentElement?.scrollTo(0, 0); // all views scroll in the same box
    }
    this._view = view;
    this._subView = subView;
    // Puts the last page's dialogs away, except for those that the style sheet hides until the user returns.
    for (const dialog of dialogsInSight()) if (dialogs.includes(dialog)) dialog.putAway();
  }

  /** Returns true only at the first call for each place. */
  isFirstVisit(place: string): boolean {
    const isFirst = !this._visited.has(place);
    this._visited.add(place);
    return isFirst;
  }
}

/** How the top bar shows the "Back" button; an empty text if it shows the drawer's button. */
function wayBackFrom(view: string, page: string, isGuest: boolean): string {
  const { wayBack = '', guestPrompt } = featureOf(view) ?? {};
  if (isGuest && guestPrompt) return 'titled';
  if (page === 'info') return 'alone'; // beside the board's buttons
  return page && page !== 'board' ? 'titled' : wayBack;
}
