/** How many times faster the clocks run. */
export interface Pace {
  factor: number;
  /** The moment at which they show the real time. Clocks with the same pace agree. */
  start: number;
}

declare global {
  /** By how many ms the clocks are ahead, because of `skipTime`. */
  var skippedMs: number | undefined;
}

/** Sets the clocks that `speedUp` has changed forward, as if nobody had used the device for so long. */
export function skipTime(ms: number): void {
  globalThis.skippedMs = (globalThis.skippedMs ?? 0) + ms;
}

/** Speeds up all clocks and timers of this process, or of a page that runs the function first. */
export function speedUp({ factor, start }: Pace): void {
  const { Date: RealDate, setTimeout: later, setInterval: repeat } = globalThis;
  const running = performance.now.bind(performance);
  const timeStamp = Object.getOwnPropertyDescriptor(Event.prototype, 'timeStamp')?.get;
  const now = () => Math.floor(start + (RealDate.now() - start) * factor + (globalThis.skippedMs ?? 0));
  globalThis.Date = new Proxy(RealDate, {
    construct: (_, parts) => Reflect.construct(RealDate, parts.length > 0 ? parts : [now()]),
    get: (_, name) => (name === 'now' ? now : Reflect.get(RealDate, name)),
  });
  performance.now = () => running() * factor;
  Object.defineProperty(Event.prototype, 'timeStamp', {
    get() {
      return timeStamp?.call(this) * factor;
    },
  });
  const hurry = (timer: typeof setTimeout | typeof setInterval) =>
    Object.assign((run: () => void, ms = 0, ...rest: []) => timer(run, ms / factor, ...rest), timer);
  Object.assign(globalThis, { setTimeout: hurry(later), setInterval: hurry(repeat) });
}
