/*
 * Checks that `follow` confirms a line to a caller without chat rights but records nothing,
 * whether the id is on the message or on its receipt request.
 */
import { expect, test, vi } from 'vitest';
import { Store } from '../storage/store.ts';
import { SentLines } from './sent-lines.ts';
import { readXml } from './xml.ts';

test.each([
  '<message id="1"><body>Hi</body><request/></message>',
  '<message><body>Hi</body><request id="1"/></message>', // from a page that is older than the service
])('a line of a guest, who may not chat, goes nowhere and leaves no trace, but need not come again: %s', (line) => {
  const store = new Store();
  const guest = { name: 'guest1', jid: '', isGuest: true, mayChat: () => false, readsChat: () => false, send: vi.fn() };
  const message = readXml(line) as Element;
  new SentLines(store).follow(guest, message)?.arrived();
  // The third argument is the first piece of content, after the kind and the attributes.
  expect(guest.send.mock.lastCall?.[2]).toMatch(/<received .*id="1"/);
  expect(store.records('arrived lines of guest1')).toEqual({});
});
