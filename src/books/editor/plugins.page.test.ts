/*
 * Drives real editors that have the full set of editor plugins, with keys, input events, the mouse
 * and a composition like that of a phone's keyboard. The tests build small books, select something
 * or click, send the input, and mostly compare the string form of the document with what has to be
 * left. keepWhole stands between a transaction and the state: it is called directly in one test,
 * and from dispatchTransaction in another.
 */
import { GapCursor } from 'prosemirror-gapcursor';
import type { Node } from 'prosemirror-model';
import { EditorState, NodeSelection, TextSelection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test } from 'vitest';
import { cdp, userEvent } from 'vitest/browser';
import { chromiumTest } from '../../foundation/page/test-browsers.ts';
import { type BookNodeName, bookSchema, makeBareNode, makeBlock, makeNode, makeText } from '../document/book-schema.ts';
import '../moves/book-move-list.ts';
import { keepWhole } from './blocks/whole-blocks.ts';
import { buildEditorPlugins } from './plugins.ts';

const node = (type: BookNodeName, ...content: Node[]) => makeBareNode(bookSchema, type, ...content);
const text = (value: string) => makeText(bookSchema, value);

/**
 * Written as a node's toString gives it, so that it can be found within the string of a whole
 * document.
 */
const GAME = 'chess_game(game_title("Name"), move_list_block(move_list("1. e4 *")))';
const LIST = 'bullet_list(list_item(paragraph("Item")))';
/**
 * The brackets of the chapter and the book are left open, so a result is compared only up to its
 * last node.
 */
const REST = `${LIST}, paragraph`;

test.each<[key: string, selected: BookNodeName, result: string]>([
  ['Shift-Enter', 'chess_game', `book(chapter(chapter_title("One"), ${GAME}, paragraph, ${REST}`],
  ['Control-_', 'chapter_title', `book(chapter(chapter_title("One"), ${GAME}, ${REST}`],
  ['Alt-ArrowUp', 'paragraph', `book(chapter(chapter_title("One"), ${GAME}, ${REST}`],
  ['x', 'bullet_list', `book(chapter(chapter_title("One"), ${GAME}, ${LIST}, paragraph("x"), paragraph`],
  ['x', 'chapter', `book(chapter(chapter_title("One"), ${GAME}, ${REST}, paragraph("x")`],
])('%s loses nothing if a %s is selected', (name, selected, result) => {
  const list = node('bullet_list', node('list_item', node('paragraph', text('Item'))));
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const chapter = node('chapter', node('chapter_title', text('One')), game, list, node('paragraph'));
  const doc = node('doc', node('book', chapter));
  let place = 0;
  doc.descendants(({ type }, at) => {
    // The last match wins. For `paragraph` that is the empty one at the end of the chapter, not
    // the one in the list item.
    if (type.name === selected) place = at;
  });
  // A title or paragraph gets a cursor at its start, one place further in. The other nodes are
  // selected as a whole.
  const isText = /title|paragraph/.test(selected);
  const selection = isText ? TextSelection.create(doc, place + 1) : NodeSelection.create(doc, place);
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  const view = new EditorView(document.createElement('div'), {
    state: EditorState.create({ doc, selection, plugins }),
  });
  // Reversed, the key comes first, with or without a modifier: "Control-_" gives "_" and
  // "Control", which sets ctrlKey, while "x" leaves the modifier undefined and sets no key that
  // the event knows.
  const [key = '', modifier] = name.split('-').reverse();
  const isPressed = view.someProp('handleKeyDown', (handle) =>
    handle(
      view,
      new KeyboardEvent('keydown', { key, [`${modifier === 'Control' ? 'ctrl' : modifier?.toLowerCase()}Key`]: true }),
    ),
  );
  // As in a browser, a keypress follows only if no plugin has handled the keydown. The character
  // code 120 is "x".
  if (!isPressed && key === 'x') view.dom.dispatchEvent(new KeyboardEvent('keypress', { charCode: 120 }));
  expect(view.state.doc.toString()).toContain(result);
  view.destroy();
});

test("a phone's Backspace between two games deletes nothing of the first one", () => {
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const doc = node('doc', node('book', node('chapter', node('chapter_title', text('One')), game, game)));
  // The title begins at 2, after the openings of book and chapter, and takes 5 places: three
  // letters and its two ends. So 7 is before the first game, and its size leads to the gap between
  // the two.
  const selection = new GapCursor(doc.resolve(2 + 5 + game.nodeSize));
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  const view = new EditorView(null, { state: EditorState.create({ doc, selection, plugins }) });
  view.dom.dispatchEvent(new InputEvent('beforeinput', { inputType: 'deleteContentBackward' }));
  // The first game begins at 7, its title at 8 and the name at 9, so this would delete the "a" of
  // "Name". Undefined means that the change is dropped.
  expect(keepWhole(view, view.state.tr.delete(10, 11))).toBeUndefined();
  expect(view.state.selection).toMatchObject({ node: game });
  view.destroy();
});

