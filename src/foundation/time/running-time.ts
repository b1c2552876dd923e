/** When the page started, in ms since the epoch. Counting from there, a time of 0 can stand for "never yet". */
const START = performance.timeOrigin;

/**
 * Milliseconds for measuring how long something takes. Unlike `Date.now()`, they don't jump when somebody sets the
 * phone's clock. They may stand still while the phone sleeps.
 */
export const runningTime = (): number => Math.round(START + performance.now());
