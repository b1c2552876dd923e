import { translate } from '../../foundation/i18n/translate.ts';
import type { SettingsTab } from '../../shell/app-feature.ts';
import type { SettingControls } from '../../shell/preferences/setting-controls.ts';

/** The settings for guessing moves. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 8,
    label: translate('Guess the move'),
    children: [controls.toggle('use_next_move_button', translate('Move to next move automatically'))],
  },
];
