/*
 * Drives the real login and registration element in a browser, with `fetch` replaced by a spy. A
 * test first sets what the service answers, then fills in and submits a form, and finally polls
 * for the text, dialog or notice that should follow. `sent` shows which requests went out, so
 * tests can also prove that a double tap sends one request, or that an invalid form sends none.
 * Each test begins with a fresh element for a guest.
 */
import '../../styles/app.css';
import './login-register.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../../foundation/markup.ts';
import { ATTACK, part } from '../../ui/form/test-form.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { LoginRegister } from './login-register.ts';

const service = vi.spyOn(window, 'fetch');
const notice = vi.spyOn(snackbar, 'showToast').mockReturnValue();
let screen: LoginRegister;

/** What the service answers from now on; status 0 is a lost connection. */
function answer(status: number, body: unknown): void {
  // Strings go out as they are, so a test can answer with HTML, with nothing or with the bare JSON
  // `null`.
  const text = typeof body === 'string' ? body : JSON.stringify(body);
  // Each call builds a new response, because a body can be read only once. A rejection with a
  // TypeError is how `fetch` reports a lost connection.
  service.mockImplementation(async () => (status ? new Response(text, { status }) : Promise.reject(new TypeError())));
}

/**
 * Gives pairs of path and parsed body. A request without a body shows up as null.
 */
const sent = () => service.mock.calls.map(([path, request]) => [path, JSON.parse(String(request?.body ?? null))]);
const shown = (selector: string) => expect.poll(() => part(selector).textContent);
/**
 * Closed dialogs may still be in the document, so they are left out.
 */
const openDialogs = () => [...document.querySelectorAll<DialogElement>('ov-dialog')].filter(({ closed }) => !closed);
/**
 * Compares the whole list, so a second open dialog fails the test even if its text fits.
 */
const seesOnly = (text: string) =>
  expect.poll(() => openDialogs().map(({ textContent }) => textContent)).toEqual([expect.stringContaining(text)]);

function submit(form: 'login' | 'register', values: Record<string, string>): void {
  // Sets only the fields it is given. The others keep what an earlier submit typed.
  for (const [name, value] of Object.entries(values)) part<HTMLInputElement>(`#ov-${form}-${name}-field`).value = value;
  part(`#ov-${form}-button`).click();
}
const logIn = () => submit('login', { username: 'anna', password: 'secret' });
const register = () => submit('register', { username: 'Anna', email: 'anna@example.test', password: 'secret' });

function open(isGuest: boolean): void {
  const button = isGuest ? 'ov-mobile-login-register-button' : 'ov-logout-button';
  fill(document.body, html`<button id="${button}">Account</button><login-register></login-register>`);
  screen = part('login-register');
}

beforeEach(() => {
  // Clears the recorded calls but not the implementation: the last answer of an earlier test holds
  // until `answer` is called again.
  service.mockClear();
  notice.mockClear();
  open(true);
});

afterEach(() => {
  for (const dialog of openDialogs()) dialog.destroy();
  // This is the element opened last. A test that opens another one has to destroy the first
  // itself.
  screen.destroy();
});

test.each([
  ['failed', /^Incorrect login\. Reset your password if/, 'Forgot log in'],
  ['unverified', /not been verified.* or request a resend\.$/, 'Resend verification email'],
  ['notBetaTester', /^You are not a beta tester/, undefined],
  ['tooManyAttempts', /^Too many wrong.* Reset your password, or/, 'Forgot log in'],
  ['busy', /^The service is busy/, undefined],
])('the refusal "%s" stands under the password, with its way out', async (error, text, dialog) => {
  answer(401, { error });
  logIn();
  await shown('#ov-login-error-password').toMatch(text);
  expect(part('#ov-login-password-field').ariaInvalid).toBe('true');
  if (!dialog) return;
  // The second tap must not leave two dialogs open.
  for (let taps = 0; taps < 2; taps++) part('#ov-login-error-password a').click();
  await seesOnly(dialog);
});

// In turn: no connection, a page that isn't JSON, an error page, JSON without an object, and an
// unknown code that is also the name of an inherited property.
test.each([
  [0, ''],
  [200, '<h1>Welcome to our Wi-Fi</h1>'],
  [502, '<h1>Bad gateway</h1>'],
  [500, 'null'],
  [403, { error: 'constructor' }],
])('a login that ends with %i %j blames no field, and does not fail in silence', async (status, body) => {
  // Puts a text under the password first. Without it, the empty line expected below would prove
  // nothing.
  answer(401, { error: 'failed' });
  logIn();
  await shown('#ov-login-error-password').toMatch('Incorrect');
  answer(status, body);
  logIn();
  await shown('#ov-login-error-password').toBe('');
  expect(notice).toHaveBeenCalledOnce();
  expect(part('.ov-login-progress')).toHaveProperty('closed', true);
});

