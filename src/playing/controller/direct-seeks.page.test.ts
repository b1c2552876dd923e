import { expect, test, vi } from 'vitest';
import { TestTable } from '../test-table.ts';
import type { Seek } from '../xmpp/events.ts';

function challenge({ playing }: TestTable, name: string, number: number): void {
  const terms = { timeControl: { start: 60 * number, inc: 0, max: 0 }, extra: {} };
  const seek = { ...terms, seekId: `${name}@localhost/${number}`, from: `${name}@localhost` } as unknown as Seek;
  playing.getXMPP().fire('xmppcomms:directSeekCreated', { seek });
}

test('no stranger gets past the formula by calling his challenge a rematch', () => {
  const table = new TestTable();
  const { playing } = table;
  const refuse = vi.spyOn(playing, 'cancelSeek').mockReturnValue();
  vi.spyOn(playing, 'evalSeekFormula').mockReturnValue(false);
  const room = table.sitDown();
  room.tellState();
  const ask = (name: string) => {
    const terms = { timeControl: { start: 60, inc: 0, max: 0 }, extra: { rematch: true } };
    const seek = { ...terms, seekId: `${name}@localhost/${name}`, from: `${name}@localhost` } as unknown as Seek;
    playing.getXMPP().fire('xmppcomms:directSeekCreated', { seek });
    return refuse.mock.calls.length;
  };
  expect(ask('bob')).toBe(1);
  room.game.resign('black');
  room.tellState();
  expect([ask('bob'), ask('eve')]).toEqual([1, 2]);
});

test('a crowd of challenges shows one at a time, and its challenger is silenced by one tap', async () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>('notify-panel')]
      .filter((panel) => panel.checkVisibility())
      .map((panel) => panel.querySelector('.ov-playing-username')?.textContent);
  for (const number of [1, 2, 3]) challenge(table, 'eve', number);
  challenge(table, 'bob', 4);
  expect(shown()).toEqual(['eve']);
  const buttons = [...document.querySelectorAll('notify-panel ov-button')];
  const ignore = buttons.find((button) => button.textContent?.includes('Ignore All'));
  ignore?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  await expect.poll(shown).toEqual(['bob']);
});

test('a challenge that still stands after its notification was closed comes back at once', () => {
  const table = new TestTable();
  vi.spyOn(table.playing, 'evalSeekFormula').mockReturnValue(true);
  challenge(table, 'bob', 1);
  document.querySelector('.ov-notify-close')?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  challenge(table, 'bob', 1);
  expect(document.querySelectorAll('notify-panel:not(.ov-notify-hide)')).toHaveLength(1);
});
