// For tests: what only some browsers can do. `npm run test:engines` runs the page tests in all of them.
import { test } from 'vitest';
import { cdp, server } from 'vitest/browser';

/** A test that uses Chromium's own protocol, by `cdp`. */
export const chromiumTest = test.runIf(server.browser === 'chromium');

/** Composes a word in the focused field, as a phone's keyboard does. Each call has all letters of the word. */
export const compose = (word: string) =>
  cdp().send('Input.imeSetComposition', { text: word, selectionStart: word.length, selectionEnd: word.length });

/** Ends the word. */
export const endWord = (word: string) => cdp().send('Input.insertText', { text: word });

/** What a page hears when the user pastes, copies or cuts. Firefox drops the data that a constructor is given. */
export function pasteEvent(data: DataTransfer, type: 'paste' | 'copy' | 'cut' = 'paste'): ClipboardEvent {
  const event = new ClipboardEvent(type, { bubbles: true, cancelable: true });
  return Object.defineProperty(event, 'clipboardData', { value: data });
}
