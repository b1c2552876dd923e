import { onEnd } from '../lifetime.ts';
import { LatestReply } from './latest-reply.ts';

/** Asks one question at a time. Of those that come before its reply, only the last is asked and answered. */
export class OneAtATime {
  private readonly _patience: number;
  private readonly _latest = new LatestReply();
  private _next: (() => Promise<unknown>) | undefined;
  /** Runs while a question holds the next one back. */
  private _turn: ReturnType<typeof setTimeout> | undefined;

  /** Without a reply, and after a refusal, the next question waits for `patience` ms. */
  constructor(patience: number, life: AbortSignal) {
    this._patience = patience;
    onEnd(life, () => {
      clearTimeout(this._turn);
      this._latest.forget();
    });
  }

  /** The reply or failure, which never comes when another question follows. */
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
    const turn = ask && setTimeout(() => this._goOn(), this._patience);
    this._turn = turn;
    ask?.().then(
      () => turn === this._turn && this._goOn(),
      () => {},
    );
  }
}
