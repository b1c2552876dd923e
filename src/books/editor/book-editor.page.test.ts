/*
 * Runs the book editor in a real browser, with a server whose messages the tests write themselves.
 * They type through browser commands, key events or a composing keyboard, wait until the editor
 * has sent what they expect, and then tell it of failures, converted games or steps by another
 * author. Places in such steps count each character and each end of a node: behind the title
 * 'Mates' and the line 'one', the line 'two' goes from 14 to 19. The opened book has version 1,
 * and each received step raises it by one, so the versions told must follow on from each other.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { chromiumTest, compose, endWord, pasteEvent } from '../../foundation/page/test-browsers.ts';
import { bookSchema, makeBlock } from '../document/book-schema.ts';
import { RETRY_MS } from '../refusals.ts';
import { bookJson, openBook } from './test-book.ts';

test('an author writes on after failures of the service, and all that he has written is sent again', async () => {
  const { server, text } = await openBook();
  getSelection()?.selectAllChildren(text.querySelector('.chaptertitle') as Element);
  document.execCommand('insertText', false, 'Pin');
  // Looks at the latest message only, so the second call can't be satisfied by the steps sent
  // before the failures.
  const seesSteps = () =>
    vi.waitFor(() => expect(JSON.stringify(server.messages.at(-1))).toMatch(/collab-steps-to-server.*Pin/));
  await seesSteps();
  for (const name of ['collab-steps-to-server', 'edit-book-from-id']) {
    // Counted before the failure is told, so that a message sent at once is noticed as well.
    const { length } = server.messages;
    server.tell(`${name}-result`, { errorResult: 'systemDown' });
    await vi.waitFor(() => expect(server.messages.length).toBeGreaterThan(length), { timeout: 2 * RETRY_MS });
  }
  expect(text.isContentEditable).toBe(true);
  // The service is still at version 1 and knows no steps, so the typed title has to be sent once
  // more.
  server.answer('edit-book-from-id', { docId: 1, docVersion: 1, steps: [] });
  await seesSteps();
});

test('an author is told that a change is too long to be saved, until he undoes it', async () => {
  const { server, text } = await openBook();
  getSelection()?.collapse(text.querySelector('p'));
  document.execCommand('insertText', false, 'Long');
  await vi.waitFor(() => expect(server.sent('collab-steps-to-server')).toHaveLength(1));
  server.answer('collab-steps-to-server', { errorResult: 'too-large' });
  const status = document.querySelector('.ov-writing-status');
  expect(status?.textContent).toContain('too long to be saved');
  const undo = { key: 'z', code: 'KeyZ', ctrlKey: true, bubbles: true };
  text.dispatchEvent(new KeyboardEvent('keydown', undo));
  // Read without waiting: the undo has to clear the message at once.
  expect(status?.textContent).toBe('');
});

test('an author without a connection is told to leave the page open while it has pictures that were not sent', async () => {
  const { server, text } = await openBook();
  const fetch = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('no connection'));
  // Runs even if the test fails, so that later tests get the real `fetch` back.
  onTestFinished(() => fetch.mockRestore());
  server.disconnect();
  const status = () => document.querySelector('.ov-writing-status')?.textContent;
  await vi.waitFor(() => expect(status()).toContain('is kept on this device'));
  const picture = new DataTransfer();
  picture.items.add(new File(['...'], 'board.png', { type: 'image/png' }));
  text.dispatchEvent(pasteEvent(picture));
  // The warning must be there right after the paste, before any attempt to send the picture has
  // ended.
  expect(status()).toContain('Leave this page open');
  await vi.waitFor(() => expect(fetch).toHaveBeenCalled(), { timeout: 10_000 });
  // The service now answers, but refuses the picture. Then nothing is left to send, and the
  // warning goes although the server is still disconnected. Each call needs a new response,
  // because a body can be read only once.
  fetch.mockImplementation(async () => Response.json({ errorResult: 'notAnImage' }));
  // `waitFor` repeats the whole callback, so the page is told that it is online again at each try,
  // until the status changes.
  await vi.waitFor(() => {
    window.dispatchEvent(new Event('online'));
    expect(status()).toContain('is kept on this device');
  });
});

test('letters of a comment are no commands for its game when another author begins a chapter above', async () => {
  const { server, text } = await openBook();
  // The 10 are the starts of book and chapter and both ends of four lines, the title and three
  // paragraphs. With 16 letters, the chapter's content ends at 26.
  const place = text.textContent.length + 10; // the end of the chapter
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *').toJSON();
  const receive = (version: number, step: object) =>
    server.tell('collab-steps-to-server-result', { docId: 1, version, steps: [{ step, client_id: 'other' }] });
  receive(2, { stepType: 'replace', from: place, to: place, slice: { content: [game] } });
  await userEvent.click(text.querySelector('book-move-list') as Element);
  const board = document.querySelector('.ov-editor-right-container chess-board') as Element;
  await vi.waitFor(() => expect(board.matches('.ov-hidden')).toBe(false));
  // Takes the keyboard away from the editor, as a field for comments does, while the game stays
  // selected there.
  document.body.appendChild(document.createElement('textarea')).focus();
  const chapters = [{ type: 'chapter' }, { type: 'chapter', content: [{ type: 'chapter_title' }] }];
  // Open at both sides, the slice ends the first chapter and begins a second one with an empty
  // title. The game behind `place` thus moves on by 4 and into the new chapter.
  receive(3, { stepType: 'replace', from: place, to: place, slice: { content: chapters, openStart: 1, openEnd: 1 } });
  expect(board.matches('.ov-hidden')).toBe(true);
});

test('a middle click pastes the selected text where the click was, and not over the selection', async () => {
  const { text } = await openBook();
  const [one, , three] = text.querySelectorAll('p');
  // Browsers report a new selection only later. The test waits for that, so that the editor knows
  // 'one' as selected before the cursor moves on.
  const selected = new Promise((resolve) => document.addEventListener('selectionchange', resolve, { once: true }));
  getSelection()?.selectAllChildren(one as Element);
  await selected;
  const data = new DataTransfer();
  data.setData('text/plain', 'one');
  getSelection()?.collapse(three?.firstChild ?? null, 'three'.length);
  text.dispatchEvent(pasteEvent(data)); // on Linux, before the next "selectionchange"
  expect([...text.querySelectorAll('p')].map(({ textContent }) => textContent)).toEqual(['one', 'two', 'threeone']);
});

/** A phone's keyboard doesn't say which key it was. */
const pressBackspace = (device: string) =>
  cdp().send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    commands: ['DeleteBackward'],
    ...(device === 'phone'
      ? { windowsVirtualKeyCode: 229, key: 'Unidentified' }
      : { windowsVirtualKeyCode: 8, key: 'Backspace' }),
  });

