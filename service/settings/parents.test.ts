/*
 * Sends messages over a child's socket to a running service, and checks who can change what a
 * parent controls. Each test starts with a parent who has a password, another user and the child,
 * but with nobody named as parent yet. A refusal arrives as a rejected promise that carries the
 * error code, while `stored` shows what the service has really kept.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import type { Service } from '../server.ts';
import { connect, register, startWithoutProblems } from '../test-client.ts';

const RESTRICTION = 'parent_control_forum_disabled';
/**
 * The account is called "mother", so the capital letter also checks that the name is found in any
 * case and stored as the account spells it.
 */
const MOTHER = { parentUsername: 'Mother', parentPassword: 'secret' };
let service: Service;
let child: WebSocketClient;

beforeEach(async () => {
  service = await startWithoutProblems({ mail: () => {} });
  await register(service, 'mother', 'secret');
  await service.signIn('friend');
  child = await connect(service, 'child');
});

afterEach(async () => {
  child.close();
  await service.close();
});

const control = (data: object) => child.sendPromise(data, 'set-parent-control');
const set = (preferenceName: string, preferenceValue: unknown, more = {}) =>
  child.sendPromise({ preferenceName, preferenceValue, ...more }, 'set-preference', 'preference-changed');
const stored = async () => (await child.sendPromise<{ preferences: object }>({}, 'get-preferences')).preferences;

test('a parent is named, sets a restriction, and takes it along when leaving', async () => {
  // The name and password are right, but they count for a restriction only once
  // "set-parent-control" has named this parent.
  await expect(set(RESTRICTION, true, MOTHER)).rejects.toThrow('no-parent-user');
  await expect(control({ ...MOTHER, parentUsername: 'child' })).rejects.toThrow('wrong-parent-user');
  await control(MOTHER);
  expect(await set(RESTRICTION, true, MOTHER)).toMatchObject({ preferenceValue: true, requiresReload: true });
  expect(await stored()).toMatchObject({ parent_username: 'mother', [RESTRICTION]: true });
  await control({ ...MOTHER, deleteControl: true });
  expect(await stored()).toMatchObject({ parent_username: '', [RESTRICTION]: false });
});

test('a child finds no way round its parent', async () => {
  await control(MOTHER);
  await set(RESTRICTION, true, MOTHER);
  for (const [credentials, code] of [
    [{}, 'no-parent-user'],
    [{ ...MOTHER, parentPassword: 'guess' }, 'password-bad'],
    [{ ...MOTHER, parentUsername: 'friend' }, 'wrong-parent-user'],
  ] as const) {
    await expect(set(RESTRICTION, false, credentials)).rejects.toThrow(code);
    await expect(control({ ...credentials, deleteControl: true })).rejects.toThrow(code);
  }
  // This message isn't refused. Its reply carries the stored parent, so the child's app gets
  // "mother" back.
  expect(await set('parent_username', 'friend')).toMatchObject({ preferenceValue: 'mother' });
  // The message for several preferences takes no password, so both names are refused whatever
  // their value.
  const nameValues = [RESTRICTION, 'parent_username'].map((name) => ({ name, value: '' }));
  await expect(child.sendQueuedPromise({ nameValues }, 'set-preferences')).rejects.toThrow('no-parent-user');
  expect(await stored()).toMatchObject({ parent_username: 'mother', [RESTRICTION]: true });
});
