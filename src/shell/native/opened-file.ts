/*
 * Turns a file that the phone hands over into its first game: the text is read through the native
 * bridge, then parsed. Failures to read and errors in the game become translated messages.
 */
import { PgnError } from '../../chess/pgn/pgn-errors.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnReader } from '../../chess/pgn/pgn-reader.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import { native } from './native-bridge.ts';

const log = new Logger('opened-file');

/** Reads the first game of a file. Rejects with a message for the user. */
export async function readFirstGame(address: string): Promise<PgnGame> {
  const { game, isLast } = parseFirstGame(await readText(address));
  if (!game) throw new Error(translate('There is no game in this file.'));
  if (!isLast) snackbar.showToast(translate('This is the first of several games in the file.'), Snackbar.INFO_TIMEOUT);
  return game;
}

function parseFirstGame(text: string): { game?: PgnGame | undefined; isLast: boolean } {
  const reader = new PgnReader(text.trim(), { maxGames: 1, isForgiving: true });
  try {
    // Each call reads a further portion, until the reader reports that it is done.
    while (!reader.read(1000));
  } catch (error) {
    // Other errors are faults of the program, not of the file, and pass through unchanged.
    if (!(error instanceof PgnError)) throw error;
    throw new Error(`${translate('The first game in this file has an error.')} ${error.message}`);
  }
  return { game: reader.games[0], isLast: reader.isAtEnd };
}

async function readText(address: string): Promise<string> {
  try {
    // Without `await`, a rejection would bypass this `catch`, and the user would get the phone's
    // own error.
    return await native.readTextFile(address);
  } catch (error) {
    log.error(error, 'the file was not read');
    throw new Error(translate('The phone does not let the app read this file.'));
  }
}
