/** How far the service's clock is ahead of the phone's, in milliseconds. */
let difference = 0;

/** Call it with the service's current time when that arrives. Ignores anything that isn't a number. */
export function setServiceTime(now: unknown): void {
  if (typeof now === 'number') difference = now - Date.now();
}

/**
 * The current time by the service's clock, in ms since the epoch. Use it for all times that are shown, stored or sent,
 * because a phone's clock may be wrong. Until the service has told its time, this is the phone's.
 */
export const serviceTime = (): number => Date.now() + difference;

/** Like `serviceTime`, for calendars and periods such as "This month". */
export const serviceDate = (): Date => new Date(serviceTime());
