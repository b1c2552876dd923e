import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { Logger } from '../../foundation/logger.ts';
import { postJson } from '../../foundation/net/http.ts';
import { withFeature } from '../../ui/chunks.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { restartApp } from '../start/restart.ts';
import { screen } from '../views/screens.ts';

const log = new Logger('page');
const LOGIN = 'login-register';
const LOGOUT = '#ov-logout-drawer-button';
const ACCOUNT_BUTTONS = `#ov-login-show-drawer-button, ${LOGOUT}, ov-button[class*="-register-button"]`;

type Login = HTMLElement & { selectResetPassword(userId: number, nonce: string): void };

/** Handles the controls for the language, the settings and the account, wherever they are in the page. */
export class PageUser {
  private readonly _taps = new EventDelegator();
  /** The last button that was tapped too early, and the address of its view. */
  private _waiting: { button: HTMLElement; address: string } | undefined;

  constructor(shell: { pushRoute(path: string): void }) {
    const { body } = document;
    // Not "tap": keys and screen readers don't fire that on a menu's item.
    this._taps.delegate(body, 'click', '#ov-lang-list > li', ({ currentTarget }) => selectLanguage(currentTarget));
    this._taps.delegate(body, 'tap', '.ov-prefs-button', () => shell.pushRoute('/settings'));
    this._taps.delegate(body, 'tap', ACCOUNT_BUTTONS, ({ currentTarget }) => this._keepEarlyTap(currentTarget));
  }

  /** Asks for a new password, after the user has followed the link in a reset e-mail. */
  selectResetPassword(userId: number, nonce: string): void {
    withFeature(LOGIN, () => screen<Login>(LOGIN)?.selectResetPassword(userId, nonce));
  }

  /**
   * The login screen handles the buttons for the account. If one is tapped before the screen's code has loaded, this
   * presses it again afterwards. Guests who have opened another view meanwhile stay there: it may be a problem.
   */
  private _keepEarlyTap(button: HTMLElement): void {
    if (customElements.get(LOGIN)) return;
    this._waiting = { button: button.querySelector('button') ?? button, address: window.location.pathname };
    withFeature(LOGIN, () => {
      const { button, address } = this._waiting ?? {};
      this._waiting = undefined;
      if (address === window.location.pathname || button?.matches(LOGOUT)) button?.click();
    });
  }
}

async function selectLanguage({ dataset }: HTMLElement): Promise<void> {
  try {
    await withWaitNotice(postJson('/api/select-language', { lang: dataset.lang }, false));
    restartApp();
  } catch (error) {
    log.warn(error, 'language not changed');
    const text = translate('Could not change the language. Please check your connection and try again.');
    snackbar.showLongToast(text);
  }
}
