/*
 * Tests stats panels in a browser page, with a scripted socket as their server. The helpers draw
 * one panel or two and watch for the data requests that these send. Several tests then answer the
 * requests by hand, so they can fail one, hold one back or swap the order of the replies. The last
 * three need no figures: they follow the keyboard focus through menu, dialog and filters, and
 * measure the title.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import type { PanelConfig, StatsDataSource } from '../records.ts';
import './info-panel.ts';
import { StatsPanel } from './stats-panel.ts';

const REQUEST = 'get-stats-data';

/** Opens a panel that shows how many tags the user has added. */
async function open(more: Partial<PanelConfig> = {}) {
  const server = new ScriptedSocket();
  // The spread comes first, so the fields after it win: a caller can add filters, but can't change
  // the panel's id or kind.
  const conf = {
    ...more,
    panelId: 'totals',
    panelGroup: '',
    panelName: 'InfoStatsPanel',
    infoFieldsName: 'miscSummaryStatsPanel',
  };
  fill(document.body, html`${StatsPanel.createSpecificPanel(conf)}`);
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
  const panel = document.querySelector('.ov-stats-panel') as StatsPanel;
  const tags = () => panel.querySelector('.ov-stats-info-row:last-child .ov-stats-panel-info-value')?.textContent;
  return { server, panel, tags };
}

/** Opens two panels, the first of them out of sight. The result returns the names of those that have requested data. */
function openTwo(server: ScriptedSocket) {
  const panel = (name: string) => {
    const dataSource = {
      name,
      currentReturnedFields: [],
      currentGroupings: [],
      fixedFilters: [],
      currentOrderFields: [],
    };
    return StatsPanel.createSpecificPanel({ panelId: name, panelGroup: '', panelName: 'InfoStatsPanel', dataSource });
  };
  // The lower panel comes first in the document, two window heights down. If document order
  // decided, it would ask first, so only its position can put it second.
  fill(document.body, html`<div style="position: absolute; top: 200vh">${panel('below')}</div>${panel('seen')}`);
  return () => server.sent(REQUEST).map(({ dataSource }) => (dataSource as StatsDataSource).name);
}

test('a panel out of sight waits until those in sight are drawn', async () => {
  const server = new ScriptedSocket();
  const asked = openTwo(server);
  // The lower panel must not have asked yet. In first-work.ts, panels out of sight start when the
  // work of those in sight is done, or after 1000 ms at the latest.
  await expect.poll(asked).toEqual(['seen']);
  server.answer(REQUEST, { data: [{}] });
  await expect.poll(asked).toEqual(['seen', 'below']);
});

test('a tab in the background gets its figures before the user comes', async () => {
  // In a hidden document, beginInTurn runs the work at once and leaves out the observer. The
  // requests therefore follow the document order, with 'below' before 'seen'.
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => hidden.mockRestore());
  await expect.poll(openTwo(new ScriptedSocket())).toEqual(['below', 'seen']);
});

test('an empty panel says that its data did not come, and asks for them again', async () => {
  const { server, tags } = await open();
  // The reply arrives, but with an errorResult in place of data. The panel has to treat that as a
  // failure and offer the button.
  server.answer(REQUEST, { errorResult: 'busy' });
  await page.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(2);
  server.answer(REQUEST, { data: [{ tags_added: 3 }] });
  await expect.poll(tags).toBe('3');
});

test('of two answers that cross, the one to the latest filters counts', async () => {
  const { server, panel, tags } = await open();
  // The first request is still unanswered here, so the new filter leaves two of them open at once.
  panel.filterUpdated({ filters: [{ fieldName: 'problemIsMate', operatorName: null, value: true }] });
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(2);
  // The answer repeats the data of the request at the given place, so that the panel can tell
  // which of its requests it belongs to.
  const answer = (place: number, count: number) =>
    server.tell(`${REQUEST}-result`, { ...(server.messages[place]?.data as object), data: [{ tags_added: count }] });
  // The later request gets its 2 first, then the earlier one its 1. The outdated 1 must not
  // replace the 2.
  answer(1, 2);
  await expect.poll(tags).toBe('2');
  answer(0, 1);
  // A poll would pass at once on the '2' that is already there. One turn of the timer gives the
  // late answer its chance to be drawn.
  await new Promise((done) => setTimeout(done));
  expect(tags()).toBe('2');
});

test("the keyboard chooses from a panel's menu, and a dialog that it opens has the focus", async () => {
  const { panel } = await open();
  const titles: string[] = [];
  panel.on('titleUpdated', ({ title }) => titles.push(title));
  page.getByRole('button', { name: 'Stats panel menu' }).element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menu')).toHaveFocus();
  // The menu itself has the focus, so one step down is needed before Enter can choose an entry.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  const input = page.getByRole('textbox', { name: 'New panel title' });
  await expect.element(input).toHaveFocus();
  await input.fill('Mine');
  await page.getByRole('button', { name: 'Ok' }).click();
  expect(titles).toEqual(['Mine']);
});

test('the keyboard goes on in the filters when they open, and at the title when they close', async () => {
  await open({ filterConfig: { filters: [], allowedFilters: ['playingRated'] } });
  const title = page.getByRole('heading').getByRole('button', { name: 'Stats panel menu' });
  title.element().focus();
  // With a filterConfig, the same keys open the filters and not the title dialog.
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  await expect.element(page.getByRole('button', { name: 'Add filter' })).toHaveFocus();
  await page.getByRole('button', { name: 'Close filter panel' }).click();
  await expect.element(title).toHaveFocus();
});

test('a long title stays inside its panel', async () => {
  const { panel } = await open();
  panel.setSize({ width: 200, height: 200 });
  panel.setTitle('How often the moves of a problem were found at the first attempt');
  const rightOf = (part: string) => panel.querySelector(part)?.getBoundingClientRect().right;
  // If either part were missing, the check would fail: undefined is not accepted as a number, and
  // Number(undefined) is NaN.
  expect(rightOf('.ov-stats-panel-title-menu-drop-down')).toBeLessThanOrEqual(
    Number(rightOf('.ov-stats-panel-header')),
  );
});
