import type { ButtonElement } from '../../ui/controls/button.ts';
import type { MarkResult } from '../records.ts';
import type { ProblemPanels } from './problem-panels.ts';

/** The button is in the session's panel. */
export const END_BUTTON = '.ov-problem-end-session-button';

/** The session with one set, from "Start" to "End session". Its panel keeps the figures. */
export class SolvingSession {
  /** Whether the user has ended the session. The next problem then begins a new one. */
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

  /** Ends the session. If a problem is being solved, the clock stops after it. */
  end(button: ButtonElement, isSolving: boolean): void {
    this.isEnding = true;
    button.disabled = true;
    if (!isSolving) this.problemEnded();
  }

  /** Stops the clock while the user is elsewhere. */
  left(): void {
    this._panels.use(({ session }) => session?.pauseClock());
  }

  returned(): void {
    this._panels.use(({ session }) => session?.resumeClock());
  }

  problemEnded(): void {
    if (this.isEnding) this._panels.use(({ session }) => session?.stopClock());
  }

  problemRequested(): void {
    if (this.isEnding) this._panels.use(({ session }) => session?.resetSession());
    this.isEnding = false;
  }
}
