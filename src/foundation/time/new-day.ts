import { onEnd } from '../lifetime.ts';
import { serviceTime } from './service-time.ts';
import { MINUTE } from './units.ts';

const today = () => new Date(serviceTime()).toDateString();

/**
 * Calls `renew` when a new day has begun, for a page that stays open overnight. If the page is hidden at midnight, `renew`
 * is called when it is shown again.
 */
export function onNewDay(renew: () => void, life: AbortSignal): void {
  let day = today();
  const look = () => {
    if (document.hidden || day === today()) return;
    day = today();
    renew();
  };
  document.addEventListener('visibilitychange', look, { signal: life });
  const timer = setInterval(look, MINUTE);
  onEnd(life, () => clearInterval(timer));
}
