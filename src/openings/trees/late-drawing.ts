import { whenIdle } from '../../foundation/util/next-turn.ts';

/**
 * Draws an element's content when the page is idle, or as soon as it is needed. The trainer's trees are mostly hidden,
 * and large ones take time to draw, so the board comes first.
 */
export class LateDrawing {
  private readonly _element: HTMLElement;
  private readonly _steps: (() => void)[] = [];
  /** Draws when the element comes into sight. A busy page isn't idle for seconds, and would show an empty list. */
  private readonly _sight = new ResizeObserver(() => this.finish());

  constructor(element: HTMLElement) {
    this._element = element;
  }

  /** Draws everything again, in place of all pending changes. If the element is visible, draws at once. */
  restart(draw: () => void): void {
    this._steps.length = 0;
    this.add(draw);
    if (this._element.checkVisibility()) this.finish(); // unlike reading its size, this needs no layout
  }

  /** Changes the content after all pending changes. */
  add(change: () => void): void {
    if (this._steps.push(change) > 1) return;
    whenIdle(() => this.finish());
    this._sight.observe(this._element);
  }

  finish(): void {
    this._sight.disconnect();
    for (const step of this._steps.splice(0)) step();
  }
}
