/*
 * Taps through the gallery's tables page and checks that a served table copes with replies that
 * get lost, refused or doubled, and that a menu opened by touch takes the focus. The first test is
 * a single journey: a step chooses the fault for the next reply and then turns the page. Its
 * expected rows build on the pages turned before, so the steps can't change places.
 */
import { readFile } from 'node:fs/promises';
import { expect } from 'vitest';
import type { DataTable } from '../../src/ui/table/data-table.ts';
import { galleryAnswers } from '../../tools/gallery/answers.ts';
import { openGallery, sees, test } from './journey.ts';

test('a table on a bad line shows the page that was asked for last, or says that it failed', async ({ page }) => {
  await openGallery(page, 'tables', { answers: galleryAnswers });
  const table = page.locator('.gallery-served');
  const forward = () => table.locator('thead .ov-dt-pagination-forward').tap();
  // Listens before it taps, as the response could otherwise come too early to be noticed.
  const nextReplyIs = async (name: string) => {
    await Promise.all([page.waitForResponse('**/test/fault'), page.getByRole('button', { name }).tap()]);
  };
  const seesPageFrom = async (first: number) => {
    await sees(page, '.gallery-served thead .ov-paging__count', `${first}-${first + 4}of2418`);
    expect(await table.locator('tbody td').first().innerText()).toBe(String(first));
  };
  const waiting = table.locator('[aria-busy], .ov-dt-spinner:not(.ov-circular-progress--closed)');
  await seesPageFrom(1);

  await nextReplyIs('Lost');
  await forward();
  expect(await waiting.count()).toBeGreaterThan(0);
  // The reply for rows 6 to 10 is lost, and this tap goes on from there, so the table must end at
  // 11 to 15.
  await forward();
  await seesPageFrom(11);

  await nextReplyIs('Refused');
  await forward();
  await sees(page, '.gallery-served tbody', /^Errorloadingresults/);
  expect(await waiting.count()).toBe(0);
  // Retry asks for the refused page again, hence 16 and not 21.
  await table.getByRole('button', { name: 'Retry' }).tap();
  await seesPageFrom(16);

  // The reply to an export comes twice. The second copy must not show as a page.
  const shown = await table.evaluateHandle((element: DataTable) => {
    // The array stays in the page and goes on filling; the handle reads it at the end.
    const lengths: number[] = [];
    element.on('datatableFullRender', ({ data }) => void lengths.push(data.length));
    return lengths;
  });
  // Without the picker, the export comes as a download, which the test can wait for.
  await page.evaluate('window.showSaveFilePicker = undefined');
  await nextReplyIs('Doubled');
  const save = table.getByRole('button', { name: 'Save as CSV' });
  const [file] = await Promise.all([page.waitForEvent('download'), save.tap()]);
  // One line of headings and 2418 rows.
  expect((await readFile(await file.path(), 'utf8')).trim().split('\n')).toHaveLength(1 + 2418);
  await forward();
  await seesPageFrom(21);
  // One full render of five rows, from the last tap. A copy of the export shown as a page would
  // add an entry.
  expect(await shown.jsonValue()).toEqual([5]);
});

test('a finger that opens the page sizes brings the focus to them', async ({ page }) => {
  await openGallery(page, 'tables', { answers: galleryAnswers });
  await page.locator('.ov-paging__per-page-dropdown').first().tap();
  await page.waitForSelector('.ov-menu--open :focus');
});
