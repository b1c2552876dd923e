import { translate } from '../foundation/i18n/translate.ts';
import type { SettingsTab } from '../shell/app-feature.ts';
import { boardSizes, type SettingControls } from '../shell/preferences/setting-controls.ts';
import { thresholdSettings } from './own-games/thresholds.ts';

/** The settings for solving. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 2,
    label: translate('Solving'),
    active: true,
    children: [
      controls.toggle('show_rated_alts', translate('Avoid rated problems with alternative wins')),
      controls.toggle('show_solution_button', translate('Display a show solution button after incorrect problems')),
      controls.toggle('resizable_tactics_board', translate('Enable resizable problem board')),
      controls.toggle('hide_solving_clock', translate('Hide clock')),
      controls.toggle('distraction_free_solving', translate('Use distraction free solving in fullscreen')),
      controls.select('distraction_free_board_size', translate('Distraction free board size'), boardSizes()),
      {
        type: 'CheckboxGroup',
        label: translate('Continue on'),
        choices: [
          controls.box('continue_on_correct', translate('Correct')),
          controls.box('continue_on_failed', translate('Failed')),
        ],
      },
      controls.radios('board_flipping_option', translate('Board orientation'), {
        0: translate('Player at bottom'),
        1: translate('Player at top'),
      }),
    ],
  },
  {
    place: 10,
    label: translate('My problems'),
    comment: translate('Options to control problem generation from your games.'),
    children: thresholdSettings(controls),
  },
];
