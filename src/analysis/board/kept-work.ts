import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';

/** A game that the user has worked on, and the side at the bottom of the board. */
export interface Work {
  game: PgnGame;
  bottom: Colour;
  /** Whether it began with the moves of another board. */
  isCopy: boolean;
  /** How often it was offered back. Each earlier run of the app counts once. */
  offers?: number;
}

interface StoredWork extends Omit<Work, 'game'> {
  game: unknown;
}

const GUEST = 'guest';
/** The user may miss one offer, but whoever leaves so many alone doesn't want the work back. */
export const MAX_OFFERS = 3;

/**
 * Stores the user's work on the device whenever the app is hidden, because the phone may then end the app. Returns the
 * last work that an earlier run of the app has stored. It may be that of a guest who has signed in since. After
 * `MAX_OFFERS` runs it is forgotten, or as soon as other work takes its place.
 */
export function keepWork(current: () => Work | undefined, life: AbortSignal): Work | undefined {
  const store = new LocalStore('analysis-board');
  const user = String(WebSocketClient.owner?.uid || GUEST);
  const left = store.getObject<StoredWork>(GUEST) ?? store.getObject<StoredWork>(user);
  store.removeObject(GUEST);
  const offers = (left?.offers ?? 0) + 1;
  store.setObject(user, offers < MAX_OFFERS ? left && { ...left, offers } : undefined);
  const keep = () => {
    const work = document.hidden && current();
    if (work) store.setObject(user, { ...work, game: work.game.toOV() });
  };
  document.addEventListener('visibilitychange', keep, { signal: life });
  const game = left && PgnGame.fromOV(left.game);
  return game && { ...left, game };
}
