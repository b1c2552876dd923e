import { html } from '../../src/foundation/markup.ts';
import type { HttpReply } from '../http.ts';
import { page } from '../pages/plain-page.ts';

const MESSAGES = {
  verified: [200, 'Email verified', 'You can log in now.'],
  emailChanged: [200, 'Email changed', 'Your account has its new email address now.'],
  emailTaken: [409, 'Email not changed', 'That email is already used by another user.'],
  usedUp: [410, 'Link expired', 'This link has been used already, or it is too old.'],
} as const;

const APP_LINK = html`<a href="/">Open Deriri</a>`;

/** The page that tells what came of a link. */
export function messagePage(name: keyof typeof MESSAGES): HttpReply {
  const [status, title, text] = MESSAGES[name];
  return { status, page: page(title, html`<p>${text}</p>${APP_LINK}`) };
}

/** The page behind a link for a new password. Its field has no name, so that no submission can put it into an address. */
export function newPasswordPage(): HttpReply {
  const content = html`<form>
      <label>Password <input type="password" required autocomplete="new-password" aria-describedby="result"></label>
      <button>Choose</button>
    </form>
    <p id="result" role="status"></p>${APP_LINK}
    <script>
      const form = document.querySelector('form');
      form.onsubmit = async (event) => {
        event.preventDefault();
        const choice = { user_id: asked.get('user'), nonce: asked.get('code'), password: form.elements[0].value };
        const request = { method: 'POST', headers: { 'content-type': 'application/json' }, body: JSON.stringify(choice) };
        form.elements[1].disabled = true;
        const reply = await fetch('/api/pw-reset-choice', request).then((answer) => answer.json()).catch(() => null);
        form.elements[1].disabled = false;
        const faults = {
          resetExpired: 'Your password reset link has expired. Please request another reset.',
          busy: 'The service is busy at the moment. Please try again in a minute.',
        };
        form.hidden = reply?.ok || reply?.error === 'resetExpired';
        result.textContent = reply?.ok
          ? 'The password has been reset for your username: ' + reply.username
          : faults[reply?.error] ?? 'Error resetting password';
      };
    </script>`;
  return { page: page('Choose new password', content) };
}
