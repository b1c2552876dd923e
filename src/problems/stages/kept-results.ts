import { WebSocketClient } from '../../foundation/net/socket.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';
import type { SentResult } from '../problem-messages.ts';

/** The user's results on the device, until the service has them: a phone may end the app while it has no connection. */
export class KeptResults {
  private readonly _store = LocalStore.ofUnsent('unsent-results');
  /** Nothing where nobody's page it is. */
  private readonly _key: string | undefined;

  constructor(eventName: string) {
    const { owner } = WebSocketClient;
    this._key = owner && `${eventName}-${owner.uid}`;
  }

  get all(): SentResult[] {
    return (this._key && this._store.getObject<SentResult[]>(this._key)) || [];
  }

  /** An abandon isn't kept: it names no problem, and could later meet another one. */
  add(result: SentResult): void {
    if (!result.abandon) this._write([...this._without(result), result]);
  }

  remove(result: SentResult): void {
    this._write(this._without(result));
  }

  private _without({ problemId, n }: SentResult): SentResult[] {
    return this.all.filter((each) => each.problemId !== problemId || each.n !== n);
  }

  private _write(results: readonly SentResult[]): void {
    if (this._key) this._store.setObject(this._key, results.length > 0 ? results : undefined);
  }
}
