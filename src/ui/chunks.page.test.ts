/*
 * Follows code that loads on demand through failure, repetition and success, with loaders that the
 * tests put into the chunks map. That map, the snackbar and the browser's element registry are
 * shared by all tests, and a defined element can't be removed again, so each test uses a tag of
 * its own. Where pauses matter, fake timers stand in for the clock.
 */
import '../styles/app.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, html } from '../foundation/markup.ts';
import { chunks, withFeature } from './chunks.ts';
import { snackbar } from './notices/snackbar.ts';

const action = () => snackbar.querySelector<HTMLElement>('.ov-snackbar__action');

test('code that did not come can be asked for again, and is then used once', async () => {
  const use = vi.fn();
  const define = async () => customElements.define('late-screen', class extends HTMLElement {});
  // The first call fails and the next one defines the element, as if the connection had come back.
  chunks.set('late-screen', vi.fn(define).mockRejectedValueOnce(new Error('offline')));
  withFeature('late-screen', use);
  await expect.poll(() => snackbar.classList.contains('ov-snackbar--open')).toBe(true);
  expect(action()?.textContent).toBe('Try again');
  expect(use).not.toHaveBeenCalled();
  action()?.click();
  await expect.poll(() => use).toHaveBeenCalledOnce();
  // The element is defined by now, so withFeature calls the function at once and needs no loader.
  withFeature('late-screen', use);
  expect(use).toHaveBeenCalledTimes(2);
});

test('code for a view in sight is asked for again until it comes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const use = vi.fn();
  const fail = vi.fn(() => Promise.reject(new Error('offline')));
  // The element itself is hidden and its parent has no box, so isInSight has to climb to the main
  // element to find the view visible.
  const place = html`<div style="display: contents"><far-screen class="ov-hidden"></far-screen></div>`; // as on phones
  fill(document.body.appendChild(document.createElement('main')), place);
  chunks.set('far-screen', fail);
  withFeature('far-screen', use);
  // Attempts are up to 10 seconds apart, so a minute has room for about six. The check asks for
  // more than three.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fail.mock.calls.length).toBeGreaterThan(3);
  chunks.set('far-screen', async () => {});
  // The event ends the pause between attempts early: the new loader runs although the clock
  // doesn't advance.
  window.dispatchEvent(new Event('online'));
  await vi.advanceTimersByTimeAsync(0);
  expect(use).toHaveBeenCalledOnce();
  expect(snackbar.classList).not.toContain('ov-snackbar--open');
  // Another minute shows that no attempt goes on after the success.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(use).toHaveBeenCalledOnce();
});

test('code that was lost is asked for again when the user returns to its view', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const use = vi.fn();
  const view = document.body.appendChild(document.createElement('main'));
  fill(view, html`<left-screen></left-screen>`);
  const load = vi.fn(async () => {}).mockRejectedValueOnce(new Error('offline'));
  chunks.set('left-screen', load);
  withFeature('left-screen', use);
  // The view is hidden before the failure has been handled, so attempt keeps waiting in its loop
  // and the loader stays at one call.
  view.hidden = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(load).toHaveBeenCalledOnce();
  view.hidden = false;
  // The loop looks again after each pause of 10 seconds, so it finds the view within that time.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(use).toHaveBeenCalledOnce();
});

test('after a second failure the notice offers a fresh page', async () => {
  chunks.set('lost-screen', () => Promise.reject(new Error('gone')));
  withFeature('lost-screen', () => {});
  await expect.poll(() => snackbar.classList.contains('ov-snackbar--open')).toBe(true);
  // This click marks the next attempt as asked for. If that fails too while the browser is online,
  // the notice offers a reload in place of another try.
  action()?.click();
  await expect.poll(() => action()?.textContent).toBe('Reload');
});

test('while code for a view in sight gets no answer, a notice offers a fresh page, until it comes', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const use = vi.fn();
  let deliver = () => {};
  fill(document.body.appendChild(document.createElement('main')), html`<slow-screen class="ov-hidden"></slow-screen>`);
  chunks.set(
    'slow-screen',
    () =>
      new Promise<void>((done) => {
        // Keeps the resolver, so that the test decides when the code arrives.
        deliver = done;
      }),
  );
  withFeature('slow-screen', use);
  // The reminder in attempt first comes after exactly 30 seconds.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(action()?.textContent).toBe('Reload');
  deliver();
  await vi.advanceTimersByTimeAsync(0);
  expect(snackbar.classList).not.toContain('ov-snackbar--open');
  expect(use).toHaveBeenCalledOnce();
});

test('a game can be read as text if the code of its viewer cannot be loaded', async () => {
  fill(document.body.appendChild(document.createElement('main')), html`<pgn-viewer>1. e4 *</pgn-viewer>`);
  const viewer = document.querySelector('pgn-viewer');
  // With this option, an element hidden by the visibility property counts as invisible, too.
  const isVisible = () => viewer?.checkVisibility({ visibilityProperty: true });
  expect(isVisible()).toBe(false);
  chunks.set('pgn-viewer', () => Promise.reject(new Error('offline')));
  withFeature('pgn-viewer', () => {});
  await expect.poll(isVisible).toBe(true);
});
