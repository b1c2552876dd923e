import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import type { AppFeature, Visit } from '../app-feature.ts';
import { face } from '../frame/drawer.ts';
import type { Shell } from '../views/screens.ts';
import { firstOf } from '../views/waiting-list.ts';
import type { WaitingKind } from '../views/waiting-messages.ts';
import type { PreferencesPanel } from './preferences-panel.ts';
import { studentMessages } from './student-messages.ts';

const log = new Logger('settings');

/** The lists that the settings can open with. */
type Wish = 'coaches' | 'students';

/** The text about the decision of a coach or student, and the address of the list of coaches or students. */
const news =
  (text: string, wish: Wish) =>
  (waiting: WaitingKind): [text: string, address: string] => [
    firstOf(waiting, text),
    `/settings/${wish}/${encodeURIComponent(waiting.username ?? '')}`,
  ];

/** Opens the settings with a list. If news about somebody has led there, marks the news as seen. */
function open(shell: Shell, wish: Wish, username?: string): void {
  if (username) {
    const socket = WebSocketClient.init([], { port: shell.start.port });
    const reply = ask(socket, studentMessages, 'see-coaching-news', { username, from: wish });
    reply.catch((error) => log.warn(error, 'news not marked as seen'));
  }
  history.replaceState(null, '', '/settings'); // otherwise, "Back" would open the list again
  shell.openView('settings', undefined, wish);
}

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
    '/settings/students/:username?': ({ username }) => open(shell, 'students', username),
    '/settings/coaches/:username': ({ username }) => open(shell, 'coaches', username),
  }),
  opened(panel: PreferencesPanel, { wish }: Visit<Wish>) {
    panel.layout();
    if (wish) void panel.showCoaches();
    if (wish === 'students') panel.manageStudents();
  },
  waiting: {
    student: (waiting) => [firstOf(waiting, english('{USERNAME} asks to be your student')), '/settings/students'],
    'coach-accepted': news(english('{USERNAME} is your coach now'), 'coaches'),
    'coach-refused': news(english('{USERNAME} cannot coach you'), 'coaches'),
    'coach-left': news(english('{USERNAME} is no longer your coach'), 'coaches'),
    'coach-settings': news(english('{USERNAME} has changed your settings'), 'coaches'),
    'student-left': news(english('{USERNAME} is no longer your student'), 'students'),
  },
  drawer: ({ uid }) =>
    uid > 0 &&
    html`<div class="ov-prefs-button" id="ov-settings-drawer-button" role="button" tabindex="0">${face('settings', translate('Settings'))}</div>`,
};
