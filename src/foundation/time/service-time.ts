import { DAY } from './units.ts';

/** A clock is taken as right unless it differs by more: a wrong time zone, or a slow greeting, does no harm. */
export const CLOCK_TOLERANCE = 2 * DAY;
/** How far the service's clock is ahead of the phone's, in milliseconds. */
let ahead = 0;

/** Call it with the time that the service has just told. */
export function setServiceTime(now: number): void {
  const difference = now - Date.now();
  ahead = Math.abs(difference) > CLOCK_TOLERANCE ? difference : 0;
}

/**
 * The present time by the service's clock, in milliseconds since the epoch: for times that are stored and must hold on
 * other devices, too, or later. The phone's own clock may be a year behind. Until the service has told its time it counts.
 */
export const serviceTime = (): number => Date.now() + ahead;
