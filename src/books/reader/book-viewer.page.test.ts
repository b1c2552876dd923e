import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, trusted } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { pasteEvent } from '../../foundation/page/test-browsers.ts';
import { HOUR } from '../../foundation/time/units.ts';
import { bookSchema, makeBlock } from '../document/book-schema.ts';
import { PasteParser } from '../editor/insert/paste-parser.ts';
import type { BookViewer } from './book-viewer.ts';
import './book-viewer.ts';

const bookOf = (text: string, ...blocks: object[]) => {
  const paragraph = { type: 'paragraph', content: [{ type: 'text', text }] };
  const chapter = { type: 'chapter', content: [{ type: 'chapter_title' }, paragraph, ...blocks] };
  return { docId: 1, bookJson: { type: 'doc', content: [{ type: 'book', content: [chapter] }] }, bookSettings: {} };
};

async function openReader() {
  const server = new ScriptedSocket();
  const viewer = document.body.appendChild(document.createElement('book-viewer')) as BookViewer;
  onTestFinished(() => {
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
  answer('Sent twice');
  expect(text.textContent).toBe('First');
  const comeBack = () => {
    const turn = (hidden: boolean) => {
      Object.defineProperty(document, 'hidden', { configurable: true, value: hidden });
      document.dispatchEvent(new Event('visibilitychange'));
    };
    turn(true);
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + HOUR });
    turn(false);
  };
  comeBack();
  text.dispatchEvent(new WheelEvent('wheel'));
  answer('Second');
  expect(text.textContent).toBe('First');
  comeBack();
  answer('Second');
  expect(text.textContent).toBe('Second');
});

test('a game that is copied from the reader can be pasted into a book with its moves and settings', async () => {
  const { server, viewer } = await openReader();
  const game = makeBlock(bookSchema, 'chess_game', { gtm: true, 'data-uuid': 'a' }, 'Name', '1. e4 { Best } *');
  server.answer('read-book-from-id', bookOf('Text', game.toJSON()));
  await vi.waitFor(() => expect(viewer.querySelector('.ov-move')).not.toBeNull());
  getSelection()?.selectAllChildren(viewer);
  const data = new DataTransfer();
  viewer.dispatchEvent(pasteEvent(data, 'copy'));
  const copied = document.createElement('div');
  fill(copied, trusted(data.getData('text/html')));
  const { content } = new PasteParser(bookSchema).parseSlice(copied);
  const [, text, copy] = content.firstChild?.firstChild?.children ?? [];
  expect(text?.textContent).toBe('Text');
  expect(copy?.textContent).toBe('Name1. e4 { Best } *');
  expect(copy?.attrs).toMatchObject({ gtm: true, 'data-uuid': null });
});
