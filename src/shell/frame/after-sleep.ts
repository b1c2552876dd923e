import { WebSocketClient } from '../../foundation/net/socket.ts';

/** After this time in the background, as during a short call, a connection may have died without notice. */
const SLEEP_MS = 20_000;

/**
 * Renews the app's connections when the phone has slept or is online again. Otherwise, the next tap could wait for an
 * answer that never comes.
 */
export function connectAfterSleep(life: AbortSignal): void {
  let leftAt = Date.now(); // not `runningTime`, which may stop during sleep
  const follow = () => {
    if (document.hidden) leftAt = Date.now();
    else if (Math.abs(Date.now() - leftAt) > SLEEP_MS) WebSocketClient.renewShared();
  };
  document.addEventListener('visibilitychange', follow, { signal: life });
  window.addEventListener('online', () => WebSocketClient.renewShared(), { signal: life });
}
