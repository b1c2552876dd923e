/*
 * Fills a user's history with failed attempts through a second connection, then sorts and pages
 * the list on a small screen. Going into a problem and back must restore the page of the list and
 * the scroll position, which is checked by asking which row lies at a given height.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { Service } from '../../service/server.ts';
import { connect } from '../../service/test-client.ts';
import { openApp, sees, seesView, serve, test } from './journey.ts';
import { SMOTHERED } from './solver.ts';

const SMALL_PHONE = { viewport: { width: 360, height: 640 } };

/** Fails `count` problems for a user, as if on another device. */
async function fail(service: Service, username: string, count: number): Promise<void> {
  const device = await connect(service, username);
  for (let i = 0; i < count; i++) {
    // The service's answer names the problem and a number n, and both go back with the mark.
    // Waiting for each answer keeps the attempts in sequence.
    const { problemInfo } = await device.sendPromise<{ problemInfo: { problem_id: number; n: number } }>(
      { problemId: -1 },
      'get-tactic',
    );
    const { problem_id: problemId, n } = problemInfo;
    await device.sendPromise({ problemId, n, c: false, wm: 'b3b7', wmn: 1, s: 1 }, 'mark-tactic');
  }
  device.close();
}

/** The index within its page of the entry at a height on the screen. */
const entryAt = (page: Page, y: number) =>
  page.evaluate((y) => document.elementFromPoint(180, y)?.closest<HTMLElement>('.ov-dt-row')?.dataset.index, y);

test('a hundred problems are sorted and paged on a small phone, and lead there and back', async ({ newPhone }) => {
  const page = await newPhone(SMALL_PHONE);
  const service = await serve({ tactics: [SMOTHERED] });
  const seesPage = (text: string) => sees(page, 'problems-history thead .ov-paging__count', text);
  const open = () => page.tap('.ov-mobile-stats-launch');
  await openApp(page, service, 'demo');
  await open();
  // The anchors demand that the table says nothing else. The view is left again before the
  // attempts are made, so that the next visit has to fetch them.
  await sees(page, 'problems-history tbody', /^Noattemptsyet$/);
  await page.goBack();
  await fail(service, 'demo', 105);
  await open();
  // 105 attempts at 50 a page make three pages: 1-50, 51-100 and 101-105.
  await seesPage('1-50of105');
  await page.getByRole('button', { name: 'User rating' }).tap();
  // 1420.0 after a loss of 80 belongs to an attempt that began at a rating of 1500.
  await sees(page, 'problems-history tbody tr:first-child', /1420\.0\(-80\.0\)/);
  await page.tap('problems-history tfoot .ov-dt-pagination-forward');
  await seesPage('51-100of105');
  // Turning the page must also scroll up: just below the top lies the first row, index 0.
  expect(await entryAt(page, 130)).toBe('0');
  await page.locator('problems-history tbody tr').nth(30).tap();
  await seesView(page, 'tactics');
  await page.goBack();
  await seesPage('51-100of105');
  // The tapped row, index 30, is again at half the height of the 640 pixel screen.
  expect(await entryAt(page, 320)).toBe('30');
  // A wider document than the viewport's 360 pixels would mean that the table scrolls sideways.
  expect(await page.evaluate('document.documentElement.scrollWidth')).toBe(360);
});
