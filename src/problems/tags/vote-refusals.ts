/*
 * Turns a refused vote's code into the title and text of a notice. All texts are translated first,
 * then the code picks one pair from a map.
 */
import { translate } from '../../foundation/i18n/translate.ts';

/** Explains why a vote doesn't count. `forAgainst` is the direction of the user's earlier vote. */
export function refusalText(code: string, forAgainst = 0): { title: string; text: string } {
  // Only the code "alreadyVoted" uses this: a `forAgainst` of 1 gives the text for an up vote.
  const hasVoted =
    forAgainst > 0
      ? translate('You have already voted that tag up.')
      : translate('You have already voted that tag down.');
  const down = translate('System is down for maintenance, please try again soon');
  const noMove = translate('No such move can be played there. Write it like 3.Nf7, or 3...Bxf3 for Black.');
  const full = translate('You have added as many tags as there can be.');
  const title = translate('Error voting');
  const texts = new Map([
    ['alreadyVoted', { title: translate('Already voted'), text: hasVoted }],
    ['systemDown', { title: translate('System down'), text: down }],
    ['noSuchMove', { title, text: noMove }],
    ['tooManyTags', { title, text: full }],
  ]);
  // An unlisted code still gets a general text.
  return texts.get(code) ?? { title, text: translate('Error voting on tag') };
}
