/*
 * Describes the settings tab of online play as a tree: a tab holds controls and groups, and a
 * group holds controls again. Each control is bound to a setting by its key, while the
 * `SettingControls` passed in decide how it is made. `tabs` is a function, so labels are
 * translated when the tab is asked for and not when the module loads. For a select, the keys of
 * its choices are the values and the texts only labels; code elsewhere compares such values, as
 * with 0 for never asking before a challenge.
 */
import { translate, translateSub } from '../foundation/i18n/translate.ts';
import type { SettingsTab } from '../shell/app-feature.ts';
import { boardSizes, type Choices, group, type SettingControls } from '../shell/preferences/setting-controls.ts';

/** The settings of online play. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 3,
    label: translate('Playing'),
    children: [
      controls.select('playing_clock_name_position', translate('Player name and clock positioning'), {
        besideBoard: translate('Beside board - top/bottom'),
        besideTop: translate('Beside board - top'),
        aroundBoard: translate('Above and below board'),
      }),
      group(translate('Distraction free'), [
        controls.toggle('distraction_free_playing', translate('Use distraction free playing in fullscreen')),
        controls.select('playing_distraction_free_board_size', translate('Distraction free board size'), boardSizes()),
        controls.toggle('playing_hide_ratings_game_tab', translate('Hide ratings in game tab')),
      ]),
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
        controls.toggle('playing_show_sub_seconds_when_low_on_time', translate('Show 1/10th when under 10 seconds')),
        controls.toggle('playing_low_time_sound_warning_on', translate('Play sound warning when low on time')),
      ]),
      controls.toggle('confirm_correspondence_moves', translate('Confirm all correspondence moves')),
      group(translate('Correspondence email notifications'), [
        controls.toggle('corr_notification_moves', translate('Send opponent move notifications')),
        controls.toggle('corr_notification_game_status', translate('Send game status updates')),
        controls.toggle('corr_notification_low_time', translate('Send low time warning')),
      ]),
    ],
  },
];

/**
 * Runs from the smallest size to the biggest, and `larger` comes before `large`, being just one
 * step above `standard`. The keys aren't numbers, so the object keeps them in the order written
 * here. A key is the value of the choice and stays the same in every language.
 */
function clockSizes(): Choices {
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
