/*
 * Checks that what the user sends outlives a restart of the app until the service has dealt with
 * it. Each `start()` makes a new `XmppComms` over the same storage, so another call within a test
 * acts as a restart or as a second page. The connection is replaced at its prototype, so nothing
 * goes over the network, and the newest `start()` collects what all instances send.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { MINUTE } from '../../foundation/time/units.ts';
import { XmppConnection } from './connection.ts';
import type { Content } from './stanza.ts';
import { XmppComms } from './xmpp-comms.ts';

/** Starts the app for Ann, who is online at once. `sent` has all that it sends, of requests only the content. */
function start() {
  const sent: Content[] = [];
  vi.spyOn(XmppConnection.prototype, 'login').mockReturnValue();
  vi.spyOn(XmppConnection.prototype, 'send').mockImplementation(
    (name, attributes, children) => void sent.push({ name, attributes, ...(children && { children }) }),
  );
  const request = vi
    .spyOn(XmppConnection.prototype, 'request')
    .mockImplementation(({ content }) => void sent.push(content));
  onTestFinished(() => {
    vi.restoreAllMocks();
    vi.useRealTimers();
    // What one test keeps would otherwise be sent again in the next.
    localStorage.clear();
  });
  const comms = new XmppComms();
  comms.connect('ann', '');
  // The replaced login reports nothing back, so the steps that follow a login are run by hand.
  comms._postConnectOps();
  const answer = () => request.mock.lastCall?.[0].onResult?.(document.body);
  const hear = (text: string) => comms.onOutcome(new DOMParser().parseFromString(text, 'text/xml').documentElement);
  return { comms, sent, answer, hear };
}

test('a chat line is sent again until its outcome is known, also after a restart of the app', () => {
  const first = start();
  first.comms.sendRoomMessage('g1@gameroom.play.localhost', undefined, 'Good luck');
  const { sent, hear } = start();
  expect(sent).toEqual(first.sent);
  const id = sent[0]?.attributes?.id;
  // A receipt from another user must not count, so the line is still sent after the next start.
  hear(`<message from="eve@localhost"><received id="${id}"/></message>`);
  expect(start().sent).toEqual(first.sent);
  hear(`<message from="localhost"><received id="${id}"/></message>`);
  expect(start().sent).toEqual([]);
});

test('of two open pages, only the one in which a chat line was written sends it again', () => {
  const [writer, other] = [start(), start()];
  writer.comms.sendRoomMessage('g1@gameroom.play.localhost', undefined, 'Good luck');
  const [line] = other.sent.splice(0);
  other.comms._postConnectOps();
  expect(other.sent).toEqual([]);
  writer.comms._postConnectOps();
  expect(other.sent[0]).toEqual(line); // the pages of this test share the list
});

test('a move, a resignation and a blocked name outlive the app, but a resignation only for minutes', () => {
  vi.useFakeTimers();
  const { comms, sent } = start();
  comms.sendResign('g1');
  comms.blockName('eve');
  comms.sendUserMove('g2@gameroom.play.localhost', 'e2e4', true, 2, new Date(), new Date(0), 80);
  expect(start().sent).toEqual(sent);
  vi.advanceTimersByTime(3 * MINUTE);
  const late = start();
  // `sent` holds the resignation, the blocked name and the move, in this order; after three
  // minutes the first has lapsed.
  expect(late.sent).toEqual(sent.slice(1));
  late.answer();
  // The answer went to the last request, the move, which leaves the blocked name at index 1.
  expect(start().sent).toEqual(sent.slice(1, 2));
});
