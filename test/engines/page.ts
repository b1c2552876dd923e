// Runs in Debian's browsers before each test file: finds elements for `webkit.ts`, and mends what the drivers lack.
import { type Locator, locators, page } from 'vitest/browser';

declare module 'vitest/browser' {
  interface LocatorSelectors {
    getBySelector(selector: string): Locator;
  }
}

locators.extend({ getBySelector: (selector: string) => selector });

/** `userEvent.type` names an element by its path from the root, which a locator doesn't see. */
const find = (selector: string) =>
  (selector.startsWith('html')
    ? document.querySelector(selector)
    : page.getBySelector(selector).element()) as HTMLElement;

export const driver = {
  // biome-ignore lint/security/noGlobalEval: the code is Vitest's own
  evaluate: window.eval,

  /** The point at which a click meets the element, in pixels of the window. If there is none, a text that says why. */
  point(selector: string, { position, force }: { position?: { x: number; y: number }; force?: boolean }) {
    const element = find(selector);
    element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' });
    const range = document.createRange();
    range.selectNodeContents(element); // has a size for an element with `display: contents`, too
    const rects = [...element.getClientRects(), ...range.getClientRects()];
    const rect = rects.find(({ width, height }) => width > 0 && height > 0);
    if (!rect) return 'It has no size.';
    const x = rect.x + (position?.x ?? rect.width / 2);
    const y = rect.y + (position?.y ?? rect.height / 2);
    const hit = document.elementFromPoint(x, y);
    const target = element.closest('a, button, [role=button]') ?? element;
    if (!force && !target.contains(hit) && !hit?.closest('label')?.contains(element))
      return `Covered by ${hit?.outerHTML.slice(0, 100)}`;
    const frame = (window.frameElement as Element).getBoundingClientRect();
    const scale = frame.width / innerWidth;
    return { x: Math.round(frame.x + x * scale), y: Math.round(frame.y + y * scale) };
  },

  focus(selector: string) {
    find(selector).focus();
  },

  fill(selector: string, text: string) {
    const element = find(selector);
    element.focus();
    document.execCommand('selectAll');
    driver.insert(text);
  },

  select(selector: string, values: string[]) {
    const element = find(selector) as HTMLSelectElement;
    for (const option of element.options) option.selected = values.includes(option.value);
    for (const type of ['input', 'change']) element.dispatchEvent(new Event(type, { bubbles: true }));
  },

  /** Types a text at the cursor, in place of what is selected. */
  insert(text: string) {
    document.execCommand(text ? 'insertText' : 'delete', false, text);
  },
};

Object.assign(window, { driver });

// Playwright's own way of typing a text makes no "change" event in Firefox. It also sets this property, in vain.
Object.defineProperty(window, '__pw_bidiInsertText', { get: () => driver.insert, set() {}, configurable: true });

// WebKit for Linux has no name for Shift+Tab.
addEventListener(
  'keydown',
  (event) => event.code === 'Tab' && Object.defineProperty(event, 'key', { value: 'Tab' }),
  true,
);

window.focus(); // Otherwise keys go to the page around, until the first click.
