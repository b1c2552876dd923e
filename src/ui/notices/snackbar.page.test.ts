/*
 * Drives the page's one snackbar in a real browser to check how long a notice stays, what a press,
 * a tap or a call to hide does to it, and how one notice gives way to the next. The tests share
 * the imported instance and no hook resets it, so a notice may still be open when the next test
 * starts. Time is faked before each test and moved on by hand, with some 200 ms allowed for
 * opening or closing. The touch test alone goes back to real timers.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import '../../styles/app.css';
import { ENGLISH } from '../../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../../foundation/i18n/translate.ts';
import { chromiumTest } from '../../foundation/page/test-browsers.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import { LONG_WAIT_MS, withWaitNotice } from './long-wait.ts';
import { Snackbar, snackbar } from './snackbar.ts';
import '../controls/button.ts';

const isOpen = () => snackbar.matches('.ov-snackbar--open');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

// Short and long wishes are brought within limits: 2000 is raised to 4000, and 99,999 is cut to
// 10,000. Each row is checked on both sides of its end, so the first must be open at 4140 ms and
// closed at 4340 ms.
test.each([
  [2000, 4000],
  [Snackbar.ERROR_TIMEOUT, 6000],
  [99_999, 10_000],
])('a notice for %i ms shows for %i', async (asked, shown) => {
  snackbar.showToast('<b>Saved</b>', asked);
  await vi.advanceTimersByTimeAsync(shown + 140);
  expect([isOpen(), snackbar.querySelector('.ov-snackbar__label')?.textContent]).toEqual([true, '<b>Saved</b>']);
  await vi.advanceTimersByTimeAsync(200);
  expect(isOpen()).toBe(false);
});

test('an action runs once when it is pressed, and never after another notice took its place', async () => {
  const undone: string[] = [];
  const press = () => snackbar.querySelector('button')?.click();
  const offer = (name: string) =>
    snackbar.showSnackBar(name, { actionText: 'Undo', actionHandler: () => void undone.push(name) });
  offer('first');
  // Takes the place of the first notice before any time has passed, so the press that follows must
  // not reach the first handler.
  snackbar.showToast('second');
  await vi.advanceTimersByTimeAsync(200);
  press();
  await vi.advanceTimersByTimeAsync(200);
  offer('third');
  await vi.advanceTimersByTimeAsync(200);
  press();
  // No time passes between the two presses, so the handler must be out of reach from the first
  // press on, not only once the notice has gone.
  press();
  await vi.advanceTimersByTimeAsync(200);
  offer('fourth');
  // Nobody presses here: the passing of time must not count as consent.
  await vi.advanceTimersByTimeAsync(9000);
  expect(undone).toEqual(['third']);
});

test('a tap takes away a notice that lies in the way, unless that offers something', () => {
  const isOpenAfterTap = () => {
    snackbar.querySelector<HTMLElement>('.ov-snackbar__label')?.click();
    return isOpen();
  };
  snackbar.showToast('Saved');
  expect(isOpenAfterTap()).toBe(false);
  snackbar.showSnackBar('Deleted', { actionText: 'Undo', actionHandler() {} });
  expect(isOpenAfterTap()).toBe(true);
});

chromiumTest('a notice that a tap has brought under the finger stays open, and the keyboard, too', async () => {
  // The browser's own input and frames don't advance with a faked clock.
  vi.useRealTimers();
  const field = document.body.appendChild(document.createElement('input'));
  const send = document.body.appendChild(document.createElement('button'));
  send.style.cssText = 'position:fixed; bottom:0; left:0; width:100%; height:60px';
  send.addEventListener('tap', () => snackbar.showToast('Not connected'));
  // Keeps the focus in the field, as a press on a button would otherwise move it.
  send.addEventListener('mousedown', (press) => press.preventDefault());
  field.focus();
  snackbar.hide();
  await nextFrame();
  const { x, y, width, height } = (window.frameElement as Element).getBoundingClientRect();
  // The touch is sent in coordinates of the outer page, while the test runs in a frame that may be
  // scaled. The button is 60 px high, so its middle lies 30 px above the lower edge: in a window
  // 600 px high, that is 0.95 of the frame's height.
  const touchPoints = [{ x: x + width / 2, y: y + height * (1 - 30 / window.innerHeight) }];
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await cdp().send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await expect.poll(isOpen).toBe(true);
  // Leaves time for mouse events that the browser derives from the touch. They may land on the new
  // notice, which a tap would close.
  await nextFrame();
  await nextFrame();
  expect([isOpen(), document.activeElement]).toEqual([true, field]);
  send.remove();
});

test('the action stands out from its notice', () => {
  snackbar.showSnackBar('Deleted', { actionText: 'Undo' });
  // The elements come in document order, so the surface must precede its action in the markup.
  const [surface, action] = snackbar.querySelectorAll('.ov-snackbar__surface, .ov-snackbar__action');
  expect(getComputedStyle(action as Element).color).not.toBe(getComputedStyle(surface as Element).backgroundColor);
});

test('a notice that closes gives the focus back', async () => {
  const field = document.body.appendChild(document.createElement('input'));
  field.focus();
  snackbar.showSnackBar('Deleted', { actionText: 'Undo' });
  await vi.advanceTimersByTimeAsync(200);
  snackbar.querySelector('button')?.focus();
  snackbar.querySelector('button')?.click();
  // No time has passed since the click, so the focus must return during the click itself.
  expect(document.activeElement).toBe(field);
});

test('a notice can be taken back, but not the one that took its place', async () => {
  snackbar.showToast('first');
  snackbar.showToast('second');
  await vi.advanceTimersByTimeAsync(200);
  // The text says which notice is meant. The first is no longer shown, so this must leave the
  // second alone.
  snackbar.hide('first');
  expect(isOpen()).toBe(true);
  snackbar.hide('second');
  await vi.advanceTimersByTimeAsync(200);
  expect(isOpen()).toBe(false);
});

test.each([50, 3000])('a notice that follows another after %i ms has its own full time', async (pause) => {
  snackbar.showToast('first');
  await vi.advanceTimersByTimeAsync(pause);
  snackbar.showToast('second', Snackbar.ERROR_TIMEOUT);
  // Counted from the second notice: a timer left over from the first would close it too early.
  await vi.advanceTimersByTimeAsync(6140);
  expect(isOpen()).toBe(true);
  await vi.advanceTimersByTimeAsync(200);
  expect(isOpen()).toBe(false);
});

test('a long wait is explained only for as long as it lasts, also when the texts of another language come meanwhile', async () => {
  onTestFinished(() => setLocaleData(ENGLISH));
  const work = withWaitNotice(new Promise((done) => setTimeout(done, LONG_WAIT_MS + 1000)));
  await vi.advanceTimersByTimeAsync(LONG_WAIT_MS + 200);
  expect(isOpen()).toBe(true);
  const messages = { 'Waiting for a connection': ['Warte auf Verbindung'] };
  // From here on the same key gives another text. Hiding by a fresh translation would miss the
  // notice that is still shown in English. The work ends at 6000 ms, and the check comes at 6200.
  setLocaleData({ domain: 'messages', locale_data: { messages } });
  await vi.advanceTimersByTimeAsync(1000);
  await work;
  expect(isOpen()).toBe(false);
});
