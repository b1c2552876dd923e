import type { Store } from '../store.ts';

/** Lets each user try something only so often within a period, in ms. */
export class AttemptLimit {
  /** When each user has tried. */
  private readonly _times: Record<number, number[]>;
  private readonly _most: number;
  private readonly _period: number;

  constructor(store: Store, name: string, most: number, period: number) {
    this._times = store.records(name);
    this._most = most;
    this._period = period;
  }

  /** Counts an attempt. False, and nothing is counted, when the user has none left. */
  take(userId: number): boolean {
    const now = Date.now();
    // A clock that was ahead has left times to come: they would count until then.
    const recent = (this._times[userId] ?? []).filter((time) => time <= now && now - time < this._period);
    if (recent.length >= this._most) return false;
    this._times[userId] = [...recent, now];
    return true;
  }

  clear(userId: number): void {
    delete this._times[userId];
  }
}
