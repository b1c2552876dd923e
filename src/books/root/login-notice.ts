import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';

/** What a guest sees in the place of what only users have. Whoever follows the link and logs in comes back. */
export const loginNotice = (text: string): Markup =>
  html`<div class="ov-guest-your-books">${text} <a href="/login-register">${translate('Login')}</a></div>`;
