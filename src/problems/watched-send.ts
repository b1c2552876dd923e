import { watchCarrier } from '../foundation/net/lost-requests.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';

/** What sending needs of the shared connection. */
export type Connection = Pick<WebSocketClient, 'send' | 'watchFor' | 'getCarrierId' | 'getConnectId'>;

/** How long the socket waits for the answer to a result or a checked move before it sends it again, in milliseconds. */
export const MARK_TIMEOUT = 30_000;

/**
 * Sends a message on which the problem depends. The result tells, at each new connection, whether it went down with an
 * earlier one: who sends it again then is sooner than the socket.
 */
export function sendWatched(
  socket: Connection,
  message: { eventName: string; data: object; enc?: boolean },
): () => boolean {
  const isLost = watchCarrier(socket);
  const replyName = `${message.eventName}-result`;
  socket.send(message, replyName, MARK_TIMEOUT);
  socket.watchFor(replyName);
  return isLost;
}
