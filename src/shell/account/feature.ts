import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { AppFeature } from '../app-feature.ts';
import { entry } from '../frame/drawer.ts';
import type { LoginRegister } from './login-register.ts';

/** Logging in, getting an account, and logging out. */
export const account: AppFeature = {
  tag: 'login-register',
  load: () => import('./login-register.ts'),
  title: english('Log In / Register'),
  address: '/login-register',
  view: 'login-register',
  isPlacedAtStart: true,
  wayBack: 'joined',
  /** An old link may lead here after a login. The forms would have no use then. */
  routes: (shell) => ({
    '/login-register': () => (shell.start.isGuest ? shell.openView('login-register') : shell.setView('home')),
  }),
  opened: (login: LoginRegister) => login.layout(),
  drawer: ({ uid }) => uid > 0 && entry('#', 'exit_to_app', translate('Log out'), html` id="ov-logout-drawer-button"`),
};
