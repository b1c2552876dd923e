import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';

/**
 * What a guest sees in place of something that only users have. After logging in with this link, the user comes back
 * here.
 */
export const loginNotice = (text: string): Markup =>
  html`<div class="ov-guest-your-books">${text} <a href="/login-register">${translate('Login')}</a></div>`;
