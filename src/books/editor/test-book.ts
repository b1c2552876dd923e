import { expect, onTestFinished, vi } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import type { BookEditor } from './book-editor.ts';
import './book-editor.ts';

const paragraph = (text: string) => ({ type: 'paragraph', content: [{ type: 'text', text }] });
const title = { type: 'chapter_title', content: [{ type: 'text', text: 'Mates' }] };
const chapter = { type: 'chapter', content: [title, ...['one', 'two', 'three'].map(paragraph)] };
export const bookJson = { type: 'doc', content: [{ type: 'book', content: [chapter] }] };

/** Opens a small book in the editor. Returns its text, and the server. */
export async function openBook() {
  localStorage.clear(); // an earlier test may have left changes that were never confirmed
  const server = new ScriptedSocket();
  const editor = document.body.appendChild(document.createElement('book-editor')) as BookEditor;
  onTestFinished(() => {
    editor.destroy();
    editor.remove();
  });
  await vi.waitFor(() => editor.loadBookFromId(1)); // throws until the editor is rendered
  await vi.waitFor(() => expect(server.sent('edit-book-from-id')).toHaveLength(1));
  server.answer('edit-book-from-id', { docId: 1, docVersion: 1, bookJson });
  const text = editor.querySelector('.ov-book-editor') as HTMLElement;
  text.focus();
  // Chrome lays out a new page only with this frame. A bold letter that is typed before would go into the chapter's title.
  await nextFrame();
  return { server, text };
}
