import { PgnError, TooMuchPgn } from '../../src/chess/pgn/pgn-errors.ts';
import { PgnReader } from '../../src/chess/pgn/pgn-reader.ts';
import type { Refusal } from '../answers.ts';

/** More than any book or file has that people write, and no more than the service can handle. */
export const PGN_LIMITS = { games: 2000, moves: 500_000, movesOfGame: 30_000, lengthOfGame: 2_000_000, levels: 100 };

/** In characters. An error may quote the whole text, and the app itself finds out what is wrong, and where. */
const MAX_REASON_LENGTH = 500;

/** How many tokens are read in one step. They take less than a millisecond. */
const TOKENS_PER_STEP = 200;

/**
 * Reads PGN from outside, step by step, because it may be long. Throws a `PgnError`, which is a `TooMuchPgn` as soon as
 * the text exceeds the limits.
 */
export function* readPgn(text: string): Generator<void, Pick<PgnReader, 'games' | 'moveCount'>> {
  const reader = new PgnReader(text, { limits: PGN_LIMITS });
  while (!reader.read(TOKENS_PER_STEP)) yield;
  return reader;
}

/** The refusal of a message whose PGN can't be read. Throws every other error again. */
export function pgnRefusal(error: unknown): Refusal {
  if (!(error instanceof PgnError)) throw error;
  return { errorResult: error instanceof TooMuchPgn ? 'tooManyGames' : error.message.slice(0, MAX_REASON_LENGTH) };
}
