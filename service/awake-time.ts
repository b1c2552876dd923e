/** How often the time is added up, and how much a late call can add. A computer that calls later has slept. */
const TICK_MS = 1000;
const MAX_STEP_MS = 2 * TICK_MS;
/** How long a failure to save stops the time. More than the longest pause between two attempts. */
const MAX_STOP_MS = 6000;

let awake = 0;
let last = performance.now();
let stoppedUntil = 0;

/**
 * Seconds for measuring how long something takes. They stand still while the service's computer sleeps or can't save
 * anything, and don't jump when somebody sets its clock.
 */
export function awakeTime(): number {
  const now = performance.now();
  if (now > stoppedUntil) awake += Math.min(now - last, MAX_STEP_MS);
  last = now;
  return awake / 1000;
}

/** Call it at each attempt to save something. Nobody should lose on time because a move had to wait for the disk. */
export function noteAttempt(hasSaved: boolean): void {
  awakeTime();
  stoppedUntil = hasSaved ? 0 : last + MAX_STOP_MS;
}
setInterval(awakeTime, TICK_MS).unref();
