import { expect, onTestFinished, test, vi } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { HOUR } from '../../foundation/time/units.ts';
import type { BookViewer } from './book-viewer.ts';
import './book-viewer.ts';

const bookOf = (text: string) => {
  const paragraph = { type: 'paragraph', content: [{ type: 'text', text }] };
  const chapter = { type: 'chapter', content: [{ type: 'chapter_title' }, paragraph] };
  return { docId: 1, bookJson: { type: 'doc', content: [{ type: 'book', content: [chapter] }] }, bookSettings: {} };
};

test('a reader who comes back and reads on keeps the text when a new one arrives late', async () => {
  const server = new ScriptedSocket();
  const viewer = document.body.appendChild(document.createElement('book-viewer')) as BookViewer;
  onTestFinished(() => {
    vi.useRealTimers();
    viewer.destroy();
    viewer.remove();
  });
  await vi.waitFor(() => viewer.loadBookFromId(1)); // throws until the reader is rendered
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
