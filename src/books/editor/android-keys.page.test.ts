/*
 * Checks in Chromium how the book editor copes with a phone's keyboard, where the browser changes
 * the page by itself and the editor takes that over afterwards. The user agent is replaced in a
 * hoisted block, which runs before the imports, because the editor's library reads it while
 * loading. The tests set the browser's own selection, send keys or compositions, and then poll the
 * text, since it settles only later.
 */
import { expect, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { chromiumTest, compose } from '../../foundation/page/test-browsers.ts';
import { openBook } from './test-book.ts';

// The editor's library reads it only once, while it loads.
vi.hoisted(() =>
  Object.defineProperty(navigator, 'userAgent', { value: 'Linux; Android 14; Chrome/140.0.0.0 Mobile' }),
);

/**
 * Without a line, or in an empty one, there is no text node, and the selection is cleared instead.
 */
function putCursor(line: Element | undefined, offset: number): void {
  getSelection()?.collapse(line?.firstChild ?? null, offset);
  document.dispatchEvent(new Event('selectionchange')); // the browser's own one comes only with the next frame
}

/**
 * The key names no letter, so the attached command is what makes the browser delete. Each key
 * waits for the one before.
 */
async function pressBackspace(times: number): Promise<void> {
  const key = { windowsVirtualKeyCode: 229, key: 'Unidentified', commands: ['DeleteBackward'] };
  for (let count = 0; count < times; count++)
    await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
}

chromiumTest('Backspace deletes one letter after the other while another author writes elsewhere', async () => {
  const { server, text } = await openBook();
  const line = text.querySelectorAll('p')[2];
  putCursor(line, 'thre'.length);
  const slice = { content: [{ type: 'text', text: '!' }] };
  // Position 3 lies before the third line, so this insertion shifts the cursor's place in the
  // document by one.
  const steps = [{ step: { stepType: 'replace', from: 3, to: 3, slice }, client_id: 'other' }];
  const tell = () => server.tell('collab-steps-to-server-result', { docId: 1, version: 2, steps });
  // The other author's step arrives in the middle of the first deletion, with one key still to
  // come. The text goes from "three" to "thre" to "the".
  text.addEventListener('input', tell, { once: true });
  await pressBackspace(2);
  await vi.waitFor(() => expect(line?.textContent).toBe('the'));
});

chromiumTest('Backspace goes on in the line before when it has joined two lines', async () => {
  const { server, text } = await openBook();
  putCursor(text.querySelectorAll('p')[1], 0);
  await pressBackspace(1);
  // Polls every millisecond, so that the next keys follow closely on the join. They take "e" and
  // "n" from "onetwo".
  await vi.waitFor(() => expect(server.sent('collab-steps-to-server')).toHaveLength(1), { interval: 1 });
  await pressBackspace(2);
  await vi.waitFor(() => expect(text.querySelector('p')?.textContent).toBe('otwo'));
});

chromiumTest('a word that is typed over a whole line stands in its place, also at the end of a chapter', async () => {
  const { text } = await openBook();
  putCursor(text.querySelectorAll('p')[2], 0);
  // Listens before the key is pressed, or the event could be missed.
  const selected = new Promise((resolve) => document.addEventListener('selectionchange', resolve, { once: true }));
  text.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })); // selects the line
  await selected;
  await compose('mate');
  await vi.waitFor(() =>
    expect([...text.querySelectorAll('p')].map((line) => line.textContent)).toEqual(['one', 'two', 'mate']),
  );
});

chromiumTest('a word that is typed over bold letters and others stands there once', async () => {
  const { server, text } = await openBook();
  const step = { stepType: 'addMark', mark: { type: 'strong' }, from: 20, to: 22 };
  server.tell('collab-steps-to-server-result', { docId: 1, version: 2, steps: [{ step, client_id: 'other' }] });
  const line = text.querySelectorAll('p')[2];
  expect(line?.innerHTML).toBe('<strong>th</strong>ree');
  // Selects "thre", across the bold text node and the plain one.
  getSelection()?.setBaseAndExtent(line?.firstChild as Node, 0, line?.lastChild as Node, 're'.length);
  document.dispatchEvent(new Event('selectionchange'));
  await compose('m');
  // Replaces the "m" of the call before, so "mmat" would be wrong. The "e" was not selected and
  // stays.
  await compose('mat');
  await vi.waitFor(() => expect(line?.innerHTML).toBe('<strong>mat</strong>e'));
});
