import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import type { Colour } from '../../chess/piece.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';

/** What a user has made of a game, and the side from which he sees it. */
export interface Work {
  game: PgnGame;
  bottom: Colour;
}

const KEY = 'work';

/**
 * Keeps the user's work on the device while the app is out of sight, where the phone may end it. Gives what the last run
 * of the app has left.
 */
export function keepWork(current: () => Work | undefined, life: AbortSignal): Work | undefined {
  const store = new LocalStore('analysis-board');
  const left = store.getObject<{ game: unknown; bottom: Colour }>(KEY);
  const keep = () => {
    const work = document.hidden ? current() : undefined;
    store.setObject(KEY, work && { ...work, game: work.game.toOV() });
  };
  keep();
  document.addEventListener('visibilitychange', keep, { signal: life });
  const game = left && PgnGame.fromOV(left.game);
  return game && { game, bottom: left.bottom };
}
