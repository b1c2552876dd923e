import { expect, test, vi } from 'vitest';
import { followKeyboard } from './keyboard.ts';

test('in a browser, the page ends above the keyboard', () => {
  followKeyboard();
  const viewport = window.visualViewport as VisualViewport;
  const whole = viewport.height;
  const height = vi.spyOn(viewport, 'height', 'get');
  const pageHeightWith = (seen: number) => {
    height.mockReturnValue(seen);
    viewport.dispatchEvent(new Event('resize'));
    return document.body.style.height;
  };
  expect(pageHeightWith(whole - 300)).toBe(`${whole - 300}px`);
  expect(pageHeightWith(whole)).toBe('100%');
});
