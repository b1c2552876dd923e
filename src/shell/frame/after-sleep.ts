import { WebSocketClient } from '../../foundation/net/socket.ts';

/** Milliseconds out of sight after which a connection may have died without a sign. */
const SLEEP = 60_000;

/**
 * Gives the app new connections when the phone has slept or has a line again: else the next tap may wait for an answer
 * that can't come.
 */
export function connectAfterSleep(life: AbortSignal): void {
  let leftAt = Date.now(); // `runningTime` may sleep, too
  const follow = () => {
    if (document.hidden) leftAt = Date.now();
    else if (Date.now() - leftAt > SLEEP) WebSocketClient.renewShared();
  };
  document.addEventListener('visibilitychange', follow, { signal: life });
  window.addEventListener('online', () => WebSocketClient.renewShared(), { signal: life });
}
