import { expect, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { chromiumTest } from '../../foundation/page/test-browsers.ts';
import { openBook } from './test-book.ts';

// The editor's library reads it only once, while it loads.
vi.hoisted(() =>
  Object.defineProperty(navigator, 'userAgent', { value: 'Linux; Android 14; Chrome/140.0.0.0 Mobile' }),
);

chromiumTest('Backspace deletes one letter after the other while another author writes elsewhere', async () => {
  const { server, text } = await openBook();
  const line = text.querySelectorAll('p')[2];
  getSelection()?.collapse(line?.firstChild ?? null, 'thre'.length);
  const slice = { content: [{ type: 'text', text: '!' }] };
  const steps = [{ step: { stepType: 'replace', from: 3, to: 3, slice }, client_id: 'other' }];
  const tell = () => server.tell('collab-steps-to-server-result', { docId: 1, version: 2, steps });
  text.addEventListener('input', tell, { once: true });
  const key = { windowsVirtualKeyCode: 229, key: 'Unidentified', commands: ['DeleteBackward'] };
  for (let count = 0; count < 2; count++) await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key });
  await vi.waitFor(() => expect(line?.textContent).toBe('the'));
});
