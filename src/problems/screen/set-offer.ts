/*
 * Assembles the start dialog's offer from the context's set: its name, a difficulty select that
 * writes straight back to the set, and a button that runs the caller's `changeSet`. Building the
 * offer also requests the book recommendation, whose answer here only decides the extra class.
 */
import '../../ui/notices/dialog.ts'; // for the select
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { requestRecommendation, USING_RECOMMENDATION } from './book-recommendation.ts';
import { difficultyChoices } from './problem-set.ts';
import type { ScreenContext } from './screen-context.ts';
import type { StartOffer } from './start-dialog.ts';

/** What the start dialog shows to signed-in users: the current set, which they can change, and perhaps a book. */
export function setOffer(context: ScreenContext, changeSet: () => void): StartOffer {
  const { typeName, set } = context;
  // The select is part of the offer even when the set allows no difficulty; a class hides it then.
  const difficulty = {
    label: translate('Difficulty'),
    choices: difficultyChoices(set.difficulty),
    classes: `ov-${typeName}-problem-difficulty-selector ${set.allowsDifficulty ? '' : 'ov-hidden'}`,
    // An empty or missing value leaves the difficulty unchanged.
    action: ({ value }: { value?: string }) => value && set.setDifficulty(value),
  };
  return {
    content: html`${translate('Problem set')}${colon()}<span class="ov-current-${typeName}-problem-set-name">${set.name}</span><div class="ov-start-dialog-reco-panel"></div>`,
    buttons: [difficulty, { label: translate('Change set'), raised: true, action: changeSet }],
    classes: requestRecommendation(context) ? USING_RECOMMENDATION : '',
  };
}
