import { ask } from '../../foundation/net/ask.ts';
import { runningTime } from '../../foundation/time/running-time.ts';
import { problemMessages } from '../problem-messages.ts';
import type { ScreenContext } from '../screen/screen-context.ts';

/**
 * The clock of the problem on the board. It stands still while the user is elsewhere. The service is told its time, so
 * that the problem can be resumed with the same time after a reload, or on another device.
 */
export class SolvingClock {
  private readonly _context: ScreenContext;
  private readonly _endedElsewhere: () => void;
  /** Undefined while the clock may run. */
  private _pausedAt: number | undefined;

  /** `endedElsewhere` is called if the user has finished the problem on another device. */
  constructor(context: ScreenContext, endedElsewhere: () => void) {
    this._context = context;
    this._endedElsewhere = endedElsewhere;
  }

  start(): void {
    const { view, attempt } = this._context;
    view.bar.startClock(attempt.record.clockStart);
    if (this._pausedAt !== undefined) view.bar.clock?.pause();
  }

  /** Call it when the user can't see the problem any more. Where the time counts for the rating, the clock runs on. */
  left(): void {
    if (!this._context.attempt.isTimed) this.pause();
  }

  /** Stops the clock until the user returns. */
  pause(): void {
    if (this._pausedAt !== undefined) return;
    this._pausedAt = runningTime();
    this._context.view.bar.clock?.pause();
    this.tell();
  }

  returned(): void {
    if (this._pausedAt === undefined) {
      this._send(); // the service knows the time of a clock that has run on, also while the phone slept
      return;
    }
    const { view, attempt } = this._context;
    attempt.skip(runningTime() - this._pausedAt);
    this._pausedAt = undefined;
    view.bar.clock?.resume();
    this.tell();
  }

  /** Tells the service the time. Until the first call for a problem, the service takes it for unseen. */
  tell(): void {
    const { view, attempt } = this._context;
    const { clock } = view.bar;
    // All time of a countdown counts as used. Otherwise, a reload would bring another one.
    const left = attempt.isBlitz ? (clock?.getTimeLeft() ?? 0) : 0;
    this._send((attempt.isReady && clock && clock.getTimeUsed() + left) || (attempt.record.clockStart ?? 0));
  }

  /** Without a time, only asks whether the user has finished the problem on another device. */
  private _send(used?: number): void {
    const { socket, attempt } = this._context;
    const { isActive, terms, record } = attempt;
    if (!isActive || terms.isReplay || !record.n) return;
    ask(socket, problemMessages, 'problem-clock', { n: record.n, used }).then(
      ({ isOver }) => isOver && attempt.isActive && this._endedElsewhere(),
      () => {}, // without the time, the problem can still be solved
    );
  }
}
