import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';

/** What a user has made of a game, and the side from which he sees it. */
export interface Work {
  game: PgnGame;
  bottom: Colour;
}

interface StoredWork {
  game: unknown;
  bottom: Colour;
}

const GUEST = 'guest';

/**
 * Keeps the user's work on the device while the app is out of sight, where the phone may end it. Gives what the last run
 * of the app has left of his, or of a guest's: he may have signed in since.
 */
export function keepWork(current: () => Work | undefined, life: AbortSignal): Work | undefined {
  const store = new LocalStore('analysis-board');
  const user = String(WebSocketClient.owner?.uid ?? GUEST);
  const left = store.getObject<StoredWork>(user) ?? store.getObject<StoredWork>(GUEST);
  const keep = () => {
    const work = document.hidden ? current() : undefined;
    store.setObject(user, work && { ...work, game: work.game.toOV() });
  };
  keep();
  store.removeObject(GUEST);
  document.addEventListener('visibilitychange', keep, { signal: life });
  const game = left && PgnGame.fromOV(left.game);
  return game && { game, bottom: left.bottom };
}
