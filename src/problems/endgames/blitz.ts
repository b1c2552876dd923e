import { translate } from '../../foundation/i18n/translate.ts';
import type { Attempt } from '../screen/attempt.ts';

/** The countdown must have more than this left when the user chooses it. */
const MIN_SECONDS_LEFT = 5;

/** The seconds for a problem against the clock. `dtm` is the number of moves to mate after the best first move. */
const blitzSeconds = (dtm: number): number => Math.max(60, 3 * (dtm + 1) + 10);

/** Returns the seconds of the countdown, or a text that says why blitzing isn't possible. `timeUsed` is in ms. */
export function offerBlitz({ record, hasMoved }: Attempt, timeUsed: number): number | string {
  const dtm = record.initial_moves?.[0]?.score.dtm;
  if (record.moveSequence) return translate('Blitz not allowed for resumed endgame');
  if (hasMoved) return translate('You can only choose to blitz a problem before the first move');
  if (dtm === undefined) return translate('Blitz only allowed for 6 piece endgames or less');
  const seconds = blitzSeconds(dtm);
  if (timeUsed / 1000 < seconds - MIN_SECONDS_LEFT) return seconds;
  return translate('You would have less than 5 seconds left to solve the problem. Blitz mode not allowed.');
}
