import { PgnError, TooMuchPgn } from '../src/chess/pgn/pgn-errors.ts';
import { PgnReader } from '../src/chess/pgn/pgn-reader.ts';
import type { Refusal } from './answers.ts';

/** More than any book or file has that people write, and no more than the service can bear. */
export const PGN_LIMITS = { games: 2000, moves: 500_000, movesOfGame: 30_000, lengthOfGame: 2_000_000, levels: 100 };

/** The app says itself what is wrong, and where: an error may quote the whole text. */
const LONGEST_REASON = 500;

/** They take less than a millisecond. */
const TOKENS = 200;

/**
 * Reads what somebody has sent, step by step: it may be long. Fails with a `PgnError`, which is a `TooMuchPgn` as soon
 * as the text goes beyond the limits.
 */
export function* readPgn(text: string): Generator<void, Pick<PgnReader, 'games' | 'moveCount'>> {
  const reader = new PgnReader(text, { limits: PGN_LIMITS });
  while (!reader.read(TOKENS)) yield;
  return reader;
}

/** What a message is told whose PGN can't be read. Fails with every other error. */
export function pgnRefusal(error: unknown): Refusal {
  if (!(error instanceof PgnError)) throw error;
  return { errorResult: error instanceof TooMuchPgn ? 'tooManyGames' : error.message.slice(0, LONGEST_REASON) };
}
