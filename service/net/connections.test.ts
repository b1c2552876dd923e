/*
 * Gives three fake connections of two people the same topic, and counts how often the news is
 * turned into JSON.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import type { WebSocket } from 'ws';
import { passing } from '../accounts/sessions.ts';
import { Connections } from './connections.ts';

test('news are written only once, however many connections get them', () => {
  const connections = new Connections();
  const send = vi.fn();
  for (const userId of [1, 1, 2]) {
    const connection = Object.assign(new EventEmitter(), { send, readyState: 1, OPEN: 1 }) as unknown as WebSocket;
    connections.add(connection, passing(userId));
    connections.follow(connection, 'book 1');
  }
  const toJSON = vi.fn(() => 'text');
  connections.tellFollowers('book 1', 'changed', { toJSON });
  // Each call gets a list with one buffer, and `String` joins the nested lists into the buffer's
  // text.
  expect(send.mock.calls.map(String)).toEqual(Array(3).fill('{"eventName":"changed","data":"text"}'));
  expect(toJSON).toHaveBeenCalledTimes(1);
});
