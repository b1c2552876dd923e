/** Long ago, so that a time of 0 stands for "never yet". */
const START = performance.timeOrigin;

/**
 * Milliseconds for measuring how long something takes. Unlike `Date.now()` they run on evenly when somebody sets the
 * phone's clock; while the phone sleeps they may stand still.
 */
export const runningTime = (): number => Math.round(START + performance.now());
