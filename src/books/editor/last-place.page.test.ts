/*
 * Runs goToLastPlace in a real editor with a picture above the last line, and checks by
 * coordinates that a picture's load event brings the line back into view, and that a pointerdown
 * ends this.
 */
import { EditorState, Selection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, onTestFinished, test } from 'vitest';
import { bookSchema, makeBareNode, makeText } from '../document/book-schema.ts';
import { goToLastPlace, keepLastPlace } from './last-place.ts';

test('the line where an author last wrote stays in sight while pictures arrive, until the author does something', () => {
  const picture = makeBareNode(bookSchema, 'paragraph', makeBareNode(bookSchema, 'image'));
  const line = makeBareNode(bookSchema, 'paragraph', makeText(bookSchema, 'Last words'));
  const chapter = makeBareNode(bookSchema, 'chapter', makeBareNode(bookSchema, 'chapter_title'), picture, line);
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  const state = EditorState.create({ doc, selection: Selection.atEnd(doc) });
  const view = new EditorView(document.body, { state });
  // With 300px and its own scrolling, a picture of 1000px is enough to push the line out of sight.
  view.dom.style.cssText = 'height: 300px; overflow: auto';
  onTestFinished(() => {
    view.destroy();
    localStorage.clear();
  });
  keepLastPlace(view, 1);
  goToLastPlace(view, 1);
  const image = view.dom.querySelector('img:not(.ProseMirror-separator)') as HTMLElement;
  const isSeenWith = (height: string) => {
    image.style.height = height;
    // Load events don't bubble. This one reaches the editor's listener because that one captures.
    image.dispatchEvent(new Event('load'));
    const { top } = view.coordsAtPos(view.state.selection.head);
    return top < view.dom.getBoundingClientRect().bottom;
  };
  expect(isSeenWith('1000px')).toBe(true);
  // From the top, the line lies about 2000px down unless `show` runs again, so the last check
  // depends on the listener alone.
  view.dom.scrollTop = 0;
  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(isSeenWith('2000px')).toBe(false);
});
