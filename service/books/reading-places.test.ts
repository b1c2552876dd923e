/*
 * Checks that readers find their place again after the author has changed the book, or after they
 * have read on another device. Each test starts its own service with an author and one reader on
 * two devices, stops at a place, and compares what opening the book and the study mode return. All
 * chapters are built alike, so places can be counted: English has 0 to 2, French 3 to 5 and
 * Caro-Kann 6 to 8, with the game in the middle. Place 4 is therefore the French game.
 */
import type { Node } from 'prosemirror-model';
import { expect, onTestFinished, test } from 'vitest';
import type { ReadBookReply } from '../../src/books/book-messages.ts';
import { type BookSigns, landmarksAt } from '../../src/books/landmarks.ts';
import type { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { connect, startWithoutProblems } from '../test-client.ts';
import { chapter, game, p } from './writing.ts';

/** Makes a chapter with three places for a bookmark, which are also three pages of the study mode. */
function opening(
  name: string,
  {
    start = 'It is solid.',
    end = `So much for the ${name}.`,
    hasGame = true,
    id = `game of ${name}`,
    moves = '1. e4',
  } = {},
): Node {
  // The name stands in a tag, so that games with the same moves still have different texts.
  const block = game(
    'Club',
    `[Event "Club"]\n[Site "?"]\n[Date "????.??.??"]\n[Round "?"]\n[White "${name}"]\n\n${moves} *`,
  );
  // A block counts as a place only if it has a `data-uuid`, so the node is made anew with one.
  const known = block.type.create({ ...block.attrs, 'data-uuid': id }, block.content);
  return chapter(name, p(start), ...(hasGame ? [known] : []), p(end));
}

const [english, french, caro] = ['English', 'French', 'Caro-Kann'].map((name) => opening(name)) as [Node, Node, Node];
/**
 * Has the same game text as `french`, but other paragraphs and another id. Only the game itself
 * can lead back to it.
 */
const rewritten = opening('French', { start: 'Solid!', end: 'So much.', id: 'new' });
const book = (...chapters: Node[]) => ({ type: 'book', content: chapters.map((each) => each.toJSON()) });

/** Publishes a book of three chapters, which a reader opens on a phone. */
async function startReading() {
  const service = await startWithoutProblems();
  const [author, phone, tablet] = [
    await connect(service, 'anna'),
    await connect(service, 'bert'),
    await connect(service, 'bert'),
  ];
  // Registered before the first message is sent, so that devices and service are closed even if a
  // later step fails.
  onTestFinished(async () => {
    for (const device of [author, phone, tablet]) device.close();
    await service.close();
  });
  const doc = { type: 'doc', content: [book(english, french, caro)] };
  const { docId: bookId } = await author.sendPromise<{ docId: number }>({ title: 'Openings', doc }, 'create-book');
  await author.sendPromise({ bookId }, 'publish-request');
  await phone.sendPromise({ bookId }, 'add-free-book');
  const open = async (device: WebSocketClient) => {
    const { bookSettings } = await device.sendPromise<ReadBookReply>({ bookId }, 'read-book-from-id');
    return [bookSettings.bookmark_index, bookSettings.bookmark_subindex];
  };
  const studied = async (device: WebSocketClient) =>
    (await device.sendPromise<{ upto: number }>({ bookId }, 'book-learn-flow-get-upto')).upto;
  const signsOf = async (device: WebSocketClient) =>
    (await device.sendPromise<ReadBookReply>({ bookId }, 'read-book-from-id')).bookSettings.signs as BookSigns;
  // Notes the same place for the text and for the study mode. Without `signs`, the message has no
  // landmarks, as from a device that doesn't tell which text it shows.
  const stop = (device: WebSocketClient, place: number, at?: number, signs?: BookSigns) => {
    const tell = (eventName: string, kind: keyof BookSigns, data: object) =>
      device.send({
        eventName,
        data: { bookId, at, ...data, landmarks: signs ? landmarksAt(signs[kind], place) : undefined },
      });
    // The part is 2 and not 0, so that a kept part can be told from one that was reset.
    tell('set-book-bookmark-index', 'index', { index: place, subIndex: 2 });
    tell('book-learn-flow-upto-update', 'upto', { upto: place });
    // The notes above are not awaited. This request follows them on the same connection, and its
    // reply shows what has become of them.
    return studied(device);
  };
  const change = async (...chapters: Node[]) => {
    // The sum starts at 2 for the opening and closing token of the book node around the chapters.
    // The step thus replaces the whole book.
    const to = [english, french, caro].reduce((size, { nodeSize }) => size + nodeSize, 2);
    const steps = [{ stepType: 'replace', from: 0, to, slice: { content: [book(...chapters)] } }];
    // The version is fixed, so a test can call `change` only once: a second call would build on an
    // outdated text.
    await author.sendPromise({ docId: bookId, version: 1, steps, clientID: 'a' }, 'collab-steps-to-server');
  };
  await open(phone);
  return { phone, tablet, open, studied, signsOf, stop, change };
}

// The numbers are the expected place and part. A preface with one paragraph moves the game from 4
// to 5. Where the game is gone, 4 is the chapter's last paragraph, and the part begins again at 0.
// Where all is new, only places 0 to 2 exist, and the reader lands on the last.
test.each([
  ['nothing', [english, french, caro], 4, 2],
  ['a chapter above', [chapter('Preface', p('Thanks.')), english, french, caro], 5, 2],
  ['the order of chapters', [english, caro, french], 7, 2],
  ['the words around', [english, opening('French', { start: 'Solid!', end: 'So much.' }), caro], 4, 2],
  ['a chapter above and a move of it', [english, english, opening('French', { moves: '1. d4' }), caro], 7, 2],
  ['its id, for a file has replaced the book', [rewritten, english, caro], 1, 2],
  ['the game itself, which is gone', [english, opening('French', { hasGame: false }), caro], 4, 0],
  ['all', [opening('Pirc', { start: 'It is wild.' })], 2, 0],
])('a reader goes on at the game where he has stopped when the author changes %s', async (_, chapters, place, part) => {
  const { phone, open, studied, stop, change } = await startReading();
  await stop(phone, 4);
  await change(...chapters);
  expect(await open(phone)).toEqual([place, part]);
  expect(await studied(phone)).toBe(place);
});

test('a device that still shows the old text counts the places of that one', async () => {
  const { phone, tablet, open, signsOf, stop, change } = await startReading();
  const oldSigns = await signsOf(phone);
  await change(caro, english, french);
  // In the new order, place 4 is the English game. The old signs show that the French one is
  // meant, which now stands at 7.
  expect(await stop(phone, 4, undefined, oldSigns)).toBe(7);
  expect(await open(tablet)).toEqual([7, 2]);
});

test('a device that was offline does not replace the place of one that has gone on since', async () => {
  const { phone, tablet, open, stop } = await startReading();
  const before = Date.now();
  await stop(phone, 7);
  // This stop is dated before the phone's, so it must not count, although it arrives later.
  expect(await stop(tablet, 4, before - 1)).toBe(7);
  expect(await open(tablet)).toEqual([7, 2]);
  // With a current time, the same stop does count, even though it goes back in the book: the time
  // decides, not the greater place.
  await stop(tablet, 4, Date.now());
  expect(await open(phone)).toEqual([4, 2]);
});
