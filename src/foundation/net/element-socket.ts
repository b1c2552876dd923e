import { onEnd } from '../lifetime.ts';
import { type MessageHandler, WebSocketClient } from './socket.ts';

/** The default port of a screen's socket. */
export const SCREEN_PORT = 3000;

/** The port in an element's attribute `websocketPort`, else the default one. */
export const portOf = (element: Element): number => Number(element.getAttribute('websocketPort')) || SCREEN_PORT;

/** The shared socket that an element's attributes `websocketPort` and `ssl` name. */
export function socketOf(element: Element, handlers: readonly MessageHandler[] = []): WebSocketClient {
  return WebSocketClient.initSocket(element, portOf(element), handlers, element.hasAttribute('ssl'));
}

/** Calls `handler` for each message of that name until `life` ends. */
export function onMessage(
  socket: WebSocketClient,
  eventName: string,
  handler: (data: never) => void,
  life: AbortSignal,
): void {
  socket.registerHandler(eventName, handler);
  onEnd(life, () => socket.unregisterHandler(eventName, handler));
}
