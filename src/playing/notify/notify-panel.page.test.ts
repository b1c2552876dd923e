/*
 * Checks in a real browser, with the app's style sheets, that questions to the user can be
 * answered, seen and reached. Some tests create a notification directly; the others seat a player
 * at a `TestTable` and raise friend requests, challenges and game questions through the code that
 * raises them in play. Because visibility and position come from the styles, the tests set the
 * body classes and viewport themselves and measure the result. Whatever they put on the body is
 * taken off again when they finish.
 */
import '../../styles/app.css';
import '../playing-ui.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { SelectElement } from '../../ui/controls/select.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { FriendRequests } from '../lists/friend-requests.ts';
import { PlayingViews } from '../playing-views.ts';
import { TestTable } from '../test-table.ts';
import { NotifyContainer } from './notify-container.ts';
import type { NotifyPanel } from './notify-panel.ts';

test('a notification can ask with a select, whose choice goes to its action', async () => {
  const container = document.body.appendChild(document.createElement('ov-notify'));
  onTestFinished(() => container.remove());
  const action = vi.fn();
  const choices = ['1', '2'].map((value) => ({ value, label: value }));
  NotifyContainer.create({ content: 'Play?', buttons: [{ label: 'Rest', name: 'rest', choices, action }] });
  // Screen readers announce a text that comes together with its region only if that is an alert.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Play?');
  const select = document.querySelector('notify-panel ov-select') as SelectElement;
  await expect.poll(() => select.textContent).toContain('1');
  select.value = '2';
  // The outer list holds the calls and the inner one their arguments, so this also proves that the
  // action ran just once.
  expect(action.mock.calls).toMatchObject([[{ select: true, value: '2', name: 'rest', button: { label: 'Rest' } }]]);
});

test('the reason for a refusal can be seen above the keyboard while the user is typing it', () => {
  const container = document.body.appendChild(document.createElement('ov-notify'));
  // Imitates an open keyboard with the class and the property that the styles read; 300px is the
  // height left above it.
  document.body.classList.add('ov-showing-keyboard');
  document.body.style.setProperty('--ov-above-keyboard', '300px');
  onTestFinished(() => {
    container.remove();
    for (const name of ['class', 'style']) document.body.removeAttribute(name);
  });
  NotifyContainer.create({ content: '<input>' });
  const input = container.querySelector('input') as HTMLElement;
  input.focus();
  expect(input.getBoundingClientRect().bottom).toBeLessThan(300);
});

// Two phone sizes, each upright and sideways.
test.each([
  [390, 844],
  [360, 640],
  [844, 390],
  [640, 360],
])('on a phone of %i × %i px, the questions during a game come one after the other', async (width, height) => {
  await page.viewport(width, height);
  const classes = ['ov-mobile-view-playing', 'ov-body-playing-playing-mode'];
  document.body.classList.add(...classes);
  onTestFinished(() => document.body.classList.remove(...classes));
  const table = new TestTable();
  table.board.parentElement?.classList.add('ov-playing-playing-mode');
  const room = table.sitDown();
  room.tellState();
  const requests = new FriendRequests(table.playing);
  // These are raised first but expected last. Raised are eve, fay, cid, the abandoned game and the
  // draw offer; shown are the draw offer, the abandoned game, cid, eve and fay. Only the two
  // friend requests keep their order.
  for (const name of ['eve', 'fay']) requests.ask(`${name}@localhost`);
  await expect.poll(() => document.querySelectorAll('.ov-friend-request-dialog')).toHaveLength(2);
  const seek = '<seek seek_id="1" from="cid@localhost" direct="ann" init_time="900" from_rating="1500"/>';
  const message = new DOMParser().parseFromString(`<message>${seek}</message>`, 'text/xml').documentElement;
  table.playing.getXMPP().onSeekMessage(message);
  room.say('<force_resign player="bob"/>');
  room.offerDraw('black');
  // Several questions can be in the document at once, so only those that the styles let show are
  // counted.
  const inSight = () =>
    [...document.querySelectorAll<NotifyPanel | DialogElement>('notify-panel, ov-dialog')].filter((question) =>
      question.checkVisibility(),
    );
  for (const text of ['bob offered draw', 'Abandoned', 'cid', 'eve', 'fay']) {
    // The list must equal one entry, so a second visible question fails the test as much as a
    // wrong one.
    await expect.poll(() => inSight().map(({ textContent }) => textContent)).toEqual([expect.stringContaining(text)]);
    const [question] = inSight();
    // Looks at what lies on top at the middle of the button: from x = 100 to 180, that is 140. The
    // result is false if something else covers this point or if it lies outside the viewport.
    const isReached = (button: Element) => {
      const { x, y, right, bottom } = button.getBoundingClientRect();
      return question?.contains(document.elementFromPoint((x + right) / 2, (y + bottom) / 2));
    };
    const buttons = [...(question?.querySelectorAll('button, .ov-notify-close') ?? [])];
    await expect.poll(() => buttons.every(isReached)).toBe(true);
    // Only dialogs have to take the focus; a notification may leave it where it is.
    if (question?.matches('ov-dialog')) await expect.poll(() => question.contains(document.activeElement)).toBe(true);
    // Makes room for the next question, which the next round waits for.
    question?.close();
  }
});

test('on a phone held sideways, a friend request moves beside the board when a game begins, and back after it', async () => {
  await page.viewport(640, 360);
  document.body.classList.add('ov-mobile-view-playing');
  onTestFinished(() => document.body.removeAttribute('class'));
  const table = new TestTable();
  const views = new PlayingViews(table.board.parentElement as HTMLElement);
  views.show('challenges');
  new FriendRequests(table.playing).ask('eve@localhost');
  await expect.poll(() => document.querySelector('.ov-friend-request-dialog')).not.toBeNull();
  const request = document.querySelector('.ov-friend-request-dialog') as DialogElement;
  const left = () => request.getBoundingClientRect().left;
  expect(left()).toBe(32);
  Object.assign(request.style, { left: '9px', margin: '0' }); // where the user has dragged it
  // Going from one page to another must leave a dragged request where it is.
  views.show('players');
  expect(left()).toBe(9);
  views.show('playing');
  // 320 is half of the viewport's width, so the request has to be in the right half.
  await expect.poll(left).toBeGreaterThan(320);
  const room = table.sitDown();
  room.tellState();
  room.say('<force_resign player="bob"/>'); // this question comes first, but only beside the board
  expect(request.checkVisibility()).toBe(false);
  views.show('friends');
  // Back at its first place, not at the 9px to which it was dragged.
  await expect.poll(left).toBe(32);
});
