/*
 * Plays the browser's part in opening a keyboard by faking the height of the visual viewport, and
 * checks the body's height and the scroll position.
 */
import { expect, test, vi } from 'vitest';
import { followKeyboard } from './keyboard.ts';

const viewport = window.visualViewport as VisualViewport;
const whole = viewport.height;
/**
 * Faked before `followKeyboard` runs, as if the keyboard were open already. The missing 200 pixels
 * exceed the 100 that count as a keyboard.
 */
const height = vi.spyOn(viewport, 'height', 'get').mockReturnValue(whole - 200);
followKeyboard();

/** Leaves so many pixels of the page visible, and returns the height that the page then has. */
function pageHeightWith(seen: number): string {
  // `dispatchEvent` runs the listeners before it returns, so the new height can be read at once.
  height.mockReturnValue(seen);
  viewport.dispatchEvent(new Event('resize'));
  return document.body.style.height;
}

test('in a browser, the page ends above the keyboard, also if that came first', () => {
  expect(document.body.style.height).toBe(`${whole - 200}px`);
  expect(pageHeightWith(whole - 300)).toBe(`${whole - 300}px`);
  expect(pageHeightWith(whole)).toBe('100%');
});

test('the keyboard does not hide the line of a long text in which the cursor is', () => {
  const text = document.body.appendChild(document.createElement('div'));
  text.contentEditable = 'true';
  // Inherits the body's height, so it shrinks with the page and scrolls inside.
  text.style.cssText = 'height: inherit; overflow: auto';
  text.append(...Array.from({ length: 50 }, (_, i) => Object.assign(document.createElement('p'), { textContent: i })));
  text.focus();
  const line = text.children[30] as Element;
  getSelection()?.collapse(line.firstChild, 1);
  pageHeightWith(200);
  expect(line.getBoundingClientRect().bottom).toBeLessThanOrEqual(200);
  text.remove();
  pageHeightWith(whole);
});
