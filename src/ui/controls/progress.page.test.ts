/*
 * Checks in a browser that both progress elements are visible and animated only between `open()`
 * and `close()`, and that a determinate bar is filled to the fraction it was given. The app's
 * stylesheet is loaded because visibility, animations and widths are all computed from styles.
 */
import { expect, test } from 'vitest';
import '../../styles/app.css';
import { fill, html } from '../../foundation/markup.ts';
import './linear-progress.ts';
import type { LinearProgressElement } from './linear-progress.ts';

test.each(['circular-progress', 'linear-progress'])('a %s is seen, and moves, only while it is open', async (tag) => {
  fill(document.body, html`<${tag}></${tag}>`);
  const progress = document.querySelector(tag) as LinearProgressElement;
  // A function, so that `expect.poll` measures afresh on each try until a fade is over. With
  // `opacityProperty`, an element with zero opacity counts as hidden.
  const state = () => ({
    seen: progress.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
    moves: progress.getAnimations({ subtree: true }).some(({ playState }) => playState === 'running'),
  });
  expect(state()).toEqual({ seen: false, moves: false });
  progress.open();
  await expect.poll(state).toEqual({ seen: true, moves: true });
  await expect.element(progress).toHaveAccessibleName('Loading...');
  progress.close();
  await expect.poll(state).toEqual({ seen: false, moves: false });
});

test('a determinate bar fills to its fraction', async () => {
  fill(document.body, html`<linear-progress determinate closed="false"></linear-progress>`);
  const bar = document.querySelector('linear-progress') as LinearProgressElement;
  bar.setProgress(1 / 3);
  const filled = bar.querySelector('div') as Element;
  // `toBeCloseTo` compares to two decimals, so a width that isn't a whole number of pixels still
  // passes.
  await expect.poll(() => filled.getBoundingClientRect().width / bar.offsetWidth).toBeCloseTo(1 / 3);
});
