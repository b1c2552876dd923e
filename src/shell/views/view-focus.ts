import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { isInReach, TEXT_FIELDS } from '../../foundation/page/lost-focus.ts';
import { nameView } from '../../foundation/page/title.ts';
import { featureOf } from '../app-feature.ts';

/** The heading that tells users of screen readers which view is open. */
export const viewHeading = (): Markup => html`<h1 class="ov-view-title ov-accessible-content" tabindex="-1"></h1>`;

/** Moves the focus into each new view. When the user returns to a view, the focus goes back to where it was there. */
export class ViewFocus {
  private readonly _shell: Element;
  /** The views that led to this one, with the elements that had the focus there. */
  private readonly _way: { view: string; place: Element | null }[] = [];
  private _view = '';

  constructor(shell: Element) {
    this._shell = shell;
  }

  /** Changes the view. An element that is still visible afterwards, such as the "Back" button, keeps the focus. */
  around(view: string, subView: string | undefined, change: () => void, ownName?: string): void {
    const before = document.activeElement;
    const next = subView ?? view;
    const isFirst = this._view === '';
    const at = this._way.findIndex((step) => step.view === next);
    const [origin] = at < 0 ? [] : this._way.splice(at);
    const place = this._shell.contains(before) ? before : null;
    if (!origin && next !== this._view) this._way.push({ view: this._view, place });
    // All views share the heading. Screen readers read its new text only if it gets the focus again.
    if (next !== this._view) this._heading?.blur();
    this._view = next;
    change();
    const { title = 'Home', pages } = featureOf(view) ?? {};
    const name = ownName ?? translate(pages?.[`${subView?.slice(view.length + 1)}`] ?? title);
    if (!ownName) nameView(view === 'home' ? undefined : name);
    for (const place of [this._heading, document.querySelector('.ov-bar-title')]) place?.replaceChildren(name);
    const now = document.activeElement;
    // A dialog that has closed with its view may have moved the focus to a board's description, which then covers the board.
    // The drawer returns the focus to its button, even if the user has chosen a view there.
    const isKept = now === before && canStay(now) && !now.matches('.ov-drawer-button');
    if (isFirst || isKept) return;
    const opensKeyboard = origin?.place?.matches(`.ov-tapped :is(${TEXT_FIELDS})`);
    [opensKeyboard ? null : origin?.place, this._heading].find(canStay)?.focus({ preventScroll: true });
  }

  private get _heading(): HTMLElement | null {
    return this._shell.querySelector('.ov-view-title');
  }
}

/** Whether an element can keep the focus in a new view. The drawer is about to close. */
function canStay(element: Element | null | undefined): element is HTMLElement {
  return Boolean(element && element !== document.body && !element.closest('.ov-side-menu') && isInReach(element));
}
