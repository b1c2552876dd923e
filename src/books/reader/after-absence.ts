import { MINUTE } from '../../foundation/time/units.ts';

const LONG_ABSENCE_MS = 5 * MINUTE;

/**
 * Calls `renew` when the reader comes back to the page after a longer absence. Meanwhile, they may have gone on reading
 * on another device, and the author may have changed the book.
 */
export function afterAbsence(renew: () => void, life: AbortSignal): void {
  let leftAt = Date.now(); // not `runningTime`, which may stop while the device sleeps
  const turned = () => {
    if (document.hidden) leftAt = Date.now();
    else if (Math.abs(Date.now() - leftAt) > LONG_ABSENCE_MS) renew();
  };
  document.addEventListener('visibilitychange', turned, { signal: life });
}
