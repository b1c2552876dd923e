/*
 * Runs the menu's chapter item in a real editor view, with the cursor at the end of different
 * lines, then types on. The resulting pages show at once where the chapter went, how the open one
 * was divided and where the cursor stood.
 */
import type { Node } from 'prosemirror-model';
import { EditorState, TextSelection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test } from 'vitest';
import { type BookNodeName, bookSchema, makeBareNode, makeText } from '../../document/book-schema.ts';
import { insertItems } from './insert-menu.ts';

const line = (type: BookNodeName, text: string) => makeBareNode(bookSchema, type, makeText(bookSchema, text));
const chapter = (title: string, ...texts: string[]) =>
  makeBareNode(bookSchema, 'chapter', line('chapter_title', title), ...texts.map((text) => line('paragraph', text)));
const cover = makeBareNode(bookSchema, 'title_page', line('book_title', 'Tactics'), line('paragraph', 'by us'));
const book = makeBareNode(bookSchema, 'book', cover, chapter('Pins', 'a', 'b'), chapter('Forks', 'c'));

/** The place behind a text. */
function endOf(doc: Node, text: string): number {
  // Stays 0 for a text that isn't there. For "by us", the text node starts at 12 and has size 5,
  // which gives 17.
  let end = 0;
  doc.descendants((node, place) => {
    if (node.text === text) end = place + node.nodeSize;
  });
  return end;
}

// Each page is given as its lines, joined by commas. A new chapter has an empty paragraph, hence
// the comma at its end. Behind "a", the old chapter is divided: title, empty paragraph and the
// moved "b" give "Chapter Title 1,,b".
test.each([
  ['by us', ['Tactics,by us', 'Chapter Title 1,', 'Pins,a,b', 'Forks,c']],
  ['Pins', ['Tactics,by us', 'Pins,a,b', 'Chapter Title 1,', 'Forks,c']],
  ['a', ['Tactics,by us', 'Pins,a', 'Chapter Title 1,,b', 'Forks,c']],
  ['b', ['Tactics,by us', 'Pins,a,b', 'Chapter Title 1,', 'Forks,c']],
  ['c', ['Tactics,by us', 'Pins,a,b', 'Forks,c', 'Chapter Title 1,']],
])('who inserts a chapter behind "%s" goes on with its title', (text, chapters) => {
  const doc = makeBareNode(bookSchema, 'doc', book);
  const selection = TextSelection.create(doc, endOf(doc, text));
  const view = new EditorView(document.createElement('div'), { state: EditorState.create({ doc, selection }) });
  const item = insertItems(bookSchema, { getBookSettings: () => ({}) }).find(({ spec }) => spec.label === 'Chapter');
  item?.spec.run(view.state, view.dispatch, view, new Event('tap'));
  // The text goes to the selection, so " 1" ends up behind the new title only if the cursor was
  // put there.
  view.dispatch(view.state.tr.insertText(' 1'));
  const pages = view.state.doc.firstChild?.children ?? [];
  expect(pages.map((page) => page.children.map(({ textContent }) => textContent).join())).toEqual(chapters);
  view.destroy();
});
