import './tooltip.css';
import { type DelegatedEvent, EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';

/** Puts a tooltip beside its element and shows it. */
type Placing = (element: Element, tooltip: HTMLElement) => void;

interface TooltipOptions {
  /** Shows tooltips when a pointer or the focus enters an element. Without it, only the owner can show them. */
  enableForMobile?: boolean;
  /** Leaves out fingers, which only come to tap. */
  ignoresTouch?: boolean;
  /** Milliseconds from entering an element to its tooltip. */
  delayTime?: number;
  /** Creates the tooltip by calling the manager's `renderTooltip`. */
  createFunction?: (element: Element, text: undefined, place: Placing | undefined) => unknown;
  leaveFunction?: (element: Element) => void;
  /** Shown for elements that have no text of their own. */
  text?: Markup | string;
}

/** The distance between an element and its tooltip. */
const GAP_PX = 10;

/** Shows a bubble of text beside an element while a finger, the mouse or the keyboard's focus rests on it. */
export class TooltipManager {
  static readonly DELAY_TIME_MS = 300;
  private readonly _options: TooltipOptions;
  private readonly _events = new EventDelegator();
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _tooltip: HTMLElement | undefined;
  private _removals: MutationObserver | undefined;

  constructor(root: Element | string, selector: string, options: TooltipOptions = {}) {
    this._options = options;
    if (!options.enableForMobile) return;
    for (const type of ['pointerover', 'focusin']) this._events.delegate(root, type, selector, this._entered, this);
    for (const type of ['pointerout', 'focusout']) this._events.delegate(root, type, selector, this._left, this);
  }

  /** Shows an element's tooltip until it is hidden or the element is removed. Without `position`, the caller places it. */
  showTipForElement(element: Element, position = false): void {
    this.hideTip();
    const place = position ? placeTooltip : undefined;
    if (this._options.createFunction) this._options.createFunction(element, undefined, place);
    else this.renderTooltip(element, undefined, place);
    this._removals = new MutationObserver(() => {
      if (!element.isConnected) this.hideTip();
    });
    this._removals.observe(document.body, { childList: true, subtree: true });
  }

  hideTip(): void {
    this._removals?.disconnect();
    this._tooltip?.remove();
    this._removals = this._tooltip = undefined;
  }

  /** Replaces the tooltip in the page. Without `text`, the new one shows the element's own. */
  renderTooltip(element: Element, text?: Markup | string, place?: Placing): HTMLElement {
    const tooltip = document.createElement('div');
    const ownClass = element.getAttribute('ov-tooltip-class') ?? '';
    tooltip.className = `ov-tooltip ov-tooltip--${sideOf(element)} ov-default-tooltip ${ownClass}`.trim();
    element.id ||= uniqueId();
    tooltip.setAttribute('for', element.id);
    tooltip.setAttribute('role', 'tooltip');
    fill(tooltip, html`${text || ownText(element) || this._options.text}`);
    this._tooltip?.remove();
    this._tooltip = document.body.appendChild(tooltip);
    place?.(element, tooltip);
    return tooltip;
  }

  destroy(): void {
    this._events.destroy();
    clearTimeout(this._timer);
    this.hideTip();
  }

  private _entered({ type, pointerType, currentTarget: element }: DelegatedEvent<'pointerover'>): void {
    if (pointerType === 'touch' && this._options.ignoresTouch) return;
    // Only for focus by the keyboard: a touch leaves the focus behind, and the tooltip would stay with it.
    if (type === 'focusin' && !element.matches('body:not(.ov-tapped) :focus-visible')) return;
    clearTimeout(this._timer);
    this._timer = setTimeout(() => {
      if (element.isConnected) this.showTipForElement(element, true);
    }, this._options.delayTime ?? TooltipManager.DELAY_TIME_MS);
  }

  private _left({ currentTarget: element }: DelegatedEvent<string>): void {
    clearTimeout(this._timer);
    this.hideTip();
    this._options.leaveFunction?.(element);
  }
}

function sideOf(element: Element): string {
  return element.getAttribute('tooltip-position') || 'top';
}

/** The element's text, escaped except for line breaks: it can contain names that users chose. */
function ownText(element: Element): Markup | undefined {
  const text = element.getAttribute('aria-label') || element.getAttribute('data-tooltip-text');
  return text ? html`${text.split(/<br\s*\/?>/i).map((line, i) => html`${i > 0 && html`<br>`}${line}`)}` : undefined;
}

function placeTooltip(element: Element, tooltip: HTMLElement): void {
  const box = element.getBoundingClientRect();
  const { width, height } = tooltip.getBoundingClientRect();
  const side = sideOf(element);
  let left = box.left + (box.width - width) / 2;
  let top = box.top - height - GAP_PX;
  if (side === 'right') {
    left = box.right + GAP_PX;
    top = Math.max(0, box.top - height / 2);
  } else if (side === 'bottom' || top < 0) top = box.bottom + GAP_PX;
  tooltip.style.left = `${Math.max(0, Math.min(left, document.documentElement.clientWidth - width))}px`;
  tooltip.style.top = `${top}px`;
  tooltip.classList.add('is-active');
}

// `data-tooltip` is only for a mouse. On a phone, only elements with this class show a tooltip.
const hints = new TooltipManager(document.documentElement, '.ov-mobile-tooltip', { enableForMobile: true });

// A tap is over before a tooltip shows. On elements that do nothing else, it shows one that stays until the next touch.
const isOnlyHint = '.ov-mobile-tooltip:is([icon-name="help"], [role="img"])';
new EventDelegator().delegate(document.documentElement, 'click', isOnlyHint, ({ currentTarget }) => {
  hints.showTipForElement(currentTarget, true);
  const shown = new AbortController();
  const hide = () => {
    shown.abort();
    hints.hideTip();
  };
  for (const type of ['pointerdown', 'popstate']) addEventListener(type, hide, { capture: true, signal: shown.signal });
});
