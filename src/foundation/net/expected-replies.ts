import type { Transmit } from './frames.ts';

/** Messages that must reach the server: each is sent again after a reconnect until its reply has come. */
export class ExpectedReplies {
  private readonly _checks = new Map<string, ReturnType<typeof setInterval>>();
  private readonly _transmit: Transmit;
  private readonly _connectId: () => number | undefined;

  constructor(transmit: Transmit, connectId: () => number | undefined) {
    this._transmit = transmit;
    this._connectId = connectId;
  }

  /** Sends a frame, and again every `wait` ms if necessary. Replaces a frame that waits for the same reply. */
  send(frame: string, replyName: string, wait: number): void {
    const firstConnection = this._connectId();
    // Keeps a second copy out of the queue: a long time without a network would fill it.
    let queued = false;
    const transmit = () => {
      queued = true;
      this._transmit(frame, () => {
        queued = false;
      });
    };
    const check = () => {
      if (!queued && this._connectId() !== firstConnection) transmit();
    };
    this.drop(replyName);
    this._checks.set(replyName, setInterval(check, wait));
    transmit();
  }

  /** Ends the wait for a reply. */
  drop(replyName: string): void {
    clearInterval(this._checks.get(replyName));
    this._checks.delete(replyName);
  }
}
