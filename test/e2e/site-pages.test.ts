/*
 * Visits the public pages of the site as a guest and as a signed-in player, and makes loads fail
 * to see that each dead end has a way out. Faults come from the service or from intercepted
 * requests, and are set just before the step they should hit. Further tests cover the keyboard,
 * tooltips under a mouse, and missing code.
 */
import { expect } from 'vitest';
import { openApp, sees, seesView, serve, showKeyboard, test } from './journey.ts';

test('a guest finds his way between the pages of the web site, out of dead ends, and to the app', async ({ page }) => {
  const service = await serve();
  // Checks the title as well as the heading, because the title must follow when a link changes the
  // page.
  const open = async (link: string, heading: string, title: string) => {
    await page.getByRole('link', { name: link, exact: true }).first().tap();
    await page.getByRole('heading', { name: heading, level: 1 }).first().waitFor();
    expect(await page.title()).toBe(title);
  };
  await page.goto(`${service.url}/blog/2`);
  await page.locator('blog-article h2').first().waitFor();
  expect(await page.title()).toBe('Ten problems before breakfast – Blog – Deriri');
  await page.locator('h1').getByRole('link', { name: 'Blog' }).tap();
  await page.waitForSelector('ov-blog');
  await open('Motifs', 'Motifs', 'Motifs – Deriri');
  await open('Books', 'Chess Books', 'Books – Deriri');

  await page.goto(`${service.url}/blog/99`);
  await page.getByText('There is no such page').waitFor();
  // Hits the load that the Blog link starts. The retry that follows must succeed.
  service.fault({ http: '/api/site-screen', status: 503 });
  await page.getByRole('link', { name: 'Blog' }).tap();
  await page.getByRole('link', { name: 'Try again' }).tap();
  await page.waitForSelector('ov-blog');

  await page.getByRole('link', { name: 'Log in' }).tap();
  await seesView(page, 'login-register');
  // Going back from the login view must lead to a working page, whose link is used a second time.
  await page.goBack();
  await page.getByRole('link', { name: 'Log in' }).tap();
  await page.fill('#ov-login-username-field', 'anna');
  await page.fill('#ov-login-password-field', 'secret');
  // Answers the login in place of the service, so no account is needed. The player should return
  // to the blog he came from.
  service.fault({ http: '/api/login', status: 200, body: '{}' });
  await page.keyboard.press('Enter');
  await page.waitForSelector('ov-blog');
  await page.getByRole('link', { name: 'Deriri' }).tap();
  await seesView(page, 'home');
});

test('from a page that is gone a player goes on to its section, and one without a line comes by itself', async ({
  page,
}) => {
  const service = await serve();
  // The page's timers must be replaced before its scripts start them, or the later jump in time
  // would not reach them.
  await page.clock.install();
  await openApp(page, service, 'anna');
  await page.goto(`${service.url}/blog/99`);
  const wayOn = page.locator('site-page').getByRole('link', { name: 'Blog' });
  await wayOn.waitFor();
  // Just one request is lost. The jump of five seconds then has to bring the page without a tap on
  // "Try again".
  await page.route('**/api/site-screen', (route) => route.abort(), { times: 1 });
  await wayOn.tap();
  await page.getByRole('link', { name: 'Try again' }).waitFor();
  await page.clock.fastForward(5000);
  await page.waitForSelector('ov-blog');
});

test("the web site's pages end above the keyboard of a phone", async ({ page }) => {
  await page.goto(`${(await serve()).url}/blog/2`);
  await page.locator('blog-article h2').first().waitFor();
  await showKeyboard(page, 500);
  // The body's height is asked for repeatedly, as the layout may follow the keyboard with a delay.
  await expect.poll(() => page.locator('body').evaluate((body) => body.getBoundingClientRect().height)).toBe(500);
});

test('a mouse that rests on a name shows ratings, and on shortened tags all of them', async ({ newPhone }) => {
  // A phone with touch has no resting pointer, so this page behaves like a desktop browser.
  const page = await newPhone({ hasTouch: false, isMobile: false });
  const service = await serve({ demo: true });
  await page.goto(await service.signInLink('demo'));
  await page.goto(`${service.url}/blog`, { waitUntil: 'networkidle' });
  const name = page.locator('h1').first();
  // Turns the heading into a user's name, so the tooltip is tested on an element that had none.
  await name.evaluate((title) => title.setAttribute('data-username', 'demo'));
  await name.hover();
  await sees(page, '.ov-username-tooltip.is-active', /^demo.*Standard:\d+\(\d+\)/);
  await page.goto(`${service.url}/stats/demo/tactics/`);
  await page.locator('.ov-datatable-stats-attempt-tags').first().hover();
  // The comma after the count demands that another tag follows.
  await sees(page, '.ov-tooltip.is-active', /\(1\),/);
});

test("a page of the web site that lacks some code isn't taken for an old one", async ({ page }) => {
  // The blog's script is answered with 404, and the user must be told that something could not be
  // loaded.
  await page.route('**/assets/blog-*.js', (route) => route.fulfill({ status: 404 }));
  await page.goto(`${(await serve()).url}/blog`);
  await sees(page, 'ov-snackbar', 'couldnotbeloaded');
});
