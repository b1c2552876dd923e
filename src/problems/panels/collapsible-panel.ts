import { EventDelegator } from '../../foundation/input/delegator.ts';
import { Collapsible } from '../../ui/controls/collapsible.ts';

/** An element that fills a collapsible section of a problem screen, including the header. */
export abstract class CollapsiblePanel extends HTMLElement {
  protected readonly _life = new AbortController();
  private _isStarted = false;

  connectedCallback(): void {
    if (this._isStarted) return;
    this._isStarted = true;
    this._start();
  }

  /** Hides the whole section. */
  hide(): void {
    this._section.classList.add('ov-hidden');
  }

  show(): void {
    this._section.classList.remove('ov-hidden');
  }

  destroy(): void {
    this._life.abort();
  }

  /** Called once, when the element is first added to the page. */
  protected abstract _start(): void;

  protected get _section() {
    return Collapsible.getParentCollapsible(this);
  }

  protected _onTap(selector: string, act: () => void): void {
    new EventDelegator(this._life.signal).delegate(this, 'tap', selector, act);
  }
}
