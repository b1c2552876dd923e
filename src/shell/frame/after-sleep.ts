import { WebSocketClient } from '../../foundation/net/socket.ts';

/**
 * Checks the app's connections whenever the app comes into sight or the device is online again. They may have died without
 * notice, as during a phone call. Otherwise, the next tap could wait for an answer that never comes.
 */
export function connectAfterSleep(life: AbortSignal): void {
  const appeared = () => document.hidden || WebSocketClient.checkAll();
  document.addEventListener('visibilitychange', appeared, { signal: life });
  window.addEventListener('online', () => WebSocketClient.checkAll(), { signal: life });
}
