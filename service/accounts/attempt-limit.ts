import type { Store } from '../storage/store.ts';

/** Limits how often each user may try something within a period, in ms. */
export class AttemptLimit {
  /** The times of the attempts in ms, by user id. */
  private readonly _times: Record<number, number[]>;
  private readonly _max: number;
  private readonly _period: number;

  constructor(store: Store, name: string, max: number, period: number) {
    this._times = store.records(name);
    this._max = max;
    this._period = period;
  }

  /** Counts an attempt. Returns false, without counting it, if the user has none left. */
  take(userId: number): boolean {
    const now = Date.now();
    // Ignores times in the future. A clock that was ahead has left them, and they would count for too long.
    const recent = (this._times[userId] ?? []).filter((time) => time <= now && now - time < this._period);
    if (recent.length >= this._max) return false;
    this._times[userId] = [...recent, now];
    return true;
  }

  clear(userId: number): void {
    delete this._times[userId];
  }
}
