/** How far the service's clock is ahead of the phone's, in milliseconds. Undefined until the service has told its time. */
let difference: number | undefined;

/** On slow lines, the service's time arrives this late. */
const MAX_DELAY_MS = 5000;

/**
 * Call it with the service's current time when that arrives. Ignores anything that isn't a number, and a time that is a
 * little earlier than expected: it was only longer on its way. Otherwise, of two changes the later one could get the
 * earlier date.
 */
export function setServiceTime(now: unknown): void {
  if (typeof now !== 'number') return;
  const delay = serviceTime() - now;
  if (difference === undefined || delay < 0 || delay > MAX_DELAY_MS) difference = now - Date.now();
}

/**
 * The current time by the service's clock, in ms since the epoch. Use it for all times that are shown, stored or sent,
 * because a phone's clock may be wrong. Until the service has told its time, this is the phone's.
 */
export const serviceTime = (): number => Date.now() + (difference ?? 0);

/** Like `serviceTime`, for calendars and periods such as "This month". */
export const serviceDate = (): Date => new Date(serviceTime());
