import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { featureOf } from '../app-feature.ts';

/** Tells a screen reader which view it is in. */
export const viewHeading = (): Markup => html`<h1 class="ov-view-title ov-accessible-content" tabindex="-1"></h1>`;

/** Takes the focus along into each view, and back to where it was when the user returns. */
export class ViewFocus {
  private readonly _shell: Element;
  /** What had the focus when its view was left. */
  private readonly _places = new Map<string, HTMLElement>();
  private _view = '';

  constructor(shell: Element, life: AbortSignal) {
    this._shell = shell;
    const left = ({ target }: Event) => requestAnimationFrame(() => this._lost(target as Element));
    document.addEventListener('focusout', left, { signal: life });
  }

  /** Changes the view. A focus that still shows afterwards, as on the back arrow, stays. */
  around(view: string, subView: string | undefined, change: () => void): void {
    const before = document.activeElement;
    if (before instanceof HTMLElement && this._shell.contains(before)) this._places.set(this._view, before);
    this._view = subView ?? view;
    change();
    const { title = 'Home', pages } = featureOf(view) ?? {};
    const name = translate(pages?.[`${subView?.slice(view.length + 1)}`] ?? title);
    for (const place of [this._heading, document.querySelector('.ov-bar-title')]) place?.replaceChildren(name);
    if (before === document.body || isInSight(document.activeElement)) return;
    const place = this._places.get(this._view);
    (place && isInSight(place) ? place : this._heading)?.focus({ preventScroll: true });
  }

  private get _heading(): HTMLElement | null {
    return this._shell.querySelector('.ov-view-title');
  }

  /** Begins at the top again when the button that was pressed has gone, as after "Next". */
  private _lost(element: Element): void {
    if (document.activeElement !== document.body || isInSight(element)) return;
    this._heading?.focus({ preventScroll: true });
  }
}

/** Not in the drawer, which closes on the way, nor in a dialog that does. A button that waits has lost the focus for good. */
function isInSight(element: Element | null): boolean {
  if (!element || element === document.body || element.closest('.ov-side-menu, [inert], :disabled')) return false;
  return element.getClientRects().length > 0;
}
