import { onEnd } from '../../foundation/lifetime.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { timeAsleep } from '../../foundation/time/running-time.ts';
import { SECOND } from '../../foundation/time/units.ts';

/**
 * Checks the app's connections whenever the app comes into sight, the device is online again, or its clock has jumped. They
 * may have died without notice, as during a phone call. Otherwise, the next tap could wait for an answer that never comes.
 * The check also brings the service's time, which can't be told from a clock that somebody has set.
 */
export function connectAfterSleep(life: AbortSignal): void {
  let before = timeAsleep();
  const check = () => {
    before = timeAsleep();
    WebSocketClient.checkAll();
  };
  const appeared = () => document.hidden || check();
  document.addEventListener('visibilitychange', appeared, { signal: life });
  window.addEventListener('online', check, { signal: life });
  const timer = setInterval(() => Math.abs(timeAsleep() - before) > SECOND && appeared(), SECOND);
  onEnd(life, () => clearInterval(timer));
}
