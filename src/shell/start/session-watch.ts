import { WebSocketClient } from '../../foundation/net/socket.ts';
import { restartHere } from './restart.ts';
import { showSignedOut } from './start-notices.ts';

/**
 * Tells the user when the session has ended. The service then closes the page's connections, and takes new ones for
 * those of a guest, or of another user who has logged in since. Nothing done on this page may end up in that account.
 * Restarts the page of a guest who has logged in elsewhere. The `uid` of guests is 0.
 */
export function watchSession(uid: number): void {
  const owner = {
    uid,
    isReplaced: false,
    replaced() {
      if (owner.isReplaced) return;
      owner.isReplaced = true;
      if (uid) showSignedOut();
      else restartHere();
    },
  };
  WebSocketClient.owner = owner;
}
