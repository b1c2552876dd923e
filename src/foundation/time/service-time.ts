import { DAY } from './units.ts';

/**
 * A phone's clock counts as right if it differs from the service's by no more than this: a wrong time zone or a slow
 * greeting does no harm.
 */
export const CLOCK_TOLERANCE_MS = 2 * DAY;

/** How far the service's clock is ahead of the phone's, in milliseconds. */
let difference = 0;
/** The same, but 0 if the phone's clock counts as right. */
let ahead = 0;

/** Call it with the service's current time when that arrives. */
export function setServiceTime(now: number): void {
  difference = now - Date.now();
  ahead = Math.abs(difference) > CLOCK_TOLERANCE_MS ? difference : 0;
}

/**
 * The current time by the service's clock, in ms since the epoch. Use it for times that are stored or sent to other
 * devices, because a phone's clock may be a year behind. Until the service has told its time, this is the phone's.
 */
export const serviceTime = (): number => Date.now() + ahead;

/** Like `serviceTime`, but also right for a phone whose clock is wrong by less. Tells which of two devices was later. */
export const exactServiceTime = (): number => Date.now() + difference;
