/*
 * Runs the set chooser in a real browser page against a scripted server and checks the messages it
 * sends, the alerts it raises and the events it fires. Each test opens a fresh panel for set type
 * 1 and then plays the service's part. `answer` replies to the last message sent, so the order of
 * taps and answers decides which request a reply belongs to.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { SetChanger } from './set-changer.ts';
import { PanelDriver } from './test-panel.ts';

const EVIL = '<img src=x onerror=alert(1)>';
/**
 * The id 0 shows that a falsy id still reaches the request. The second label is already escaped
 * and has to read "Rooks & pawns".
 */
const SETS = [
  { id: 0, label: EVIL },
  { id: 5, label: 'Rooks &amp; pawns', name_escaped: true },
];

function open() {
  const driver = new PanelDriver<SetChanger>('set-changer', { 'set-type': '1' });
  driver.section.expand();
  return { driver, alert: vi.spyOn(window, 'alert').mockImplementation(() => {}) };
}

test('a tap on a set asks for it, and only a change of the own type is passed on', async () => {
  const { driver, alert } = open();
  const changed = vi.fn();
  driver.panel.on('problemSetChanged', changed);
  await driver.answer({ endgameSetsTree: { id: 0, children: [{ id: 0, label: 'Mine', children: SETS }] } });
  await expect.element(page.getByText('Rooks & pawns')).toBeVisible();
  await page.getByText(EVIL).click();
  expect(driver.sent).toMatchObject([
    { eventName: 'get-problem-set-tree', data: { problemSetType: 1 } },
    { eventName: 'update-problem-set', data: { problemType: 'endgame', problemSetId: 0, getNextAfterChange: false } },
  ]);
  // Both replies answer the same request and override its `problemType`. Type 0 is not the panel's
  // own, so the two together fire one event.
  for (const reply of [{ problemType: 0 }, { problemType: 1 }]) await driver.answer(reply);
  await page.getByText(EVIL).click();
  await driver.answer({ errorResult: 'noAccess' });
  driver.panel.remove();
  // The removed panel destroys itself in a microtask. This wait lets that run first, so the late
  // reply below finds no listener.
  await Promise.resolve();
  await driver.answer({ problemType: 1 });
  expect(alert.mock.calls).toEqual([['error:noAccess']]);
  expect(changed).toHaveBeenCalledOnce();
});

test('sets that were refused can be asked for again', async () => {
  const { driver, alert } = open();
  await driver.answer({ errorResult: 'systemDown' });
  expect(alert).toHaveBeenCalledWith('error:systemDown');
  await page.getByRole('button', { name: 'Try again' }).click();
  expect(driver.sent).toHaveLength(2);
});
