import type { PgnGame } from '../../chess/pgn-game.ts';
import { PgnParser } from '../../chess/pgn-parser.ts';
import { Logger } from '../../foundation/logger.ts';
import { native } from './native-bridge.ts';

const log = new Logger('opened-file');

/** Android's apps often hand a file over under a bare number. The system has then chosen this app by the file's type. */
const NAMELESS = /^content:\/\/.*\/[^/.]+$/;

/** Whether the address that another app has sent is that of a PGN file. */
export function isPgnFile(address: string | undefined): address is string {
  return address !== undefined && (/\.pgn$/i.test(address) || NAMELESS.test(address));
}

/** The first game of a file; nothing when it has none or can't be read. */
export async function readFirstGame(address: string): Promise<PgnGame | undefined> {
  try {
    const [game] = await new PgnParser().parsePGNPromise(await native.readTextFile(address));
    return game;
  } catch (error) {
    log.error(error, 'the file was not read');
    return undefined;
  }
}
