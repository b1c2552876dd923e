import { preload, withFeature } from '../../board/chunks.ts';
import type { EventDelegator } from '../../foundation/input/delegator.ts';

const LOGIN = 'login-register';
const BUTTONS = '#ov-login-show-drawer-button, #ov-logout-drawer-button, ov-button[class*="-register-button"]';

/**
 * Fetches the login screen, which answers the buttons for signing in and out wherever they stand. One that is tapped
 * before the screen's code has come is pressed again then.
 */
export function prepareAccountButtons(taps: EventDelegator): void {
  preload(LOGIN);
  let waiting: HTMLElement | undefined;
  taps.delegate(document.body, 'tap', BUTTONS, ({ currentTarget }) => {
    if (customElements.get(LOGIN)) return;
    waiting = currentTarget.querySelector('button') ?? currentTarget;
    withFeature(LOGIN, () => {
      waiting?.click();
      waiting = undefined;
    });
  });
}
