import { whenIdle } from '../../foundation/util/timing.ts';

/**
 * Draws an element's content when the page is idle, or as soon as somebody needs it. The trees of the trainer are mostly
 * out of sight, and those of a large repertoire take their time: the board comes first.
 */
export class LateDrawing {
  private readonly _element: HTMLElement;
  private readonly _steps: (() => void)[] = [];

  constructor(element: HTMLElement) {
    this._element = element;
  }

  /** Draws all anew, in place of what still waits. In sight that happens at once. */
  restart(draw: () => void): void {
    this._steps.length = 0;
    this.add(draw);
    if (this._element.checkVisibility()) this.finish(); // unlike its size, this needs no layout
  }

  /** Changes what is drawn. */
  add(change: () => void): void {
    if (this._steps.push(change) === 1) whenIdle(() => this.finish());
  }

  finish(): void {
    for (const step of this._steps.splice(0)) step();
  }
}
