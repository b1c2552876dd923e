/*
 * Runs the `book-viewer` element against a scripted service and checks which text it shows and
 * what a copy puts on the clipboard. Each test starts with `openReader`, which has already asked
 * for book 1, and then sends the answers itself. The tests for copying wait until the moves are
 * drawn, select a part of the page, and read both clipboard formats with `copySelection`. Other
 * programs must get the moves as shown, our editor must get them whole.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, trusted } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { pasteEvent } from '../../foundation/page/test-browsers.ts';
import { HOUR } from '../../foundation/time/units.ts';
import { bookSchema, makeBareNode, makeBlock, makeNode, makeText } from '../document/book-schema.ts';
import { PasteParser } from '../editor/insert/paste-parser.ts';
import type { BookMoveList } from '../moves/book-move-list.ts';
import type { BookViewer } from './book-viewer.ts';
import './book-viewer.ts';

const bookOf = (text: string, ...blocks: object[]) => {
  const paragraph = { type: 'paragraph', content: [{ type: 'text', text }] };
  // The chapter's title stays empty, so without further blocks the reader's text content is
  // exactly `text`.
  const chapter = { type: 'chapter', content: [{ type: 'chapter_title' }, paragraph, ...blocks] };
  return { docId: 1, bookJson: { type: 'doc', content: [{ type: 'book', content: [chapter] }] }, bookSettings: {} };
};

async function openReader() {
  const server = new ScriptedSocket();
  const viewer = document.body.appendChild(document.createElement('book-viewer')) as BookViewer;
  onTestFinished(() => {
    // One test sets the clock forward, and the next must not inherit that.
    vi.useRealTimers();
    viewer.destroy();
    viewer.remove();
  });
  await vi.waitFor(() => viewer.loadBookFromId(1)); // throws until the reader is rendered
  return { server, viewer };
}

test('a reader who comes back and reads on keeps the text when a new one arrives late', async () => {
  const { server, viewer } = await openReader();
  const answer = (text: string) => server.answer('read-book-from-id', bookOf(text));
  const text = viewer.querySelector('.ov-book-render') as HTMLElement;
  answer('First');
  // Nothing was asked for in between, so this answer must not replace the first.
  answer('Sent twice');
  expect(text.textContent).toBe('First');
  const comeBack = () => {
    const turn = (hidden: boolean) => {
      // An own property of `document` hides the browser's getter. It has to be configurable,
      // because each turn defines it again.
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
      document.dispatchEvent(new Event('visibilitychange'));
    };
    turn(true);
    // Only `Date` is replaced, so real timers go on. An hour exceeds the five minutes after which
    // `afterAbsence` renews. The second call adds its hour to the clock that is already shifted,
    // so that absence is just as long.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR });
    turn(false);
  };
  comeBack();
  // The reader scrolls before the new text has come, so the text must stay.
  text.dispatchEvent(new WheelEvent('wheel'));
  answer('Second');
  expect(text.textContent).toBe('First');
  comeBack();
  answer('Second');
  expect(text.textContent).toBe('Second');
});

test('a reader who goes on to another book is not told that the first one was refused', async () => {
  const { server, viewer } = await openReader();
  viewer.loadBookFromId(2);
  server.tell('read-book-from-id-result', { errorResult: 'noAccess', docId: 1 });
  // `docId` has to follow the spread, or the 1 from `bookOf` would win.
  server.answer('read-book-from-id', { ...bookOf('Second'), docId: 2 });
  expect(viewer.querySelector('.ov-book-render')?.textContent).toBe('Second');
});

/** Copies the selection. Returns what other programs get, and what our editor reads. */
function copySelection(viewer: BookViewer) {
  const data = new DataTransfer();
  viewer.dispatchEvent(pasteEvent(data, 'copy'));
  const copied = document.createElement('div');
  fill(copied, trusted(data.getData('text/html')));
  // Joins both formats, so that one check covers them. Text content leaves out attributes, in
  // which the whole moves may stand.
  const shown = `${copied.textContent} ${data.getData('text/plain')}`;
  const { content } = new PasteParser(bookSchema).parseSlice(copied);
  return { shown, blocks: content.firstChild?.firstChild?.children ?? [] };
}

test('a game that is copied from the reader can be pasted into a book with its moves and settings', async () => {
  const { server, viewer } = await openReader();
  const game = makeBlock(bookSchema, 'chess_game', { gtm: true, 'data-uuid': 'a' }, 'Name', '1. e4 { Best } *');
  server.answer('read-book-from-id', bookOf('Text', game.toJSON()));
  await vi.waitFor(() => expect(viewer.querySelector('.ov-move')).not.toBeNull());
  const [title, move] = ['h4', '.ov-move'].map((selector) => viewer.querySelector(selector) as Element);
  // The selection ends inside the first move, yet the copy must hold the whole game with its
  // comment.
  getSelection()?.setBaseAndExtent(title as Element, 0, move as Element, 1);
  const [copy] = copySelection(viewer).blocks;
  expect(copy?.textContent).toBe('Name1. e4 { Best } *');
  // The setting survives the copy, the block's id does not.
  expect(copy?.attrs).toMatchObject({ gtm: true, 'data-uuid': null });
});

test('who copies a problem from the reader sees its solution only if the reader shows it', async () => {
  const { server, viewer } = await openReader();
  const problem = makeBlock(
    bookSchema,
    'chess_problem',
    null,
    'Mate',
    '[FEN "k7/8/1K6/8/8/8/8/7R w - - 0 1"]\n\n1. Rh8# *',
  );
  server.answer('read-book-from-id', bookOf('Text', problem.toJSON()));
  await vi.waitFor(() => expect(viewer.querySelector('.ov-move')).not.toBeNull());
  getSelection()?.selectAllChildren(viewer);
  const { shown, blocks } = copySelection(viewer);
  expect(shown).toContain('k7/8/1K6');
  expect(shown).not.toContain('Rh8');
  // The hidden solution still reaches our editor, through the attribute that `writeAsShown` sets.
  expect(blocks.at(-1)?.textContent).toBe(problem.textContent);
  viewer.querySelector<BookMoveList>('book-move-list')?.showMoves();
  expect(copySelection(viewer).shown).toContain('Rh8');
});

test('a sentence that is copied from the reader has its moves as they read there', async () => {
  const { server, viewer } = await openReader();
  const moves = makeNode(
    bookSchema,
    'move_list',
    null,
    makeText(bookSchema, '[FEN "k7/8/1K6/8/8/8/8/7R w - - 0 1"]\n\n1. Rh8# $1 *'),
  );
  const sentence = makeBareNode(
    bookSchema,
    'paragraph',
    makeText(bookSchema, 'So '),
    moves,
    makeText(bookSchema, ' wins.'),
  );
  server.answer('read-book-from-id', bookOf('Text', sentence.toJSON()));
  await vi.waitFor(() => expect(viewer.querySelector('.ov-move')).not.toBeNull());
  getSelection()?.selectAllChildren(viewer);
  const { shown, blocks } = copySelection(viewer);
  // The tag with the position is dropped, and `$1` is written as `!`.
  expect(shown.match(/So 1\.Rh8#! wins\./g)).toHaveLength(2); // with and without markup
  expect(blocks.at(-1)?.textContent).toBe(sentence.textContent);
});
