/*
 * Opens the app for one user on two devices and checks that what happens on one reaches the other:
 * private notes, the chat setting, a friend request and opening training. The first two tests
 * share a game against a scripted opponent, who has to leave at the end. Where the app waits for a
 * timer, the test moves that device's clock on instead of waiting itself.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { Service } from '../../service/server.ts';
import { Player } from '../../src/playing/xmpp/test-player.ts';
import { beginGame, enterPlaying } from '../../tools/guest-player.ts';
import { goTo, openApp, playMove, press, sees, serve, startAgain, test } from './journey.ts';

const BOARD = '.ov-ot-chess-board';

/** Lets ann play against bob on her phone, and opens the same game on her tablet. */
async function playOnBoth(service: Service, phone: Page, tablet: Page): Promise<{ bob: Player; address: string }> {
  const bob = await Player.enter(service, 'bob');
  await openApp(phone, service, 'ann');
  await enterPlaying(phone);
  await beginGame(phone, bob);
  // Only known once the game has begun, so the tablet follows after the phone.
  const address = `/play-chess-online/game/${bob.gameId}`;
  await openApp(tablet, service, 'ann');
  await goTo(tablet, address);
  return { bob, address };
}

test('the notes on a game have all that their author wrote on two devices, whatever gets lost', async ({
  page: phone,
  newPhone,
}) => {
  const service = await serve();
  // Comes before the app opens, so that the app's timers use this clock. The tablet keeps the real
  // one.
  await phone.clock.install();
  const tablet = await newPhone();
  const { bob, address } = await playOnBoth(service, phone, tablet);
  const notes = (device: Page) => device.getByLabel('Private game notes.');
  // Compares the words in sorted order, so `words` must be given sorted. Where a word stands in
  // the notes doesn't matter, but a word that is missing or there twice fails.
  const has = async (device: Page, ...words: string[]) => {
    const look = async () => (await notes(device).inputValue()).trim().split(/\s+/).sort();
    await expect.poll(look).toEqual(words);
  };
  const add = async (device: Page, word: string) => {
    await notes(device).press('Control+End');
    // The spaces keep the word apart from whatever is merged in on either side.
    await device.keyboard.type(` ${word} `);
  };
  const open = async (device: Page) => {
    await device.locator('.ov-board-action-notes').first().tap();
    // Words typed before the field is editable would be lost.
    await expect.poll(() => notes(device).isEditable()).toBe(true);
  };
  await open(phone);
  await open(tablet);

  await add(phone, 'Dutch');
  await phone.clock.runFor(1000);
  await add(tablet, 'Sharp'); // its field was still empty
  await has(phone, 'Dutch', 'Sharp');

  // The connection drops after the service has taken the note: the tablet gets "Blitz", while the
  // phone has to connect again. If the phone then added its word a second time, `has` would find
  // it twice.
  service.fault({ on: 'add-comment', drop: 'after' });
  await add(phone, 'Blitz');
  await phone.clock.runFor(1000);
  await has(tablet, 'Blitz', 'Dutch', 'Sharp');
  await add(tablet, 'Won');
  await phone.clock.runFor(5000); // the time until the app connects again
  await has(phone, 'Blitz', 'Dutch', 'Sharp', 'Won');

  // The app ends before the last words are sent.
  await add(phone, 'Again');
  await startAgain(phone);
  await goTo(phone, address);
  // "Again" was typed just before the restart, without moving the clock on, and must still be
  // there.
  await has(phone, 'Again', 'Blitz', 'Dutch', 'Sharp', 'Won');
  bob.leave();
});

test('what a player decides on one device holds on the other', async ({ page: phone, newPhone }) => {
  const service = await serve();
  const tablet = await newPhone();
  const { bob } = await playOnBoth(service, phone, tablet);
  // Makes sure that the tablet is ready and shows the old state, before the phone changes it.
  await tablet.getByRole('button', { name: 'Chat enabled' }).waitFor();
  await phone.getByRole('button', { name: 'Chat enabled' }).tap();
  // The name tells the present state, so this tap turns the chat on again, and the phone must
  // follow.
  await tablet.getByRole('button', { name: 'Chat disabled' }).tap();
  await phone.getByRole('button', { name: 'Chat enabled' }).waitFor();

  bob.comms.addFriend('ann@localhost', 'ann');
  const request = (device: Page) => device.getByRole('dialog', { name: 'Friend Request' });
  // Without this, the wait for "detached" could pass before the request has ever shown on the
  // tablet.
  await request(tablet).waitFor();
  await request(phone).getByRole('button', { name: 'Reject' }).tap();
  await request(tablet).waitFor({ state: 'detached' });
  bob.leave();
});

test('what a player trains or adds on one device is there on the other', async ({ page: phone, newPhone }) => {
  const service = await serve();
  const tablet = await newPhone();
  // Must come before `openApp`, for the same reason as on the phone above.
  await tablet.clock.install();
  for (const device of [phone, tablet]) {
    await openApp(device, service, 'demo');
    await goTo(device, '/opening-training');
    await sees(device, '.ov-ot-numbers', /^Due:5.*Unseen:66$/);
  }
  // Adds a move to the repertoire, which later makes 66 unseen into 67. The answer f1b5 brings the
  // due ones from 5 to 4.
  await playMove(phone, BOARD, 'b2b3');
  await press(phone, 'Train');
  await phone.locator(`${BOARD} .ov-to-square[data-square-id=c6]`).waitFor(); // where the first question begins
  await playMove(phone, BOARD, 'f1b5');
  await sees(phone, '.ov-ot-numbers', /^Due:4/);
  // Ten seconds pass at once on the tablet, which then has to show both changes without a touch.
  await tablet.clock.runFor(10_000);
  await sees(tablet, '.ov-ot-numbers', /^Due:4.*Unseen:67$/);
});
