/*
 * Runs the app in an imitated native shell and checks how the two work together: device details,
 * back button, screen reader, keyboard, links and the store. The shell records the calls that the
 * app makes and fires events as a phone would. It has to be installed before the app opens,
 * because the app asks its first questions during the start. Changes to the service's first reply
 * must also be registered by then.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { fakeShell } from './fake-shell.ts';
import { goTo, openApp, seesView, serve, test } from './journey.ts';

const ANDROID = { userAgent: 'Mozilla/5.0 (Linux; Android 15) Chrome/140.0.1.2 Mobile' };
const LOAD_DATA = '**/api/get_mobile_load_data';

/** Changes the service's reply to the first request of the app. */
function changeLoadData(page: Page, changes: object): Promise<unknown> {
  // Fetches the real reply and lays the changes over it, so a changed field wins and the others
  // stay. The status and headers are kept as well.
  return page.route(LOAD_DATA, async (route) => {
    const response = await route.fetch();
    await route.fulfill({ response, json: { ...(await response.json()), ...changes } });
  });
}

test('the phone introduces itself, and its back button closes, goes back and leaves', async ({ newPhone }) => {
  const service = await serve();
  const page = await newPhone({ userAgent: 'Mozilla/5.0 (Linux; Android 6.0) Chrome/70.0.1.2 Mobile' });
  const phone = await fakeShell(page, { 'Device.getInfo': { osVersion: '6.0' }, 'App.getInfo': { build: '9' } });
  // Waits for the request before the page opens; started afterwards, it could miss it.
  const request = page.waitForRequest(LOAD_DATA);
  await page.goto(service.url);
  // The shell's answers travel unchanged in dd and ai, next to the platform.
  expect((await request).postDataJSON()).toEqual({
    platform: 5,
    installedVersion: 1,
    dd: { osVersion: '6.0' },
    ai: { build: '9' },
  });
  await page.getByText('Please update Google Webview to the lastet version').waitFor();

  // From here on, each press must undo exactly one thing, the topmost: the dialog, the menu above
  // the drawer, the drawer, the open button menu, then the view itself.
  await phone.fire('App.backButton');
  await page.locator('ov-dialog').waitFor({ state: 'detached' });
  await page.tap('.ov-drawer-button');
  await page.waitForSelector('.ov-side-menu :focus');
  await page.tap('#ov-lang-selector-small');
  await page.waitForSelector('.ov-menu--open');
  await phone.fire('App.backButton');
  await page.waitForSelector('.ov-menu--open', { state: 'detached' });
  // The language menu lies above the drawer, so the first press may close only the menu.
  expect(await page.isVisible('.ov-side-menu')).toBe(true);
  await phone.fire('App.backButton');
  await page.waitForSelector('.ov-side-menu', { state: 'hidden' });
  await page.tap('.ov-mobile-analysis-board-launch');
  await page.tap('analysis-board fab-menu');
  await phone.fire('App.backButton');
  await page.waitForSelector('analysis-board fab-menu:not(.ov-fab-menu-open)');
  await phone.fire('App.backButton');
  await seesView(page, 'home');
  // The same order holds for a view with its own dialog: one press closes the dialog, the next
  // leaves the tactics.
  await page.tap('.ov-mobile-tactics-launch');
  await page.locator('.ov-tactic-start-dialog').waitFor();
  await phone.fire('App.backButton');
  await page.locator('.ov-tactic-start-dialog').waitFor({ state: 'detached' });
  await phone.fire('App.backButton');
  await seesView(page, 'home');
  // The splash screen is also hidden before the service has answered, if that takes long.
  const calls = new Set(['Device.getInfo', 'App.getInfo', 'ScreenReader.isEnabled', 'SplashScreen.hide']);
  // Comparing sets ignores order and repetition but allows no other call. So the app has not asked
  // to exit in spite of all the presses before; only the next one, on the home view with nothing
  // open, does that.
  expect(new Set(phone.calls)).toEqual(calls.add('Keyboard.setAccessoryBarVisible'));
  await phone.fire('App.backButton');
  await phone.called('App.exitApp');
});

