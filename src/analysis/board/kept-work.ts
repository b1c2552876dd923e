import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';

/** A game that the user has worked on, and the side at the bottom of the board. */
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
 * Stores the user's work on the device whenever the app is hidden, because the phone may then end the app. Returns the
 * work that the last run of the app has left. It may be that of a guest who has signed in since.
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
