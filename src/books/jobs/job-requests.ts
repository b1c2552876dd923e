import { askUntilAnswered } from '../../foundation/net/lost-requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { randomTimeId } from '../../foundation/util/ids.ts';

/**
 * Asks for work on a whole book. Its answer goes to whoever has registered for it. When that is lost with the connection,
 * the request is sent again; by its id the service knows that the work has been done, or is under way. Gives this id,
 * which the answer repeats.
 */
export function askForWork(socket: WebSocketClient, eventName: string, data: object): string {
  const requestId = randomTimeId();
  const request = { ...data, requestId };
  askUntilAnswered(socket, () => socket.sendPromise(request, eventName)).catch(() => {
    // The handler of the answer tells the user of a refusal.
  });
  return requestId;
}
