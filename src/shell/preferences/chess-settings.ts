/*
 * Describes the controls of three settings tabs as plain data. Each exported function asks the
 * SettingControls it is given for controls by preference name, adds groups and layout where
 * needed, and returns the finished array of form children. No state is kept here. Labels are
 * translated during each call, not when the module loads.
 */
import { translate, translateSub } from '../../foundation/i18n/translate.ts';
import type { FormChild } from '../../ui/form/form-types.ts';
import { type Choices, group, type SettingControls } from './setting-controls.ts';

/** The tab "Solving". */
export function solvingSettings(controls: SettingControls): FormChild[] {
  // The two boxes under "Continue on" share a label but not a value: each has its own preference
  // name, so both, one or neither can be on.
  return [
    controls.toggle('show_rated_alts', translate('Avoid rated problems with alternative wins')),
    controls.toggle('show_solution_button', translate('Display a show solution button after incorrect problems')),
    controls.toggle('hide_solving_clock', translate('Hide clock')),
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
  ];
}

/** The tab "Playing". */
export function playingSettings(controls: SettingControls): FormChild[] {
  // Integer-like keys such as 0, 1 and 2 are enumerated in ascending order, wherever they stand in
  // the literal. The threshold's limit of 60 stands twice, as the maximum and in its label, and
  // both must change together.
  return [
    controls.toggle('distraction_free_playing', translate('Show only the board and clocks during a game')),
    controls.toggle('playing_hide_ratings_game_tab', translate('Hide ratings in game tab')),
    controls.select('playing_confirm_seek_clicks', translate('Confirm challenge clicks'), {
      0: translate('Never'),
      1: translate('Always'),
      2: translate('Only on desktop'),
    }),
    controls.select('playing_game_clock_size', translate('Clock size'), clockSizes()),
    group(translate('Time warnings'), [
      controls.slider('playing_low_time_threshold', translate('Low time threshold'), {
        maximum: 60,
        step: 1,
        maxLabel: translateSub('{MAX_THRESHOLD} Seconds', { MAX_THRESHOLD: 60 }),
      }),
      controls.toggle('playing_low_time_sound_warning_on', translate('Play sound warning when low on time')),
    ]),
    controls.toggle('confirm_correspondence_moves', translate('Confirm all correspondence moves')),
    group(translate('Correspondence email notifications'), [
      controls.toggle('corr_notification_moves', translate('Send opponent move notifications')),
      controls.toggle('corr_notification_game_status', translate('Send game status updates')),
      controls.toggle('corr_notification_low_time', translate('Send low time warning')),
    ]),
  ];
}

/** The tab "Engines". */
export function engineSettings(controls: SettingControls): FormChild[] {
  // The slider's description is spread into a new object because the width is added to it here.
  // Its limit of 30 is repeated in the label. With a step of 0.5, a value such as 7.5 can be
  // chosen.
  return [
    controls.select('engine_arrow_type', translate('Engine arrows'), {
      'two-moves': translate('Two moves'),
      'next-move': translate('Next move'),
      none: translate('None'),
    }),
    controls.toggle('engine_eval_from_white_view', translate("Evaluation from white's view")),
    {
      ...controls.slider('engine_playcomp_thinktime', translate('Play vs Computer think time'), {
        maximum: 30,
        step: 0.5,
        maxLabel: translateSub('{COMP_THINK_TIME_SECONDS}s', { COMP_THINK_TIME_SECONDS: 30 }),
      }),
      width: '250px',
    },
  ];
}

function clockSizes(): Choices {
  // The keys are the values of the choices and the texts are only labels. A label can be reworded
  // freely, but a renamed key would no longer match a value stored under the old one.
  return {
    tiny: translate('Tiny'),
    smaller: translate('Smaller'),
    small: translate('Small'),
    standard: translate('Standard'),
    larger: translate('Larger'),
    large: translate('Large'),
    'very-large': translate('Very large'),
    'extra-large': translate('Extra large'),
    huge: translate('Huge'),
  };
}
