import { isForWord } from '../../foundation/input/is-for-word.ts';
import { placeOn, tabStops, type Way, wayTo } from '../../foundation/page/lost-focus.ts';

/** Takes the keyboard's focus into a dialog, keeps it there and gives it back. */
export class DialogFocus {
  private readonly _dialog: HTMLElement;
  /** Leads to the element that had the focus before. */
  private _way: Way = [];
  private _frame = 0;

  constructor(dialog: HTMLElement) {
    this._dialog = dialog;
    dialog.addEventListener('focusin', ({ target }) => {
      if ((target as Element).closest('[aria-modal]')) hideView(true);
    });
    dialog.addEventListener('focusout', () => hideView(false));
  }

  /**
   * Moves the focus to `start`, else to the element marked in the markup. Waits two frames, in which the content is
   * drawn and a dialog that made way for this one returns the focus.
   */
  take(start?: HTMLElement | null): void {
    this._remember(); // on a busy device, the user may press a button in the dialog before the second frame
    cancelAnimationFrame(this._frame);
    this._frame = requestAnimationFrame(() => {
      this._frame = requestAnimationFrame(() => this._enter(start));
    });
  }

  /** Makes the Tab key go round inside the dialog. */
  keepInside(event: KeyboardEvent): void {
    if (event.key !== 'Tab' || isForWord(event)) return;
    const stops = tabStops(this._dialog);
    const side = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
    const from = event.target as Element;
    const goesOn = (stop: Element) => from.compareDocumentPosition(stop) & side && !isSameRadioGroup(from, stop);
    const next = event.shiftKey ? stops.findLast(goesOn) : stops.find(goesOn);
    if (from !== this._dialog && next) {
      // Safari passes over buttons and links, and so may have left the dialog.
      setTimeout(() => this._dialog.contains(document.activeElement) || next.focus());
      return;
    }
    event.preventDefault();
    stops.at(event.shiftKey ? -1 : 0)?.focus();
  }

  /** Returns the focus to where it came from, unless the user has taken it elsewhere. */
  giveBack(): void {
    cancelAnimationFrame(this._frame);
    const focused = document.activeElement;
    const isInside = this._dialog.contains(focused);
    // A closed dialog is destroyed only after it has faded out. By then, another one may have the focus.
    if (isInside || !focused?.closest('[aria-modal]')) hideView(false);
    const way = this._way;
    this._way = [];
    if (way[0] && (isInside || focused === document.body)) placeOn(way)?.focus({ preventScroll: true });
  }

  private _remember(): void {
    if (!this._dialog.contains(document.activeElement)) this._way = wayTo(document.activeElement);
  }

  private _enter(start?: HTMLElement | null): void {
    const dialog = this._dialog;
    this._remember();
    const marked = start ?? dialog.querySelector<HTMLElement>('.ov-initial-focus-target');
    // The mark may be on a control whose inner button or input takes the focus.
    const target = marked && (marked.tabIndex < 0 ? tabStops(marked)[0] : marked);
    target?.focus();
    if (document.activeElement !== target) dialog.focus();
  }
}

/** Hides the view from screen readers: not all of them stay in a modal dialog. The top bar stays within reach. */
function hideView(isHidden: boolean): void {
  const view = document.querySelector('main');
  if (view) view.ariaHidden = isHidden ? 'true' : null;
}

/** Whether two elements are radio buttons of one group, in which the Tab key stops only once. */
function isSameRadioGroup(one: Element, other: Element): boolean {
  const name = one.getAttribute('name');
  return one.matches('[type="radio"][name]') && other.getAttribute('name') === name;
}
