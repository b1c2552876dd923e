/*
 * Checks that steps that stay without a reply cause no second connection during a minute's pause.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { next, roundTrip, TestLine } from '../../foundation/net/test-line.ts';
import { sendSteps } from './editor-messages.ts';

test('an author who pauses keeps the connection, also if some steps were outdated and got no reply', async () => {
  const line = await TestLine.start();
  onTestFinished(() => line.end());
  const socket = line.connect();
  await next(socket, 'connectionStarted');
  // The service gets one fault for each of the two messages below, the first with swallow off, the
  // second with it on.
  for (const swallow of [false, true]) line.service.fault({ on: 'collab-steps-to-server', swallow });
  for (const clientID of ['first', 'outdated']) sendSteps(socket, 1, { version: 1, steps: [], clientID });
  await roundTrip(socket);
  vi.advanceTimersByTime(60_000);
  expect(line.connections).toHaveLength(1);
});