// The cursor was in the paragraph that went. A composed word gets a line of its own there, while
// Backspace deletes no letter of a neighbour and leaves the cursor behind 'one'.
chromiumTest.each<[name: string, input: () => Promise<unknown>, result: string[]]>([
  ['the rest of a word', () => compose('rook'), ['one', 'rook', 'three']],
  ['Backspace on a phone', () => pressBackspace('phone').then(() => compose('!')), ['one!', 'three']],
  ['Backspace on a desktop', () => pressBackspace('desktop').then(() => compose('!')), ['one!', 'three']],
])('%s spares the other paragraphs when another author has deleted the one in between', async (_, input, result) => {
  const { server, text } = await openBook();
  const paragraphs = () => [...text.querySelectorAll('p')].map(({ textContent }) => textContent);
  getSelection()?.collapse(text.querySelectorAll('p')[1]?.firstChild ?? null, 'two'.length);
  await compose(' ro');
  await vi.waitFor(() => expect(paragraphs()).toEqual(['one', 'two ro', 'three']));
  const own = server.sent('collab-steps-to-server').at(-1) as { steps: object[]; clientID: string };
  // The 6 are the starts of book and chapter and both ends of the title and of 'one', so the
  // paragraph begins at 14.
  const start = 'Mates'.length + 'one'.length + 6;
  // The author's own steps come back first, as confirmed. The deletion follows them, so its range
  // also covers the ' ro' they added: 14 to 22.
  const steps = [
    ...own.steps.map((step) => ({ step, client_id: own.clientID })),
    { step: { stepType: 'replace', from: start, to: start + 'two ro'.length + 2 }, client_id: 'other' },
  ];
  server.tell('collab-steps-to-server-result', { docId: 1, version: 1 + steps.length, steps });
  expect(paragraphs()).toEqual(['one', 'three']);
  await input();
  await vi.waitFor(() => expect(paragraphs()).toEqual(result));
});

