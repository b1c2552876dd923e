import { SYSTEM_DOWN } from '../../foundation/net/requests.ts';

const SYSTEM_DOWN_WAIT_MS = 20_000;
const TOO_FAST_START_TIMEOUT = 1500;
const MAX_RETRIES = 15;

/** Repeats a refused request for a problem after a pause, if the reason is likely to pass. */
export class RequestRetry {
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _tooFastCount = 0;
  private _tooFastTimeout = 0;

  /** Plans to repeat the request if the service's error code calls for that. Returns whether it did. */
  plan(code: string | undefined, isForNext: boolean, again: () => void): boolean {
    const wait = code === SYSTEM_DOWN ? SYSTEM_DOWN_WAIT_MS : code === 'tooFast' && isForNext ? this._backOff() : 0;
    if (wait === 0) {
      if (code === 'tooFast') this._tooFastCount = 0;
      return false;
    }
    this.cancel();
    this._timer = setTimeout(again, wait);
    return true;
  }

  /** The pause before the next attempt, in ms. It gets longer each time, and is 0 after too many attempts. */
  private _backOff(): number {
    if (this._tooFastCount >= MAX_RETRIES) return 0;
    const chance = Math.random();
    this._tooFastTimeout =
      this._tooFastCount === 0
        ? TOO_FAST_START_TIMEOUT * (1.2 + chance)
        : Math.floor(1.2 * this._tooFastTimeout + chance);
    this._tooFastCount++;
    return this._tooFastTimeout;
  }

  /** Call this when a problem has arrived. The next refusal for asking too fast then counts as the first. */
  succeed(): void {
    this._tooFastCount = 0;
  }

  /** Cancels a planned repetition. */
  cancel(): void {
    clearTimeout(this._timer);
  }
}
