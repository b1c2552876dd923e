// For tests: what only some browsers can do. `npm run test:engines` runs the page tests in all of them.
import { test } from 'vitest';
import { server } from 'vitest/browser';

/** A test that uses Chromium's own protocol, by `cdp`. */
export const chromiumTest = test.runIf(server.browser === 'chromium');

/** A test of "Back", which Safari doesn't tell a page. */
export const backTest = test.runIf('CloseWatcher' in window);

/** What a page hears when the user pastes. Firefox drops the data that a constructor is given. */
export function pasteEvent(data: DataTransfer): ClipboardEvent {
  const event = new ClipboardEvent('paste', { bubbles: true, cancelable: true });
  return Object.defineProperty(event, 'clipboardData', { value: data });
}
