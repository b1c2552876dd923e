import { PgnError } from '../chess/pgn/pgn-errors.ts';
import { PgnReader } from '../chess/pgn/pgn-reader.ts';
import { translateSub } from '../foundation/i18n/translate.ts';

/**
 * Finds the first game of a file that can't be read, and the reason. Undefined if all can be read. The service would
 * give the reason in English, without the game.
 */
export function findBrokenGame(pgn: string): { name: string; reason: string } | undefined {
  const reader = new PgnReader(pgn.trim(), {});
  try {
    reader.read(Number.POSITIVE_INFINITY);
    return undefined;
  } catch (error) {
    if (!(error instanceof PgnError)) throw error;
    const players = ['White', 'Black'].map((name) => reader.tags?.get(name)).filter((name) => name && name !== '?');
    const number = reader.games.length + 1;
    const GAME = players.length > 0 ? `${number} (${players.join(' – ')})` : number;
    return { name: translateSub("Game {GAME} can't be read.", { GAME }), reason: error.message };
  }
}