const letter = { content: [{ type: 'text', text: '-' }] };
const quote = { content: [{ type: 'blockquote' }] };
// These places count the book without ' ro', which the server hasn't confirmed yet: 17 is between
// 'tw' and 'o', and 14 to 19 is the whole line. The editor has to fit its own letters in again.
chromiumTest.each([
  ['corrects', { stepType: 'replace', from: 17, to: 17, slice: letter }, '<p>tw-o rook</p>'],
  [
    'quotes',
    { stepType: 'replaceAround', from: 14, to: 19, gapFrom: 14, gapTo: 19, insert: 1, slice: quote },
    '<blockquote><p>two rook</p></blockquote>',
  ],
])('a word stands once if another author %s its line while a keyboard composes it', async (_, step, result) => {
  const { server, text } = await openBook();
  getSelection()?.collapse(text.querySelectorAll('p')[1]?.firstChild ?? null, 'two'.length);
  await compose(' ro');
  server.tell('collab-steps-to-server-result', { docId: 1, version: 2, steps: [{ step, client_id: 'other' }] });
  await compose(' rook');
  await endWord(' rook');
  // The title and 'one' come first, so the changed line is the third child. Its full HTML also
  // shows that nothing else was left in it.
  await vi.waitFor(() => expect(text.querySelector('.chapter')?.children[2]?.outerHTML).toBe(result));
});

chromiumTest("another author's change shows if the pause that ends a word is over while it arrives", async () => {
  // Fakes only the clock of `performance`. Timers stay real, because the browser's input and the
  // waiting need them.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const { server, text } = await openBook();
  getSelection()?.collapse(text.querySelectorAll('p')[1]?.firstChild ?? null, 'two'.length);
  await compose(' ro');
  vi.advanceTimersByTime(6000);
  // The first question is answered with false and all later ones with true, so the answer changes
  // while the step is handled. This is set up after the typing, which therefore can't use up the
  // one false.
  const isAndroid = vi.spyOn(DeviceInfo, 'isAndroid').mockReturnValue(true).mockReturnValueOnce(false);
  onTestFinished(() => isAndroid.mockRestore());
  const step = { stepType: 'replace', from: 17, to: 17, slice: letter };
  server.tell('collab-steps-to-server-result', { docId: 1, version: 2, steps: [{ step, client_id: 'other' }] });
  await vi.waitFor(() => expect(text.querySelectorAll('p')[1]?.textContent).toBe('tw-o ro'));
});

chromiumTest('a word stands once if the whole book arrives anew while a keyboard composes it', async () => {
  const { server, text } = await openBook();
  const line = text.querySelectorAll('p')[1];
  getSelection()?.collapse(line?.firstChild ?? null, 'two'.length);
  await compose(' ro');
  // A changed copy by way of JSON, so that `bookJson` stays the same for other tests.
  const newer = JSON.parse(JSON.stringify(bookJson).replace('two', 'tw-o'));
  server.tell('edit-book-from-id-result', { docId: 1, docVersion: 2, bookJson: newer });
  await compose(' rook');
  await endWord(' rook');
  await vi.waitFor(() => expect(text.querySelectorAll('p')[1]?.textContent).toBe('tw-o rook'));
});

chromiumTest('a word stands once if pasted games arrive while a keyboard composes it', async () => {
  const { server, text } = await openBook();
  const pasted = new DataTransfer();
  pasted.setData('text/plain', '1. e4 *');
  getSelection()?.collapse(text.querySelectorAll('p')[1]?.firstChild ?? null, 'two'.length);
  text.dispatchEvent(pasteEvent(pasted));
  // The games must have been asked for before the word begins, so that the answer arrives in the
  // middle of it.
  await vi.waitFor(() => expect(server.sent('insert-pgn-fragment')).toHaveLength(1));
  await compose(' ro');
  server.answer('insert-pgn-fragment', { nodes: [{ type: 'paragraph', content: [{ type: 'text', text: 'e4' }] }] });
  await compose(' rook');
  await endWord(' rook');
  // The games were pasted right behind 'two', but the word typed there since stays in one piece,
  // and 'e4' follows it.
  await vi.waitFor(() => expect(text.querySelectorAll('p')[1]?.textContent).toBe('two rooke4'));
});

chromiumTest("a game that a phone's keyboard inserts from its own clipboard is more than text", async () => {
  const { server, text } = await openBook();
  getSelection()?.collapse(text.querySelector('p'));
  // No paste event tells the editor of the game; it has to recognize it in the inserted text and
  // have it converted.
  await endWord('[White "Anna"]\n\n1. e4 *\n');
  await vi.waitFor(() => expect(server.sent('insert-pgn-fragment')).toHaveLength(1));
});
