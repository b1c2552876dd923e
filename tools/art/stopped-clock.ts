/** The library of the fonts writes the time into them and can't be told another. With the clock stopped, a font keeps its bytes. */
export function withClockStopped<T>(run: () => T): T {
  const clock = Date;
  globalThis.Date = new Proxy(clock, { construct: () => new clock(0) });
  try {
    return run();
  } finally {
    globalThis.Date = clock;
  }
}
