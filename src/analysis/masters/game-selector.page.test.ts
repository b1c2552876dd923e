/*
 * Tests the dialog for choosing a game in a real page, where a scripted socket plays the service
 * and spies stand for the surrounding screen. `start` builds a selector with its own server, spies
 * and lifetime. `answer` then sends the list and waits a turn, because the dialog is opened only
 * after the awaited promise has resolved. The tests judge by the open dialogs, the requests sent
 * and the calls that reached the host.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/app.css';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { GameSelector } from './game-selector.ts';

/**
 * The user's side is Black in the first game and White in the second, so the list names
 * Kieseritzky, then Byrne. That is the reverse of the alphabet, which makes sorting visible.
 */
const GAMES = [
  { playgm_id: 7, white_name: 'Anderssen', black_name: 'Kieseritzky', play_as_colour: 'b', completed_count: 1 },
  { playgm_id: 8, white_name: 'Byrne', black_name: 'Fischer', play_as_colour: 'w', pending_count: 1 },
];

function start() {
  for (const dialog of document.querySelectorAll('ov-dialog')) dialog.remove(); // those of other tests still fade
  const server = new ScriptedSocket();
  const life = new AbortController();
  const host = { setBusy: vi.fn(), setNonbusy: vi.fn(), choose: vi.fn(), leftWithoutChoice: vi.fn() };
  const selector = new GameSelector({ ...host, socket: server.client, life: life.signal });
  document.body.className = 'ov-mobile-view-gtm';
  return { server, host, selector, life };
}

const requests = (server: ScriptedSocket) => server.sent('get-gtm-gameslist');
const nextTurn = () => new Promise<void>(inNextTurn);
/**
 * The games are cloned for each answer, so that changes to the received entries can't reach a
 * later test.
 */
const answer = (server: ScriptedSocket, reply: object = { games: structuredClone(GAMES) }) => {
  server.answer('get-gtm-gameslist', reply);
  return nextTurn();
};
/**
 * A closed dialog may stay in the document while it fades, so being found there isn't enough to
 * count as open.
 */
const openDialogs = () => [...document.querySelectorAll<DialogElement>('ov-dialog')].filter(({ closed }) => !closed);

test.each([
  ['a game', () => page.getByText('Byrne').click()],
  ['its button', () => page.getByRole('button', { name: 'Resume game: Byrne – Fischer' }).click()],
])('in the list of a book a tap on %s starts it and closes the dialog', async (_, tap) => {
  const { server, host, selector } = start();
  selector.cid = 12;
  selector.open();
  await answer(server);
  // Opened without an argument, the dialog has no button to close it, and the request carries the
  // book's `cid`.
  expect([requests(server), page.getByRole('button', { name: /close|ok/i }).elements()]).toEqual([[{ cid: 12 }], []]);
  await tap();
  expect(host.choose.mock.calls).toEqual([[8]]);
  expect(openDialogs()).toEqual([]);
  // The selector forgets its dialog before closing it, so the close callback doesn't take the
  // choice for leaving.
  expect(host.leftWithoutChoice).not.toHaveBeenCalled();
});

test.each([
  ['its "Ok"', () => page.getByRole('button', { name: 'Ok' }).click()],
  ["the phone's back button", () => DialogElement.closeAllOpen()],
  ['its owner', ({ selector }: ReturnType<typeof start>) => selector.hide()],
])('the host hears of a dialog that is closed without a choice by %s', async (_, close) => {
  const all = start();
  // The string 'true' asks for buttons just as the boolean does; the "Ok" case depends on it.
  all.selector.open('true');
  await answer(all.server);
  await close(all);
  // Exactly one call: `hide` closes the dialog, whose callback tells the host, and with no list
  // pending it doesn't give up a second time.
  expect([openDialogs(), all.host.leftWithoutChoice.mock.calls.length]).toEqual([[], 1]);
});

test('a list that is refused gives a notice and no dialog', async () => {
  const { server, host, selector } = start();
  selector.open();
  await answer(server, { errorResult: 'systemDown' });
  await expect.element(page.getByText('The list of games could not be loaded.')).toBeVisible();
  expect([openDialogs(), host.setNonbusy.mock.calls.length, host.leftWithoutChoice.mock.calls.length]).toEqual([
    [],
    1,
    1,
  ]);
});

test('a list whose connection is lost is asked for again, and one that is no longer wanted opens nothing', async () => {
  const { server, host, selector } = start();
  selector.open();
  server.disconnect();
  server.connect();
  await nextTurn();
  // The second empty request is the repeated one. The host isn't told of the interruption, as the
  // same promise is still awaited.
  expect([requests(server), host.leftWithoutChoice.mock.calls]).toEqual([[{}, {}], []]);
  selector.hide();
  await answer(server);
  // `hide` has already told the host once. The late list no longer belongs to the awaited request
  // and is dropped.
  expect([openDialogs(), host.leftWithoutChoice.mock.calls.length]).toEqual([[], 1]);
});

test("the games keep the service's order until a header is tapped, and go with the screen", async () => {
  const { server, selector, life } = start();
  selector.open();
  await answer(server);
  const players = () => [...document.querySelectorAll('.ov-gtm-play-as-name')].map(({ textContent }) => textContent);
  expect(players()).toEqual(['Kieseritzky', 'Byrne']);
  await page.getByRole('button', { name: 'Players' }).click();
  expect(players()).toEqual(['Byrne', 'Kieseritzky']);
  life.abort();
  expect(openDialogs()).toEqual([]);
});

test.each([500, 640])('a window %i px wide shows all columns, and breaks no long name', async (width) => {
  await page.viewport(width, 360);
  onTestFinished(() => page.viewport(412, 800));
  const { server, selector } = start();
  selector.open();
  const opening_name = "Queen's Gambit Declined:Semi-Tarrasch Defence";
  await answer(server, { games: [{ ...GAMES[1], white_name: 'Nezhmetdinov', opening_name, result: '1-0' }] });
  // An inline element has one rectangle for each line it covers, so a single one means that the
  // name wasn't wrapped.
  expect(page.getByText('Nezhmetdinov').element().getClientRects()).toHaveLength(1);
  await expect.element(page.getByText('1-0')).toBeVisible();
});
