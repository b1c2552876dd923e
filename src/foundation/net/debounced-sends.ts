import { type Transmit, writeFrame } from './frames.ts';

/** Sends only the last message of a burst, after a quiet time. */
export class DebouncedSends {
  private readonly _waiting = new Map<string, { timer?: ReturnType<typeof setTimeout>; count: number }>();
  private readonly _transmit: Transmit;

  constructor(transmit: Transmit) {
    this._transmit = transmit;
  }

  /** Sends the message `delay` ms after the last call. After `maxCount` held messages, the next one is sent at once. */
  send(data: unknown, eventName: string, delay: number, maxCount: number): void {
    const entry = this._waiting.get(eventName) ?? { count: 0 };
    this._waiting.set(eventName, entry);
    clearTimeout(entry.timer);
    entry.count++;
    if (maxCount >= 0 && entry.count > maxCount) {
      entry.count = 0;
      this._transmit(writeFrame({ eventName, data }));
      return;
    }
    entry.timer = setTimeout(() => {
      this._waiting.delete(eventName);
      this._transmit(writeFrame({ eventName, data }));
    }, delay);
  }
}
