/*
 * Follows one streak element through its life: first request, updates, a move within the page, a
 * lost connection, the drawer, a new day and its end. The steps build on each other, because the
 * list of sent requests keeps growing from one to five.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { DAY } from '../../foundation/time/units.ts';
import './achievement-streak.ts';
import type { AchievementStreak } from './achievement-streak.ts';

const REQUEST = 'request-global-streak-data';

test('a streak shows the latest update, wherever the element is moved, and asks anew after a lost connection', async () => {
  const server = new ScriptedSocket();
  fill(document.body, html`<achievement-streak class="ov-invisible"></achievement-streak><p></p>`);
  const streak = document.querySelector('achievement-streak') as AchievementStreak;
  const update = (globalStreak?: object) => {
    server.tell('global-streak-update', { globalStreak });
    const pictures = [...streak.querySelectorAll('img')].map(({ src }) => src.split('/').at(-1));
    return [streak.textContent.trim(), ...pictures];
  };
  // The element starts in a timeout after it is connected, so the first request has to be waited
  // for.
  await expect.poll(() => server.sent(REQUEST)).toMatchObject([{ timeZone: expect.any(String) }]);
  // An update without a streak is ignored: the element stays empty and invisible.
  expect(update()).toEqual(['']);
  expect(streak.className).toBe('ov-invisible');
  expect(update({ currentStreak: 0, okToday: false })).toEqual(['0', 'fire.svg']);
  expect(streak.className).toBe('');
  document.querySelector('p')?.append(streak);
  // The move calls `connectedCallback` again. Its timeout was set before this one and has run by
  // now, without a second start.
  await new Promise((done) => setTimeout(done));
  expect(server.sent(REQUEST)).toHaveLength(1);
  expect(update({ currentStreak: 12, okToday: true })).toEqual(['12', 'fire.svg', 'tick.svg']);
  server.disconnect();
  server.connect();
  expect(server.sent(REQUEST)).toHaveLength(2);
  // The intersection observer reports both hiding and showing, so each adds a request: the third
  // and the fourth.
  for (const [i, isHidden] of [true, false].entries()) {
    streak.hidden = isHidden; // the drawer closes and opens, perhaps on another day
    await expect.poll(() => server.sent(REQUEST)).toHaveLength(3 + i);
  }
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + DAY);
  document.dispatchEvent(new Event('visibilitychange')); // the page was open all night
  expect(server.sent(REQUEST)).toHaveLength(5);
  streak.destroy();
  // After `destroy` the update is no longer heard, and the old number stays.
  expect(update({ currentStreak: 13, okToday: true })[0]).toBe('12');
});
