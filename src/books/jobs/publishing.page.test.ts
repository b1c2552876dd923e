/*
 * Opens the invitation dialog in a real browser and confirms it with an empty name field.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { JobHost } from './job-host.ts';
import { Publishing } from './publishing.ts';

test('the name of another author must be typed, and can be as soon as the dialog for it shows', async () => {
  const life = new AbortController();
  onTestFinished(() => life.abort());
  const host = { socket: new ScriptedSocket().client, life: life.signal, getBookId: () => 7 };
  new Publishing(host as unknown as JobHost).invite();
  // The focus may arrive some time after the dialog is opened, so it is polled for.
  await expect.poll(() => document.activeElement?.getAttribute('name')).toBe('username');
  // The spy must be in place before the click. It only records, and the notice still appears.
  const notice = vi.spyOn(snackbar, 'showLongToast');
  await page.getByRole('button', { name: 'Invite' }).click();
  expect(notice).toHaveBeenCalledExactlyOnceWith('Please enter username');
});