test('Enter behind a game that ends a quote in a list begins a paragraph there', () => {
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const quote = node('blockquote', game);
  const list = node('bullet_list', node('list_item', node('paragraph'), quote));
  const doc = node('doc', node('book', node('chapter', node('chapter_title', text('One')), list)));
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  // From 7, behind the title, one step goes into the list and one into its item, two pass the
  // empty paragraph, and one goes into the quote: the game begins at 12.
  const selection = new GapCursor(doc.resolve(2 + 5 + 1 + 1 + 2 + 1 + game.nodeSize));
  const view = new EditorView(null, { state: EditorState.create({ doc, selection, plugins }) });
  view.someProp('handleKeyDown', (handle) => handle(view, new KeyboardEvent('keydown', { key: 'Enter' })));
  expect(view.state.doc.toString()).toContain(`list_item(paragraph, blockquote(${GAME}, paragraph))`);
  view.destroy();
});

test('a selection that is drawn down below a game at the end of the book contains the game', async () => {
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const line = node('paragraph', text('Text'));
  const doc = node('doc', node('book', node('chapter', node('chapter_title', text('One')), line, game)));
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  const view = new EditorView(document.body, {
    state: EditorState.create({ doc, plugins }),
    // For a refused change, an empty transaction is applied instead, so the document stays as it
    // is and the view is still updated.
    dispatchTransaction: (change) => view.updateState(view.state.apply(keepWhole(view, change) ?? view.state.tr)),
  });
  const { height } = view.dom.getBoundingClientRect();
  // The drag begins within the word and ends in the editor's last row of pixels, below the game.
  await userEvent.dragAndDrop(view.dom.querySelector('p') as Element, view.dom, {
    sourcePosition: { x: 15, y: 5 },
    targetPosition: { x: 20, y: height - 1 },
  });
  await userEvent.keyboard('{Backspace}');
  // The "xt" behind the starting point and the whole game were selected, so one Backspace removes
  // both.
  expect(view.state.doc.toString()).toBe('doc(book(chapter(chapter_title("One"), paragraph("Te"))))');
  view.destroy();
});

const MOVES = makeNode(bookSchema, 'move_list', null, text('1. e4 *'));
chromiumTest.each([
  ['the end of a link', [makeText(bookSchema, 'see here', 'link')], 4, 'see the'],
  ['moves', [MOVES], 0, 'the'],
  ['words and moves', [text('see here'), MOVES], 4, 'see the'],
])("a phone's keyboard writes a word once in place of %s", async (_, replaced, start, result) => {
  const line = node('paragraph', ...replaced, text('!'));
  const doc = node('doc', node('book', node('chapter', node('chapter_title'), line)));
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  // The empty title takes 2 to 4, so the line's content begins at 5. The end is one place before
  // the end of that content, which leaves out the "!". For "see here!" this selects 9 to 13, the
  // word "here".
  const selection = TextSelection.create(doc, 5 + start, 4 + line.content.size);
  const view = new EditorView(document.body, { state: EditorState.create({ doc, selection, plugins }) });
  view.focus();
  // Each composition replaces the one before it, as when a word grows while it is typed. A letter
  // that was kept from an earlier round would show up in the text.
  for (const word of ['t', 'th', 'the']) {
    await cdp().send('Input.imeSetComposition', { text: word, selectionStart: word.length, selectionEnd: word.length });
  }
  // The editor reads composed text from the page with some delay, so the result is awaited.
  await expect.poll(() => view.state.doc.textContent).toBe(`${result}!`);
  view.destroy();
});

test('what is typed after a click below the last game stands there, not in its title', async () => {
  const game = makeBlock(bookSchema, 'chess_game', null, 'Name', '1. e4 *');
  const doc = node('doc', node('book', node('chapter', node('chapter_title', text('One')), game)));
  const plugins = buildEditorPlugins({ schema: bookSchema, book: { getBookSettings: () => ({}) } as never });
  const view = new EditorView(document.body, { state: EditorState.create({ doc, plugins }) });
  // Makes room below the game, so that a click 50px above the lower edge hits the editor itself
  // and none of its blocks.
  view.dom.style.paddingBottom = '100px';
  await userEvent.click(view.dom, { position: { x: 50, y: view.dom.offsetHeight - 50 } });
  await userEvent.keyboard('x');
  expect(view.state.doc.toString()).toContain(`${GAME}, paragraph("x")`);
  view.destroy();
});
