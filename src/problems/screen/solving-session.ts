import type { ButtonElement } from '../../ui/controls/button.ts';
import type { MarkResult } from '../records.ts';
import type { ProblemPanels } from './problem-panels.ts';

/** It stands in the session's panel. */
export const END_BUTTON = '.ov-problem-end-session-button';

/** A sitting at one set, from "Start" to "End session". Its panel keeps the figures. */
export class SolvingSession {
  /** The user has ended it: the next problem begins a new one. */
  isEnding = false;
  private readonly _panels: ProblemPanels;

  constructor(panels: ProblemPanels) {
    this._panels = panels;
  }

  start(): void {
    this._panels.use(({ session }) => session?.resetClock());
  }

  add(result: MarkResult): void {
    this._panels.use(({ session }) => session?.addResult(result));
  }

  /** The clock runs on while a problem is being solved. */
  end(button: ButtonElement, isSolving: boolean): void {
    this.isEnding = true;
    button.disabled = true;
    if (!isSolving) this.problemEnded();
  }

  problemEnded(): void {
    if (this.isEnding) this._panels.use(({ session }) => session?.stopClock());
  }

  problemRequested(): void {
    if (this.isEnding) this._panels.use(({ session }) => session?.resetSession());
    this.isEnding = false;
  }
}
