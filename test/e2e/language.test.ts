/*
 * Checks which language the app speaks at its start, and what happens when the translations are
 * missing, broken or changed by the user. The tests intercept two things: the JSON catalogues, and
 * the load data in which the service names the user's language. Interceptions have to be in place
 * before the app opens, because the catalogue is requested during the start. The label of the
 * tactics button on the home view then shows which language won.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { openApp, sees, seesView, serve, test } from './journey.ts';

const LOAD_DATA = '/api/get_mobile_load_data';
const TACTICS = '.ov-mobile-tactics-launch';

const GERMAN = `ovJsonLocaleData = ${JSON.stringify({
  domain: 'messages',
  locale_data: {
    messages: {
      '': { domain: 'messages', plural_forms: 'nplurals=2; plural=(n != 1);', lang: 'de_DE' },
      Tactics: ['Taktikübungen'],
      'page\u0004Reload': ['Aktualisieren'],
    },
  },
})};`;

/** Serves `body` as every catalogue, or 404 if undefined. The result collects the paths of the requests. */
async function serveCatalogue(page: Page, body: string | undefined): Promise<string[]> {
  // Returned while still empty and filled as requests come in, so a caller reads it only after the
  // app has started.
  const asked: string[] = [];
  await page.route('**/*.json', (route) => {
    asked.push(new URL(route.request().url()).pathname);
    return route.fulfill(body === undefined ? { status: 404 } : { contentType: 'application/json', body });
  });
  return asked;
}

// Each row gives the language, a description, the catalogue, the expected label and the exact
// requests. A missing catalogue is requested twice, a broken one once. English needs none, and a
// language name with path segments in it must not lead to a request at all.
test.for([
  ['de_DE', 'its catalogue', GERMAN, 'Taktikübungen', ['/translations/de_DE.json']],
  ['de_DE', 'no catalogue', undefined, 'Tactics', ['/translations/de_DE.json', '/translations/de_DE.json']],
  ['de_DE', 'a broken catalogue', 'ovJsonLocaleData = {};', 'Tactics', ['/translations/de_DE.json']],
  ['en_US', 'nothing to fetch', GERMAN, 'Tactics', []],
  ['de_DE/../../other', 'nothing to fetch', GERMAN, 'Tactics', []],
] as const)('the app starts for the language %s with %s', async ([lang, , catalogue, label, paths], { page }) => {
  const asked = await serveCatalogue(page, catalogue);
  // Lets the real service answer and replaces only the language, so the rest of the start stays as
  // usual.
  await page.route(`**${LOAD_DATA}`, async (route) => {
    const data = await (await route.fetch()).json();
    await route.fulfill({ json: { ...data, lang } });
  });
  await openApp(page, await serve());
  await sees(page, TACTICS, new RegExp(label, 'i'));
  expect(asked).toEqual(paths);
  // The page must declare the language it really shows: after a failed catalogue that is English,
  // although the service said German.
  expect(await page.getAttribute('html', 'lang')).toBe(label === 'Tactics' ? 'en' : 'de-DE');
});

test('without the service the app speaks the language of the phone', async ({ newPhone }) => {
  const page = await newPhone({ locale: 'de-AT' });
  const service = await serve();
  await serveCatalogue(page, GERMAN);
  // Without load data no language comes from the service, so the German label can only come from
  // the phone's locale, de-AT.
  service.fault({ http: LOAD_DATA, status: 503 });
  await page.goto(service.url);
  await page.getByRole('button', { name: 'Aktualisieren' }).waitFor();
});

test.for([
  ['de-AT', 'Taktik'],
  ['pt-PT', 'Tática'],
  ['ru-RU', 'Тактика'],
  ['zh-TW', '战术'],
] as const)(
  'a first start on a phone in %s speaks its language, signed in or not',
  async ([locale, tactics], { newPhone }) => {
    const service = await serve();
    // Undefined stands for a guest. Each round takes a new phone, because the second start on the
    // same one would no longer be a first start.
    for (const username of [undefined, 'demo']) {
      const page = await newPhone({ locale });
      await openApp(page, service, username);
      await page.getByRole('button', { name: tactics }).first().waitFor();
    }
  },
);

test('a start without its catalogue is in English, and not the first of many', async ({ page }) => {
  // The clock is replaced before the app opens, so that the app's timers run on it and can be
  // moved forward later.
  await page.clock.install();
  await page.route('**/translations/*.json', (route) => route.abort());
  const service = await serve();
  await page.route(`**${LOAD_DATA}`, async (route) => {
    const data = await (await route.fetch()).json();
    await route.fulfill({ json: { ...data, lang: 'sv_SE' } });
  });
  await openApp(page, service);
  // Counts page loads from here on. Ten seconds pass at once, so an app that kept reloading in the
  // hope of its catalogue would exceed the one load allowed below.
  const loads: unknown[] = [];
  page.on('framenavigated', (frame) => loads.push(frame));
  await page.clock.fastForward('00:10');
  await page.tap(TACTICS);
  await seesView(page, 'tactics');
  expect(loads.length).toBeLessThanOrEqual(1); // the way to the tactics
});

test('the language chosen in the drawer, by finger or by keys, is that of the next start', async ({ page }) => {
  await serveCatalogue(page, GERMAN);
  const service = await serve();
  service.fault({ http: '/api/select-language', status: 503 });
  await openApp(page, service);
  await page.tap('.ov-drawer-button');
  const chooseGerman = async () => {
    await page.tap('#ov-lang-selector-small');
    await page.getByRole('menuitem', { name: 'Deutsch' }).tap();
  };
  // The first choice meets the fault and must end in a message. The second one must get through,
  // which shows that the failure left the menu usable.
  await chooseGerman();
  await page.getByText('Could not change the language.').waitFor();
  await chooseGerman();
  await sees(page, TACTICS, /Taktikübungen/i);

  // The same way by keys alone. Each step waits until the focus is inside the newly opened menu,
  // since a key pressed earlier would go to the wrong element.
  await page.press('.ov-drawer-button', 'Enter');
  await page.waitForSelector('.ov-side-menu--open :focus');
  await page.press('#ov-lang-selector-small', 'Enter');
  await page.waitForSelector('.ov-header-menu .ov-menu :focus');
  await page.getByRole('menuitem', { name: 'English' }).press('Enter');
  await sees(page, TACTICS, /Tactics/i);
});
