import { html, type Markup } from '../../src/foundation/markup.ts';
import type { HttpReply } from '../http.ts';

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
        const isExpired = reply?.error === 'resetExpired';
        form.hidden = reply?.ok || isExpired;
        result.textContent = reply?.ok
          ? 'The password has been reset for your username: ' + reply.username
          : isExpired ? 'Your password reset link has expired. Please request another reset.' : 'Error resetting password';
      };
    </script>`;
  return { page: page('Choose new password', content) };
}

/** Its script takes the link's code out of the address, and so out of the history. */
function page(title: string, content: Markup): string {
  return String(html`<!doctype html>
    <html lang="en">
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>${title}</title>
    <style>
      :root { color-scheme: light dark; font: 17px/1.4 system-ui; }
      body { max-width: 22em; margin: 15vh auto; padding: 0 1em; }
      h1 { font-size: 1.4em; }
      input, button, a { display: block; box-sizing: border-box; width: 100%; margin: .5em 0; font: inherit; line-height: 44px; }
    </style>
    <script>
      const asked = new URLSearchParams(location.search);
      history.replaceState(null, '', location.pathname);
    </script>
    <h1>${title}</h1>
    ${content}
    </html>`);
}
