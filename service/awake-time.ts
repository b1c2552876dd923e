/** How often the time is added up, and how much a late call can add. A computer that calls later has slept. */
const TICK_MS = 1000;
const MAX_STEP_MS = 2 * TICK_MS;

let awake = 0;
let last = performance.now();

/**
 * Seconds for measuring how long something takes. They stand still while the service's computer sleeps, and don't jump
 * when somebody sets its clock.
 */
export function awakeTime(): number {
  const now = performance.now();
  awake += Math.min(now - last, MAX_STEP_MS);
  last = now;
  return awake / 1000;
}
setInterval(awakeTime, TICK_MS).unref();