test('a registration is sent once, and all its errors stand under their fields until the next answer', async () => {
  const lines = () => ['username', 'email', 'password', 'tos'].map((id) => part(`#ov-rego-error-${id}`).textContent);
  // The second code is unknown and falls back to "Error". The third field doesn't exist, and its
  // quote and bracket would break a selector built from it. The error after it must still show.
  const errors = [
    { field: 'username', msg: 'illegalCharactersInName', illegalChars: ATTACK },
    { field: 'email', msg: 'constructor' },
    { field: '"] no such', msg: 'noEmail' },
    { field: 'tos', msg: 'notAcceptedTos' },
  ];
  answer(200, { errors });
  // Both submits happen before any answer can arrive, yet only one request is expected.
  for (let taps = 0; taps < 2; taps++) register();
  const texts = [`Some letters not allowed: ${ATTACK}`, 'Error', '', 'Please accept the terms of service'];
  await expect.poll(lines).toEqual(texts);
  const form = { username: 'Anna', email: 'anna@example.test', password: 'secret', confirmPassword: '' };
  expect(sent()).toEqual([['/api/r4512', { ...form, perm_email: false, tos: false, alttos: false }]]);

  // A failed request says nothing about the fields, so their errors stay and a notice appears
  // instead.
  answer(500, '');
  register();
  await expect.poll(() => notice).toHaveBeenCalledOnce();
  expect(lines()).toEqual(texts);

  answer(200, { ok: true, username: 'anna', email: ATTACK });
  snackbar.showSnackBar('Could not register.');
  register();
  // Nothing is awaited since `register`, so the old notice has to close on submitting, not on the
  // answer.
  expect(snackbar.classList).not.toContain('ov-snackbar--open');
  await expect.poll(lines).toEqual(['', '', '', '']);
  expect(part('ov-dialog').textContent).toContain(`link to ${ATTACK}.`);
  expect(screen.querySelector('[aria-invalid=true]')).toBeNull();
  // The login form takes the name from the answer, "anna", not the typed "Anna".
  expect(part('#ov-login-username-field')).toHaveValue('anna');
  expect(document.body.innerHTML).not.toContain('secret');
});

test('a new user who needs no confirmation is logged in at once', async () => {
  answer(401, { error: 'busy' }); // a login would leave the page
  // This answer is used up by the registration. The login that follows gets the refusal set above,
  // which keeps the page in place for the checks.
  service.mockResolvedValueOnce(Response.json({ ok: true, username: 'anna' }));
  part('.ov-login-register-register-tab-label').click();
  register();
  await shown('#ov-login-error-password').toMatch('busy');
  expect(part('#ov-login-form').checkVisibility()).toBe(true);
  // The second request combines the name from the answer with the password typed for the
  // registration.
  expect(sent()[1]).toEqual(['/api/login', expect.objectContaining({ username: 'anna', password: 'secret' })]);
  expect(openDialogs()).toEqual([]);
});

test('whose browser blocks cookies learns that after the login', async () => {
  globalThis.CACHED_SID = 'a guest'; // from the start page
  // The service accepts this login, so the text about cookies doesn't come from an error code in
  // the answer.
  answer(200, {});
  logIn();
  await shown('#ov-login-error-password').toMatch(/^Your browser blocks cookies/);
});

test('a form that lacks something is not sent, and says so below the field', () => {
  const lines = () => ['email', 'password', 'tos'].map((id) => part(`#ov-rego-error-${id}`).textContent);
  part('.ov-login-register-register-tab-label').click();
  // The checks below don't wait: the errors must be there as soon as the click returns.
  submit('register', { username: 'anna', email: 'nowhere', password: 'secret' });
  expect(lines()).toEqual(['Invalid email', '', 'Please accept the terms of service']);
  part('#ov-register-tos').click();
  // The username remains from the first submit, and the terms are now accepted, so only the two
  // emptied fields are at fault.
  submit('register', { email: '', password: '' });
  expect(lines()).toEqual(['Please enter email', 'Please enter password', '']);
  expect(sent()).toEqual([]);
});

test.each([
  {
    ask: () => part('.ov-forgot-password').click(),
    request: ['/api/send_password_reset', { email: 'typed' }],
    errors: ['Error sending password reset email', 'Error sending password reset email'],
    news: 'Password reset email sent',
  },
  {
    ask: () => part('.ov-resend-verification').click(),
    request: ['/api/resend_verification', { email: 'typed' }],
    errors: ['Error resending verification email', 'Error resending verificaiton email'],
    news: 'manual verification at support@deriri.example',
  },
  {
    // Called directly with a user id and a code, which must both come back in the request.
    ask: () => screen.selectResetPassword(7, 'code'),
    request: ['/api/pw-reset-choice', { user_id: 7, nonce: 'code', password: 'typed' }],
    errors: ['Error resetting password', 'Error resetting password'],
    news: `reset for your username: ${ATTACK}`,
  },
])('the dialog for $request.0 takes Enter and stays until the service agrees', async (each) => {
  each.ask();
  await page.elementLocator(part('ov-dialog input')).fill('typed');
  // A failed status gives the first text of `errors`, a known code its own text, and an unknown
  // code the second. The dialog stays open throughout, so Enter sends the same input again.
  for (const [status, error, text] of [
    [500, '', each.errors[0]],
    [200, 'alreadyVerified', 'Your email address is already verified'],
    [200, 'strange', each.errors[1]],
  ] as const) {
    answer(status, { error });
    await userEvent.keyboard('{Enter}');
    await shown('ov-dialog .ov-field-helper-text').toBe(text);
  }
  expect(sent()[0]).toEqual(each.request);
  answer(200, { ok: true, username: ATTACK });
  // Two submits before the answer must still end with the news as the only open dialog.
  for (let taps = 0; taps < 2; taps++) part<HTMLFormElement>('ov-dialog form').requestSubmit();
  await seesOnly(each.news);
});

test('for a signed-in user the forms go nowhere, and a logout that fails says so', async () => {
  screen.destroy();
  open(false);
  // The event reaches the window last, after the handlers further down have had their chance to
  // prevent it. Otherwise the browser would submit the form and leave the page.
  const submitted = new Promise<Event>((done) => window.addEventListener('submit', done, { once: true }));
  logIn();
  expect((await submitted).defaultPrevented).toBe(true);
  answer(0, '');
  part('#ov-logout-button').click();
  await expect.poll(() => notice).toHaveBeenCalledOnce();
  // The login attempt above sent nothing. The logout has no body, hence null.
  expect(sent()).toEqual([['/api/logout', null]]);
});
