/*
 * Tests what the user is offered when code that loads on demand fails to arrive: first another
 * try, then a reload. Both tests work through the shared snackbar, and each uses its own tag,
 * since a defined custom element can't be removed again.
 */
import { expect, test, vi } from 'vitest';
import { snackbar } from '../ui/notices/snackbar.ts';
import { chunks, withFeature } from './chunks.ts';

const action = () => snackbar.querySelector<HTMLElement>('.ov-snackbar__action');

test('code that did not come can be asked for again, and is then used once', async () => {
  const use = vi.fn();
  const define = async () => customElements.define('late-screen', class extends HTMLElement {});
  // Only the first call rejects; the next one runs `define`.
  chunks.set('late-screen', vi.fn(define).mockRejectedValueOnce(new Error('offline')));
  withFeature('late-screen', use);
  await expect.poll(() => snackbar.classList.contains('mdc-snackbar--open')).toBe(true);
  expect(action()?.textContent).toBe('Try again');
  expect(use).not.toHaveBeenCalled();
  action()?.click();
  await expect.poll(() => use).toHaveBeenCalledOnce();
  withFeature('late-screen', use);
  // Checked without polling: once the element is defined, the callback runs at once.
  expect(use).toHaveBeenCalledTimes(2);
});

test('after a second failure the notice offers a fresh page', async () => {
  chunks.set('lost-screen', () => Promise.reject(new Error('gone')));
  withFeature('lost-screen', () => {});
  await expect.poll(() => snackbar.classList.contains('mdc-snackbar--open')).toBe(true);
  action()?.click();
  await expect.poll(() => action()?.textContent).toBe('Reload');
});
