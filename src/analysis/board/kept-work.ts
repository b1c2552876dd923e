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
 * last work that an earlier run of the app has stored. It may be that of a guest who has signed in since. It stays
 * stored until other work takes its place: the user may miss the offer to restore it.
 */
export function keepWork(current: () => Work | undefined, life: AbortSignal): Work | undefined {
  const store = new LocalStore('analysis-board');
  const user = String(WebSocketClient.owner?.uid || GUEST);
  const left = store.getObject<StoredWork>(GUEST) ?? store.getObject<StoredWork>(user);
  store.removeObject(GUEST);
  store.setObject(user, left);
  const keep = () => {
    const work = document.hidden && current();
    if (work) store.setObject(user, { ...work, game: work.game.toOV() });
  };
  document.addEventListener('visibilitychange', keep, { signal: life });
  const game = left && PgnGame.fromOV(left.game);
  return game && { game, bottom: left.bottom };
}
