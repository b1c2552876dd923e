import { translate } from '../../foundation/i18n/translate.ts';
import type { SettingsTab } from '../../shell/app-feature.ts';
import type { SettingControls } from '../../shell/preferences/setting-controls.ts';

/** How the user is told of achievements. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 9,
    label: translate('Achievements'),
    children: [
      controls.toggle('achievement_notifications', translate('Achievement notifications')),
      controls.select('achievement_notify_method', translate('Achievement notification method'), {
        dialog: translate('Dialog'),
        notify: translate('Notification panel'),
      }),
    ],
  },
];