test('a phone that refuses every question still starts, and an old app hears only of its own update', async ({
  newPhone,
}) => {
  const page = await newPhone({ userAgent: 'Mozilla/5.0 (Linux; Android 9) Chrome/70.0.1.2 Mobile' });
  const refused = ['Device.getInfo', 'ScreenReader.isEnabled', 'Keyboard.setAccessoryBarVisible'];
  // An Error as the answer makes the imitated shell refuse the question.
  await fakeShell(page, Object.fromEntries(refused.map((name) => [name, new Error('not implemented')])));
  await changeLoadData(page, { suggestUpgrade: true });
  const request = page.waitForRequest(LOAD_DATA);
  await openApp(page, await serve());
  // The refused device details are simply left out of the request, and the start goes on.
  expect((await request).postDataJSON()).toEqual({ platform: 5, installedVersion: 1 });
  expect(await page.innerText('ov-dialog')).toContain('Please update the app to the latest version');
  // The browser version is the one that brings up the Webview notice in the first test. Here the
  // notice about the app must be the only dialog.
  expect(await page.locator('ov-dialog').count()).toBe(1);
});

test('the back button is not spent on a dialog that waits in another view', async ({ page }) => {
  const phone = await fakeShell(page);
  await openApp(page, await serve());
  await page.tap('.ov-mobile-tactics-launch');
  // Leaves the tactics through a button in the dialog, which stays behind in that view. The back
  // button must therefore return to the tactics instead of closing a dialog that nobody sees.
  await page.tap('.ov-tactic-start-dialog .ov-problem-register-button');
  await seesView(page, 'login-register');
  await phone.fire('App.backButton');
  await seesView(page, 'tactics');
});

test('the page follows the screen reader, and a problem counts each time that the app was left', async ({
  newPhone,
}) => {
  const page = await newPhone(ANDROID);
  // The first state comes from the answer to a question, later ones from events. The page must
  // follow both.
  const phone = await fakeShell(page, { 'ScreenReader.isEnabled': { value: true } });
  await openApp(page, await serve(), 'demo');
  await page.waitForSelector('body.ov-voiceover');
  await phone.fire('ScreenReader.stateChange', { value: false });
  await page.waitForSelector('body:not(.ov-voiceover)');

  await page.tap('.ov-mobile-tactics-launch');
  await page.waitForSelector('chess-tactics:defined');
  // Puts a counter in place of the component's method. The component must be defined first, hence
  // the wait above.
  await page.evaluate(`window.left = 0; document.querySelector('chess-tactics').incL = () => left++`);
  // Leaves the app and returns, twice. The four events must count as 2, one for each round.
  for (const isActive of [false, true, false, true]) await phone.fire('App.appStateChange', { isActive });
  expect(await page.evaluate('left')).toBe(2);
});

// The room is the height that the keyboard leaves free. Upright, 844 - 300 makes a keyboard of 544
// pixels; sideways, 390 - 150 makes one of 240.
test.for([
  { held: 'upright', viewport: { width: 390, height: 844 }, room: 300 },
  { held: 'sideways', viewport: { width: 844, height: 390 }, room: 150 },
])('a dialog keeps its buttons above the keyboard of a phone held $held', async ({ viewport, room }, { newPhone }) => {
  const page = await newPhone({ viewport });
  const phone = await fakeShell(page);
  await openApp(page, await serve(), 'demo');
  await page.tap('.ov-mobile-tactics-launch');
  const lowerEdge = () => page.locator('.ov-dialog-buttons').evaluate((row) => row.getBoundingClientRect().bottom);
  // The buttons must first lie below the later edge of the keyboard; otherwise the check after it
  // opens would prove nothing.
  await expect.poll(lowerEdge).toBeGreaterThan(room);
  await phone.fire('Keyboard.keyboardWillShow', { keyboardHeight: viewport.height - room });
  await expect.poll(lowerEdge).toBeLessThan(room);
  await phone.fire('Keyboard.keyboardWillHide');
  await expect.poll(lowerEdge).toBeGreaterThan(room);
});

