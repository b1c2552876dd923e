/*
 * Sends fast touch taps to the panel in a page: the tap on "Retry" puts "Solution" in its place,
 * and a tap that follows at once must not reach the listener that collects clicks on "Solution".
 */
import { expect, test } from 'vitest';
import { fill } from '../../foundation/markup.ts';
import { InteractivePanel } from './interactive-panel.ts';

test('several quick taps on "Retry" don\'t show the solution, which comes under the finger', () => {
  fill(document.body, InteractivePanel.create());
  const panel = new InteractivePanel(document.body);
  const [retry, solution] = ['retry', 'solution'].map((name) =>
    document.querySelector(`.ov-problem-interactive-${name}-button`),
  );
  const shown: Event[] = [];
  solution?.addEventListener('click', (click) => shown.push(click));
  retry?.addEventListener('click', () => panel.showButtons({ retry: false, solution: true }));
  const touch = { bubbles: true, cancelable: true, pointerType: 'touch', detail: 1 };
  // "Solution" ignores the first taps after it has appeared.
  for (const target of [retry, document.body, solution]) {
    // No time passes between the taps, so "Solution" gets its own right after the first one has
    // shown it.
    for (const type of ['pointerdown', 'pointerup', 'click']) target?.dispatchEvent(new PointerEvent(type, touch));
  }
  expect(shown).toEqual([]);
});
