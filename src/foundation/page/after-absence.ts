import { MINUTE } from '../time/units.ts';

const LONG_ABSENCE_MS = 5 * MINUTE;

/**
 * Calls `renew` when the user comes back to the page after a longer absence. Meanwhile, they may have used another
 * device, and other users may have changed what the page shows.
 */
export function afterAbsence(renew: () => void, life: AbortSignal): void {
  let leftAt = Date.now(); // not `runningTime`, which may stop while the device sleeps
  const turned = () => {
    if (document.hidden) leftAt = Date.now();
    else if (Math.abs(Date.now() - leftAt) > LONG_ABSENCE_MS) renew();
  };
  document.addEventListener('visibilitychange', turned, { signal: life });
}
