import { translate } from '../../foundation/i18n/translate.ts';
import type { Attempt } from '../screen/attempt.ts';

/** The solver must have so many seconds left when he chooses the countdown. */
const LEAST_SECONDS = 5;

/** Seconds to solve a problem against the clock, when its best move mates after so many more. */
const blitzSeconds = (dtm: number): number => Math.max(60, 3 * (dtm + 1) + 10);

/** The seconds of an attempt's countdown, or a text that says why it can have none. `timeUsed` is in milliseconds. */
export function offerBlitz({ record, hasMoved }: Attempt, timeUsed: number): number | string {
  const dtm = record.initial_moves?.[0]?.score.dtm;
  if (record.moveSequence) return translate('Blitz not allowed for resumed endgame');
  if (hasMoved) return translate('You can only choose to blitz a problem before the first move');
  if (dtm === undefined) return translate('Blitz only allowed for 6 piece endgames or less');
  const seconds = blitzSeconds(dtm);
  if (timeUsed / 1000 < seconds - LEAST_SECONDS) return seconds;
  return translate('You would have less than 5 seconds left to solve the problem. Blitz mode not allowed.');
}