test('a phone that shrinks the window itself can be turned while its keyboard is open', async ({ newPhone }) => {
  const page = await newPhone({ ...ANDROID, viewport: { width: 412, height: 839 } });
  const phone = await fakeShell(page);
  await openApp(page, await serve());
  await goTo(page, '/login-register');
  await page.tap('#ov-login-username-field');
  const pageHeight = () => page.locator('body').evaluate((body) => body.getBoundingClientRect().height);
  // Imitates a phone that makes the window smaller when its keyboard opens: the window gets the
  // height that is left, while the screen keeps the full one. The page must then fill the window
  // and not subtract the keyboard a second time.
  const showKeyboard = async (width: number, height: number, keyboardHeight: number) => {
    await page.setViewportSize({ width, height });
    await page.evaluate(
      `Object.defineProperty(screen, 'height', { value: ${height + keyboardHeight}, configurable: true })`,
    );
    await phone.fire('Keyboard.keyboardWillShow', { keyboardHeight });
    await expect.poll(pageHeight).toBe(height);
  };
  // Upright, the screen is 539 + 300 = 839 high and the page must stay at 539, not shrink to 239.
  // Turned, it is 212 + 200 = 412, and the page must keep 212.
  await showKeyboard(412, 539, 300);
  await showKeyboard(839, 212, 200);
});

test('links open beside the app, or in it, and never in its place', async ({ page }) => {
  const phone = await fakeShell(page);
  const service = await serve();
  await openApp(page, service);
  // Clicks a link made on the spot, so that addresses can be tried that the app itself doesn't
  // offer.
  const follow = (href: string) =>
    page.evaluate(
      (href) => document.body.appendChild(Object.assign(document.createElement('a'), { href })).click(),
      href,
    );
  // The first three must have no effect: the script would empty the page, and the others lead
  // nowhere in the app. Only the last one is a view, and it opens in the app.
  for (const href of ['javascript:document.body.remove()', 'intent://scan', '/no-such-page', '/tos'])
    await follow(href);
  await seesView(page, 'tos');
  expect(phone.calls).not.toContain('Browser.open');
  await follow('https://club.example/news');
  expect(await phone.called('Browser.open')).toEqual({ url: 'https://club.example/news' });
  // The outside page opened beside the app, which is still where it was.
  expect(new URL(page.url()).pathname).toBe('/tos');
  await page.goBack();
  await seesView(page, 'home');
  await page.tap('.ov-drawer-button');
  await page.getByRole('link', { name: 'Books' }).click({ modifiers: ['Control'] }); // there are no tabs
  // Polls because Browser.open has been called before, for the outside page, and the new address
  // may take a moment to follow.
  await expect.poll(() => phone.called('Browser.open')).toEqual({ url: `${service.url}/chess-books/` });
  await page.waitForSelector('.ov-side-menu', { state: 'hidden' });
});

test('"Rate app" tells the service, leads to the store and goes away', async ({ page }) => {
  const clicks: unknown[] = [];
  // Collects what the app reports to the service; void keeps the handler from returning the new
  // length of the array as an answer.
  const service = await serve({ answers: [['clicked-app-review', ({ data }) => void clicks.push(data)]] });
  const phone = await fakeShell(page);
  await changeLoadData(page, { show_rate: true });
  await openApp(page, service);
  await page.getByRole('button', { name: 'Rate app' }).tap();
  expect(await phone.called('Browser.open')).toEqual({ url: 'https://deriri.example/review' });
  // The report arrives over the connection at its own time, so it is polled. The platform is 6
  // here, while the tests with an Android browser expect 5.
  await expect.poll(() => clicks).toEqual([{ platform: 6 }]);
  expect(await page.isVisible('.ov-mobile-rate-app-launch')).toBe(false);
});
