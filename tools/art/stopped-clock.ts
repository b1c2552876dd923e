/**
 * Calls `run` while the clock stands still. The font library writes the present time into each font, which would
 * otherwise change the file every time.
 */
export function withClockStopped<T>(run: () => T): T {
  const clock = Date;
  globalThis.Date = new Proxy(clock, { construct: () => new clock(0) });
  try {
    return run();
  } finally {
    globalThis.Date = clock;
  }
}
