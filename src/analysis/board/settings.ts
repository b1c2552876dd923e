import { translate, translateContext, translateSub } from '../../foundation/i18n/translate.ts';
import type { SettingsTab } from '../../shell/app-feature.ts';
import type { SettingControls } from '../../shell/preferences/setting-controls.ts';

/** The settings for engines. */
export const tabs = (controls: SettingControls): SettingsTab[] => [
  {
    place: 6,
    label: translate('Engines'),
    children: [
      controls.select('engine_arrow_type', translate('Engine arrows'), {
        'two-moves': translate('Two moves'),
        'next-move': translate('Next move'),
        none: translateContext('arrows', 'None'),
      }),
      controls.toggle('engine_eval_from_white_view', translate("Evaluation from white's view")),
      controls.toggle('engine_board_preview', translate('Show engine line mini-board')),
      controls.slider('engine_playcomp_thinktime', translate('Play vs Computer think time'), {
        maximum: 30,
        step: 0.5,
        maxLabel: translateSub('{COMP_THINK_TIME_SECONDS}s', { COMP_THINK_TIME_SECONDS: 30 }),
        width: '250px',
      }),
    ],
  },
];
