/** It is added to every time, so that none is near 0: callers use 0 for "never yet". */
const START_MS = 1e9;

/**
 * Milliseconds for measuring how long something takes. Unlike `Date.now()`, they don't jump when somebody sets the
 * phone's clock. They may stand still while the phone sleeps.
 */
export const runningTime = (): number => Math.round(START_MS + performance.now());

/** Only differences have a meaning: how long the phone has slept meanwhile, or how far its clock was set. */
export const timeAsleep = (): number => Date.now() - runningTime();
