/*
 * Builds the HTML pages behind the links in account mails. Each page takes its language from the
 * request and translates English texts into it. A message page is finished when it leaves here,
 * whereas the password page carries a script that posts the choice to /api/pw-reset-choice and
 * shows the outcome in place. The route decides that outcome, and the page only maps the reply to
 * a text.
 */
import { english } from '../../src/foundation/i18n/english.ts';
import { html } from '../../src/foundation/markup.ts';
import { ERROR_STRINGS } from '../../src/shell/account/login-messages.ts';
import type { HttpCall, HttpReply } from '../net/http.ts';
import { localeOf, translator } from '../pages/language.ts';
import { appLink, page } from '../pages/plain-page.ts';

/**
 * HTTP status, title and text, which messagePage reads by position. A new entry must keep this
 * order.
 */
const MESSAGES = english({
  verified: [200, 'Email verified', 'You can log in now.'],
  emailChanged: [200, 'Email changed', 'Your account has its new email address now.'],
  emailTaken: [409, 'Email not changed', 'That email is already used by another user.'],
  usedUp: [410, 'Link expired', 'This link has been used already, or it is too old.'],
});

/** The page that shows the result of a link. */
export function messagePage(name: keyof typeof MESSAGES, call: HttpCall): HttpReply {
  const locale = localeOf(call);
  const translate = translator(locale);
  const [status, title, text] = MESSAGES[name];
  return { status, page: page(translate(title), html`<p>${translate(text)}</p>${appLink(translate)}`, locale) };
}

/** The page for choosing a new password. Its field has no name, so that no submission puts it into the address. */
export function newPasswordPage(call: HttpCall): HttpReply {
  const locale = localeOf(call);
  const translate = translator(locale);
  // The script finds a text by the reply's error code. The browser turns data-reset-expired into
  // dataset.resetExpired, so each attribute must keep matching its code. A code without an
  // attribute, such as noPassword, and a lost reply show the failed text. The form stays for
  // another try unless the password is set or the link has expired.
  const content = html`<form>
      <label>${translate('Password')} <input type="password" required autocomplete="new-password" aria-describedby="result"></label>
      <button>${translate('Choose')}</button>
    </form>
    <p id="result" role="status"
      data-done="${translate('The password has been reset for your username: {USERNAME}')}"
      data-reset-expired="${translate(ERROR_STRINGS.resetExpired)}"
      data-busy="${translate(ERROR_STRINGS.busy)}"
      data-failed="${translate('Error resetting password')}"></p>${appLink(translate)}
    <script>
      const form = document.querySelector('form');
      form.onsubmit = async (event) => {
        event.preventDefault();
        const choice = { user_id: asked.get('user'), nonce: asked.get('code'), password: form.elements[0].value };
        const request = { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(choice) };
        form.elements[1].disabled = true;
        const reply = await fetch('/api/pw-reset-choice', request).then((answer) => answer.json()).catch(() => null);
        form.elements[1].disabled = false;
        form.hidden = reply?.ok || reply?.error === 'resetExpired';
        const texts = result.dataset;
        result.textContent = (texts[reply?.ok ? 'done' : reply?.error] ?? texts.failed).replace('{USERNAME}', reply?.username);
      };
    </script>`;
  return { page: page(translate('Choose new password'), content, locale) };
}
