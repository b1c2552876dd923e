import { expect, onTestFinished, test } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import type { JobHost } from './job-host.ts';
import { Publishing } from './publishing.ts';

test('the name of another author can be typed as soon as the dialog for it shows', async () => {
  const life = new AbortController();
  onTestFinished(() => life.abort());
  const host = { socket: new ScriptedSocket().client, life: life.signal, getBookId: () => 7 };
  new Publishing(host as unknown as JobHost).invite();
  await expect.poll(() => document.activeElement?.getAttribute('name')).toBe('username');
});
