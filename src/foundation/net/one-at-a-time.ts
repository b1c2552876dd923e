import { onEnd } from '../lifetime.ts';
import { LatestReply } from './latest-reply.ts';

/** Sends one request at a time. Of those made while it is pending, only the last is sent. */
export class OneAtATime {
  private readonly _limitMs: number;
  private readonly _latest = new LatestReply();
  private _next: (() => Promise<unknown>) | undefined;
  /** The timer that runs while a request holds the next one back. */
  private _turn: ReturnType<typeof setTimeout> | undefined;

  /** If a request fails or isn't answered, the next one is sent `limitMs` after it. */
  constructor(limitMs: number, life: AbortSignal) {
    this._limitMs = limitMs;
    onEnd(life, () => {
      clearTimeout(this._turn);
      this._latest.forget();
    });
  }

  /** Settles like the request, unless another one follows. Then it stays pending for ever. */
  of<Reply>(ask: () => Promise<Reply>): Promise<Reply> {
    const reply = new Promise<Reply>((resolve) => {
      this._next = () => {
        const asked = ask();
        resolve(asked);
        return asked;
      };
    });
    if (!this._turn) this._goOn();
    return this._latest.of(reply);
  }

  private _goOn(): void {
    const ask = this._next;
    this._next = undefined;
    clearTimeout(this._turn);
    const turn = ask && setTimeout(() => this._goOn(), this._limitMs);
    this._turn = turn;
    ask?.().then(
      () => turn === this._turn && this._goOn(),
      () => {},
    );
  }
}
