import { Logger } from '../../foundation/logger.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { requestStartData } from './load-data.ts';
import { showSignedOut } from './start-notices.ts';

const log = new Logger('session');

/**
 * Asks after each lost connection whether the user is still signed in. The service cuts the connections of a session that
 * has ended, and takes the next ones for a guest's: the app would go on under a name that its results don't reach.
 */
export function watchSession(uid: number, port: number): void {
  let wasLost = false;
  const lost = () => {
    wasLost = true;
  };
  const ask = async () => {
    if (!wasLost) return;
    wasLost = false;
    try {
      if ((await requestStartData()).uid === uid) return;
      socket.unregisterHandlers(handlers);
      showSignedOut();
    } catch (error) {
      log.warn(error, 'session not checked');
      wasLost = true;
    }
  };
  const handlers = [
    { eventName: 'socket-closed', handler: lost },
    { eventName: 'connectionStarted', handler: () => void ask() },
  ];
  const socket = WebSocketClient.init(handlers, { port });
}
