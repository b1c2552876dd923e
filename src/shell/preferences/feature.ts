import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { AppFeature, Visit } from '../app-feature.ts';
import { face } from '../frame/drawer.ts';
import { firstOf } from '../views/waiting-list.ts';
import type { PreferencesPanel } from './preferences-panel.ts';

/** The settings of an account. */
export const settings: AppFeature = {
  tag: 'preferences-panel',
  load: () => import('./preferences-panel.ts'),
  title: english('Settings'),
  address: '/settings',
  needsAccount: true,
  view: 'settings',
  wayBack: 'joined',
  routes: (shell) => ({
    '/settings/students'() {
      history.replaceState(null, '', '/settings'); // "Back" doesn't open the list again
      shell.openView('settings', undefined, 'students');
    },
  }),
  opened(panel: PreferencesPanel, { wish }: Visit<'students'>) {
    panel.layout();
    if (wish) panel.manageStudents();
  },
  waiting: {
    student: (waiting) => [firstOf(waiting, english('{USERNAME} asks to be your student')), '/settings/students'],
  },
  drawer: ({ uid }) =>
    uid > 0 &&
    html`<div class="ov-prefs-button" id="ov-settings-drawer-button" role="button" tabindex="0">${face('settings', translate('Settings'))}</div>`,
};
