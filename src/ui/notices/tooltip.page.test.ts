/*
 * Checks when tooltips appear and go, what they say and where they stand. Importing the module
 * already sets up a manager for elements with the class ov-mobile-tooltip, and the first two tests
 * use that one. The others create their own for the span that is put into the page, without that
 * class, so the two don't mix. Time is faked, so delays are stepped through exactly.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import '../../styles/app.css';
import { fill, html, type Markup, trusted } from '../../foundation/markup.ts';
import { hintIcon } from '../controls/hint-icon.ts';
import { TooltipManager } from './tooltip.ts';

const page = document.body.appendChild(document.createElement('main'));
/**
 * Placing a tooltip is what adds is-active, so one that was rendered but not placed doesn't count
 * as shown.
 */
const shown = () => document.querySelector<HTMLElement>('.ov-tooltip.is-active');
/**
 * Events must bubble, as managers listen at a root above the element. This also sends the focus
 * events, without moving the focus.
 */
const point = (type: string, element: Element, pointerType = 'mouse') =>
  element.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType }));

/** An element of 20 by 20 pixels. */
function put(attributes: string, left = 200, top = 300): HTMLElement {
  const style = `position:fixed; width:20px; height:20px; left:${left}px; top:${top}px`;
  fill(page, html`<p></p><p><span style="${style}" ${trusted(attributes)}></span></p>`);
  return page.querySelector('span') as HTMLElement;
}

function manage(options?: ConstructorParameters<typeof TooltipManager>[2]): TooltipManager {
  // Without enableForMobile the manager listens to nothing and shows tooltips only when called.
  const manager = new TooltipManager(page, 'span', options);
  onTestFinished(() => manager.destroy());
  return manager;
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each([
  ['pointerover', 'pointerout'],
  ['focusin', 'focusout'],
])('a hint shows from 300 ms after %s until %s', (enter, leave) => {
  const hint = put('class="ov-mobile-tooltip" aria-label="Help" tabindex="0"');
  // The manager ignores focusin unless the element matches :focus-visible, so the event alone
  // wouldn't do. The later focusout is only simulated and leaves the focus here for the second
  // round.
  if (enter === 'focusin') hint.focus();
  point(enter, hint);
  vi.advanceTimersByTime(299);
  point(leave, hint);
  vi.advanceTimersByTime(1000);
  expect(shown()).toBeNull();
  point(enter, hint);
  vi.advanceTimersByTime(300);
  expect(shown()?.getAttribute('for')).toBe(hint.id);
  point(leave, hint);
  expect(shown()).toBeNull();
});

test('a tap on a "?" shows its text until the next touch', async () => {
  fill(page, hintIcon('What it means', 'sample') as Markup);
  const icon = page.querySelector('icon-button') as HTMLElement;
  // The pointerout cancels the delay that the pointerover began, so only the click can bring up
  // the tooltip.
  for (const type of ['pointerover', 'pointerdown', 'pointerup', 'pointerout']) point(type, icon);
  icon.click();
  vi.advanceTimersByTime(5000);
  expect(shown()?.textContent).toBe('What it means');
  point('pointerdown', page);
  expect(shown()).toBeNull();
});

test.each([
  ['aria-label="<img src=x><br>b" data-tooltip-text="c"', '&lt;img src=x&gt;<br>b'],
  ['data-tooltip-text="<b>c</b>"', '&lt;b&gt;c&lt;/b&gt;'],
  ['', '<i>d</i>'],
])('the tooltip of an element with [%s] holds %s', (attributes, content) => {
  // The rows follow the order of precedence: aria-label, then data-tooltip-text, then the
  // manager's text. Only line breaks in an element's own text survive as markup.
  manage({ text: html`<i>d</i>` }).showTipForElement(put(attributes), true);
  expect(shown()?.innerHTML).toBe(content);
});

test.each([
  ['top', 200, 300, [160, 250]],
  ['bottom', 200, 300, [160, 330]],
  ['right', 200, 300, [230, 280]],
  ['top', 0, 300, [0, 250]],
  ['top', innerWidth - 20, 0, [innerWidth - 100, 30]],
])('a tooltip at the %s of an element at %i, %i stays in the window', (side, left, top, corner) => {
  // With its padding the tooltip measures 100 by 40. Above an element at 200, 300 this gives 200 +
  // (20 - 100) / 2 = 160 and 300 - 40 - 10 = 250. At the upper edge the top would be -50, so it
  // moves below, to 0 + 20 + 10 = 30.
  const manager: TooltipManager = manage({
    createFunction: (element, _, place) =>
      manager.renderTooltip(element, html`<div style="width:76px; height:24px"></div>`, place),
  });
  manager.showTipForElement(put(`tooltip-position="${side}"`, left, top), true);
  expect([shown()?.offsetLeft, shown()?.offsetTop]).toEqual(corner);
});

test('a tooltip leaves the page with its element', async () => {
  manage().showTipForElement(put('aria-label="Help"'), true);
  page.replaceChildren();
  // A MutationObserver reports in a microtask, so the tooltip is still there until this wait.
  await Promise.resolve();
  expect(shown()).toBeNull();
});

test.each([true, false])('a manager follows the pointer only when it is enabled: %s', (enableForMobile) => {
  const leaveFunction = vi.fn();
  manage({ enableForMobile, leaveFunction, delayTime: 10 });
  const element = put('aria-label="Help" data-tooltip');
  point('pointerover', element);
  vi.advanceTimersByTime(10);
  expect(shown() !== null).toBe(enableForMobile);
  point('pointerout', element);
  expect(leaveFunction.mock.calls).toEqual(enableForMobile ? [[element]] : []);
});

test.each(['mouse', 'touch'])('a manager that ignores fingers follows a %s accordingly', (pointerType) => {
  manage({ enableForMobile: true, ignoresTouch: true });
  point('pointerover', put('aria-label="Help"'), pointerType);
  vi.advanceTimersByTime(300);
  expect(shown() !== null).toBe(pointerType === 'mouse');
});
