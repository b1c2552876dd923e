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
  const appeared = () => document.hidden || WebSocketClient.checkAll();
  document.addEventListener('visibilitychange', appeared, { signal: life });
  window.addEventListener('online', () => WebSocketClient.checkAll(), { signal: life });
  let before = timeAsleep();
  const timer = setInterval(() => {
    const jump = timeAsleep() - before;
    before += jump;
    if (Math.abs(jump) > SECOND) WebSocketClient.checkAll();
  }, SECOND);
  onEnd(life, () => clearInterval(timer));
}
