import { WebSocketClient } from '../../foundation/net/socket.ts';
import { showSignedOut } from './start-notices.ts';

/**
 * Keeps what a user does on this page out of other people's accounts. The service cuts the connections of a session that
 * has ended, and takes the next ones for a guest's, or for those of whoever has signed in since then.
 */
export function watchSession(uid: number): void {
  let isOver = false;
  const replaced = () => {
    if (!isOver) showSignedOut();
    isOver = true;
  };
  WebSocketClient.owner = { uid, replaced };
}
