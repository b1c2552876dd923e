import { expect, test, vi } from 'vitest';
import { Store } from '../storage/store.ts';
import { SentLines } from './sent-lines.ts';
import { readXml } from './xml.ts';

test('a line of a guest, who may not chat, goes nowhere and leaves no trace, but need not come again', () => {
  const store = new Store();
  const guest = { name: 'guest1', jid: '', isGuest: true, mayChat: () => false, readsChat: () => false, send: vi.fn() };
  const message = readXml('<message id="1"><body>Hi</body><request/></message>') as Element;
  new SentLines(store).follow(guest, message)?.arrived();
  expect(guest.send.mock.lastCall?.[2]).toContain('<received');
  expect(store.records('arrived lines of guest1')).toEqual({});
});
