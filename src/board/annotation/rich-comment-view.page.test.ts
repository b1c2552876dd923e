/*
 * Tests how the formatted comment editor handles browser input that reaches it in an awkward
 * order: text composed over a selection, and a paste that comes before news of the cursor. Each
 * test opens a one-line comment, sets the page's selection by hand and compares the resulting
 * line.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { chromiumTest, compose, pasteEvent } from '../../foundation/page/test-browsers.ts';
import { RichCommentView } from './rich-comment-view.ts';

/** Opens a comment, and returns its only line. */
function open(comment: string): Element {
  const place = document.body.appendChild(document.createElement('div'));
  const view = new RichCommentView(place, comment, () => {});
  onTestFinished(() => {
    view.destroy();
    place.remove();
  });
  view.focus();
  return place.querySelector('p') as Element;
}

function select(from: Node | null, start: number, to: Node | null, end: number): void {
  getSelection()?.setBaseAndExtent(from as Node, start, to as Node, end);
  document.dispatchEvent(new Event('selectionchange')); // the browser's own one comes only with the next frame
}

chromiumTest('a word that is typed over bold letters and others stands there once', async () => {
  const line = open('**th**ree');
  // The line is a bold "th" followed by "ree", so this selects "thre" across both nodes and leaves
  // only "e".
  select(line.firstChild, 0, line.lastChild, 're'.length);
  await compose('m');
  await compose('mat');
  await vi.waitFor(() => expect(line.innerHTML).toBe('<strong>mat</strong>e'));
});

test('a middle click pastes the selected text where the click was, and not over the selection', () => {
  const line = open('one two');
  select(line.firstChild, 0, line.firstChild, 'one'.length);
  const data = new DataTransfer();
  data.setData('text/plain', 'one');
  // Not done with `select`, which would announce the new cursor. Pasting over the old selection
  // would replace "one" with itself and leave "one two".
  getSelection()?.collapse(line.firstChild, 'one two'.length);
  line.dispatchEvent(pasteEvent(data)); // on Linux, before the next "selectionchange"
  expect(line.textContent).toBe('one twoone');
});
