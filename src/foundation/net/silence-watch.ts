/** How long a connection may be silent while a reply is awaited. */
export const SILENCE_LIMIT_MS = 15_000;
/** The last part of each limit. When an app has slept, overdue timers fire before the messages that came meanwhile. */
const READING_MS = 1000;

/**
 * Notices a connection that has died without closing, as when a phone leaves its network. Most servers never
 * answer a heartbeat, and the system takes minutes to give up.
 */
export class SilenceWatch {
  /** Whether nothing has come since the latest reply began to be awaited. */
  isSilent = false;
  private readonly _awaited = new Set<string>();
  private readonly _alarm: () => void;
  private _timer: ReturnType<typeof setTimeout> | undefined;
  private _limitMs = SILENCE_LIMIT_MS;

  constructor(alarm: () => void) {
    this._alarm = alarm;
  }

  /**
   * Watches the connection until a message of that name has come. A shorter limit than the usual one also counts for the
   * replies that are already awaited, unless a long one is on its way.
   */
  add(replyName: string, limitMs = SILENCE_LIMIT_MS): void {
    const isUrgent = limitMs < SILENCE_LIMIT_MS && this._limitMs === SILENCE_LIMIT_MS;
    const wasIdle = this._awaited.size === 0;
    this._awaited.add(replyName);
    this.isSilent = true;
    if (wasIdle || isUrgent) this.restart(limitMs);
  }

  /** Any message is a sign of life. Set `isStillAwaited` if another message of that name is to come. */
  heard(eventName: string, isStillAwaited: boolean): void {
    if (!isStillAwaited) this._awaited.delete(eventName);
    this.isSilent = false;
    this.restart();
  }

  /** Stops watching, because the awaited replies won't come any more. */
  clear(): void {
    this._awaited.clear();
    this.isSilent = false;
    this.restart();
  }

  /** Restarts the timer if a reply is awaited. */
  restart(limitMs = SILENCE_LIMIT_MS): void {
    clearTimeout(this._timer);
    this._limitMs = limitMs;
    if (this._awaited.size === 0) return;
    this._timer = setTimeout(() => {
      this._timer = setTimeout(this._alarm, READING_MS);
    }, limitMs - READING_MS);
  }
}
