/*
 * Enters and leaves fullscreen in a real browser, and reads the state from the `fullscreenChanged`
 * events.
 */
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fill, html } from '../markup.ts';
import { FullscreenControl } from './fullscreen.ts';

test('toggling twice enters fullscreen and leaves it again', async () => {
  fill(document.body, html`<button>Fullscreen</button>`);
  const button = document.body.firstElementChild as Element;
  const changed = () => new Promise((done) => FullscreenControl.on('fullscreenChanged', done));
  button.addEventListener('click', () => FullscreenControl.toggle());
  const entered = changed();
  // Browsers enter fullscreen only upon a user's gesture, so the first toggle needs a real click.
  // Leaving needs none.
  await userEvent.click(button);
  expect(await entered).toEqual({ isFullscreen: true });
  const left = changed();
  FullscreenControl.toggle();
  expect(await left).toEqual({ isFullscreen: false });
});
