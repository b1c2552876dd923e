import { expect, onTestFinished, test, vi } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { RETRY_MS } from '../refusals.ts';
import type { BookEditor } from './book-editor.ts';
import './book-editor.ts';

const title = { type: 'chapter_title', content: [{ type: 'text', text: 'Mates' }] };
const chapter = { type: 'chapter', content: [title, { type: 'paragraph' }] };
const bookJson = { type: 'doc', content: [{ type: 'book', content: [chapter] }] };

test('an author writes on after failures of the service, and all that he has written is sent again', async () => {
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
  getSelection()?.selectAllChildren(text.querySelector('.chaptertitle') as Element);
  document.execCommand('insertText', false, 'Pin');
  const seesSteps = () =>
    vi.waitFor(() => expect(JSON.stringify(server.messages.at(-1))).toMatch(/collab-steps-to-server.*Pin/));
  await seesSteps();
  for (const name of ['collab-steps-to-server', 'edit-book-from-id']) {
    const { length } = server.messages;
    server.tell(`${name}-result`, { errorResult: 'systemDown' });
    await vi.waitFor(() => expect(server.messages.length).toBeGreaterThan(length), { timeout: 2 * RETRY_MS });
  }
  expect(text.isContentEditable).toBe(true);
  server.answer('edit-book-from-id', { docId: 1, docVersion: 1, steps: [] });
  await seesSteps();
});
