import { onEnd } from '../foundation/lifetime.ts';
import { WebSocketClient } from '../foundation/net/socket.ts';
import { DEFAULT_PORT } from '../shell/start/load-data.ts';

/** The shared socket that an element's attributes `websocketPort` and `ssl` name. */
export function socketOf(element: Element): WebSocketClient {
  const port = Number(element.getAttribute('websocketPort')) || DEFAULT_PORT;
  return WebSocketClient.initSocket(element, port, [], element.hasAttribute('ssl'));
}

/** Takes the messages of a name until `life` ends. */
export function onMessage(
  socket: WebSocketClient,
  eventName: string,
  handler: (data: never) => void,
  life: AbortSignal,
): void {
  socket.registerHandler(eventName, handler);
  onEnd(life, () => socket.unregisterHandler(eventName, handler));
}
