import type { ScreenContext } from '../screen/screen-context.ts';

/** Seconds before the opponent's first move, by problem set. */
export const OPENING_DELAY: Readonly<Record<number, number>> = { 0: 5 };

/** The time that some sets give users to look at the position before the opponent moves. */
export class OpeningWait {
  private readonly _context: ScreenContext;
  private _timer: number | undefined;

  constructor(context: ScreenContext) {
    this._context = context;
  }

  /** Calls `begin` when the wait for the problem on the board is over. Most problems have no wait. */
  run(begin: () => void): void {
    const { view, attempt } = this._context;
    const { record, terms } = attempt;
    const set = record.rating_adjustment_type === 1 ? 0 : record.problem_set_id;
    const isResumed = record.clockStart !== undefined; // its user has seen it before, if only during the wait
    const seconds = terms.isDirect || terms.isViewed || isResumed || set === undefined ? 0 : (OPENING_DELAY[set] ?? 0);
    this.cancel();
    view.showTask(terms.solver, seconds > 0);
    if (seconds === 0) {
      begin();
      return;
    }
    this._timer = window.setTimeout(() => {
      this.cancel();
      begin();
    }, seconds * 1000);
  }

  cancel(): void {
    if (this._timer === undefined) return;
    clearTimeout(this._timer);
    this._timer = undefined;
    const { view, attempt } = this._context;
    view.showTask(attempt.terms.solver);
  }
}
