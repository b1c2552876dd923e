import { translate } from '../foundation/i18n/translate.ts';
import type { SettingsTab } from '../shell/app-feature.ts';
import type { SettingControls } from '../shell/preferences/setting-controls.ts';

/** The settings of the opening explorer. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 7,
    label: translate('Database'),
    children: [
      controls.radios('search_filter_impacts', translate('Search filter impacts'), {
        expGl: translate('Explorer and games list'),
        exp: translate('Explorer only'),
        gl: translate('Games list only'),
      }),
    ],
  },
];
