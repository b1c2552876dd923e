/*
 * Checks the editor menu in a browser page. Two of the tests build a menu and compare its outline,
 * reduced to plain data, with what the schema should offer. The others mount an editor, move its
 * selection, click menu buttons by their visible names and then look at the document or the page.
 * Where a prompt opens, a test waits for the focus to be in it before it types, because the keys
 * go to whatever has the focus.
 */
import '../../styles/app.css';
import { MenuItem, menuBar } from 'prosemirror-menu';
import { Schema } from 'prosemirror-model';
import { EditorState, NodeSelection, TextSelection } from 'prosemirror-state';
import { tableNodes } from 'prosemirror-tables';
import { EditorView } from 'prosemirror-view';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { commentSchema } from './comment-markdown.ts';
import { formatKeys } from './editor-commands.ts';
import { buildEditorMenu, type EditorMenuOptions } from './editor-menu.ts';

/**
 * The comment schema with table nodes and a font size added, so that the "Size" and "Table" menus
 * come into being. With the comment schema alone, neither is built.
 */
const bookSchema = new Schema({
  nodes: commentSchema.spec.nodes.append(
    tableNodes({ tableGroup: 'block', cellContent: 'block+', cellAttributes: {} }),
  ),
  marks: commentSchema.spec.marks.append({ fontSize: { attrs: { fontSize: {} }, toDOM: () => ['span', 0] } }),
});

/** An editor that holds the paragraph "abcd". */
function openEditor(schema: Schema, options?: EditorMenuOptions) {
  // The editor has to be in the document, since focus and `checkVisibility` mean nothing for a
  // detached element.
  const place = document.body.appendChild(document.createElement('div'));
  // Position 1 is before "a" and 5 is after "d", so selecting 1 to 3 takes "ab".
  const doc = schema.node('doc', null, schema.node('paragraph', null, schema.text('abcd')));
  const plugins = [formatKeys(schema), menuBar({ content: buildEditorMenu(schema, options).fullMenu })];
  const view = new EditorView(place, { state: EditorState.create({ doc, plugins }) });
  // A menu that takes a busy machine 100 ms to open would close at the very click that opens it.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Registered with the test and not called at its end, so that a failed expectation still
  // restores the clock and removes the editor.
  onTestFinished(() => {
    vi.useRealTimers();
    view.destroy();
    place.remove();
  });
  // A name can match the title or the text. The last match wins: "Table" is an entry of the
  // "Insert" menu and also the label of the table menu, which stands later in the bar.
  const button = (name: string) =>
    [...place.querySelectorAll('button')].findLast((one) => [one.title, one.textContent].includes(name));
  return {
    view,
    button,
    select: (from: number, to = from) =>
      view.dispatch(view.state.tr.setSelection(TextSelection.create(view.state.doc, from, to))),
    // If the last name already has a button, its menu is open, and another click on the opener
    // would close it. Then just the last name is clicked.
    press: (...names: string[]) => {
      const isOpen = names.length > 1 && button(names.at(-1) ?? '');
      for (const name of isOpen ? names.slice(-1) : names) button(name)?.click();
    },
    // The pieces of text in the first block, each followed by the attributes of its marks. Text
    // without marks gives `['abcd']`.
    runs: () => view.state.doc.child(0).children.map(({ text, marks }) => [text, ...marks.map(({ attrs }) => attrs)]),
  };
}

/**
 * Looks at `closed`, so a dialog that was closed but is still in the document doesn't count.
 */
const prompt = () => [...document.querySelectorAll<DialogElement>('.ov-editor-prompt')].find(({ closed }) => !closed);
const promptIsReady = () => expect.poll(() => document.activeElement?.localName).toBe('input');

/**
 * Reduces a menu to plain data: a group becomes an array, an item its name, and a dropdown or
 * submenu an object with its label as the key.
 */
function outline(element: object): unknown {
  if (element instanceof MenuItem) {
    const { label, title } = element.spec;
    // The label wins over the title, so the picture item reads "Image" and not "Insert image". The
    // titles of the library's items are functions that need a state, but its content doesn't
    // matter here.
    return label ?? (typeof title === 'function' ? title(EditorState.create({ schema: commentSchema })) : title);
  }
  if (Array.isArray(element)) return element.map(outline);
  const { options, content } = element as { options: { label: string }; content: object[] };
  return { [options.label]: outline(content) };
}

test('the menu offers what the schema can hold', () => {
  expect(outline(buildEditorMenu(commentSchema, { firstHeadingLevel: 2 }).fullMenu)).toEqual([
    ['Toggle strong style', 'Toggle emphasis', 'Add or remove link'],
    [
      { Insert: ['Image', 'Horizontal rule'] },
      { 'Type...': ['Plain', { Heading: ['Level 2', 'Level 3', 'Level 4', 'Level 5', 'Level 6'] }] },
    ],
    ['Undo last change', 'Redo last undone change'],
    [
      ...['Wrap in bullet list', 'Wrap in ordered list', 'Wrap in block quote'],
      ...['Join with above block', 'Lift out of enclosing block', 'Select parent node'],
    ],
  ]);
});

test('an editor can add items and leave some out', () => {
  const own = new MenuItem({ label: 'Own', run() {} });
  // Level 8 is beyond the last offered level, 6, so the "Heading" submenu is missing below. The
  // items for levels 8 to 10 are still returned by name.
  const options = { firstHeadingLevel: 8, noImageInsert: true, extraInsertMenus: [own], extraTopLevelMenus: [[own]] };
  const menu = buildEditorMenu(bookSchema, options);
  // Compares the groups at these indexes alone. Group 3 has the table menu in third place, after
  // the two list items. 12 is the number of font sizes, and 9 that of the table commands.
  expect(outline(menu.fullMenu)).toMatchObject({
    1: [{ Size: { length: 12 } }, { Insert: ['Own', 'Table', 'Horizontal rule'] }, { 'Type...': ['Plain'] }],
    3: { 2: { Table: { length: 9 } } },
    4: ['Own'],
  });
  expect(menu).toHaveProperty('makeHead10');
});

test('a size takes the place of another, in a selection and for the next text', () => {
  const { view, select, press, runs } = openEditor(bookSchema);
  select(1, 3);
  press('Size', '12px');
  // Overlaps the first range at "b", which must end up with size 18 alone.
  select(2, 5);
  press('Size', '18px');
  // A cursor has no text to mark, so the size must be stored for what is inserted next.
  select(5);
  press('Size', '8px');
  view.dispatch(view.state.tr.insertText('e'));
  expect(runs()).toEqual([
    ['a', { fontSize: 12 }],
    ['bcd', { fontSize: 18 }],
    ['e', { fontSize: 8 }],
  ]);
});

test('a table is inserted, and its commands show inside it', () => {
  const { view, select, press, button } = openEditor(bookSchema);
  expect(button('Table')?.checkVisibility()).toBe(false);
  press('Insert', 'Insert table');
  // The table lands before the paragraph. Table, row, cell and paragraph open at 0, 1, 2 and 3, so
  // 4 is inside the first cell. One more row makes 6 cells out of 4.
  select(4);
  press('Table', 'Add row after');
  expect(view.dom.querySelectorAll('td')).toHaveLength(6);
});

test('no entry of a menu is inside another one, where an iPhone would hide it from screen readers', async () => {
  const { button } = openEditor(commentSchema);
  // Lets the microtask run in which a submenu changes the role of its parent.
  await Promise.resolve();
  button('Type...')?.click();
  button('Heading')?.click();
  const entries = page.getByRole('menuitem').elements();
  // Proves that the submenu is open, without which the next check could pass for lack of nested
  // entries.
  expect(entries.map(({ textContent }) => textContent)).toContain('Level 2');
  expect(entries.filter((entry) => entry.querySelector('[role=menuitem]'))).toEqual([]);
});

test('Escape closes an open menu, and leaves the cursor where the next letter belongs', async () => {
  const { view, select, button } = openEditor(commentSchema);
  // Between "b" and "c", so the letter typed after Escape must give "abxcd".
  select(3);
  view.focus();
  button('Insert')?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: 1 })); // keeps the focus, as a mouse does
  await userEvent.keyboard('{Escape}x');
  expect([view.state.doc.textContent, button('Insert')?.ariaExpanded]).toEqual(['abxcd', 'false']);
});

test('a link needs a selection and a web address, and is removed without a question', async () => {
  const { view, select, press, button, runs } = openEditor(commentSchema);
  expect(button('Add or remove link')?.ariaDisabled).toBe('true');
  select(1, 5);
  press('Add or remove link');
  await promptIsReady();
  await userEvent.keyboard('{Enter}');
  expect(prompt()?.textContent).toContain('Required field');
  // Refused as well: the prompt stays open, and the text gets no mark.
  await userEvent.keyboard('javascript:alert(1){Enter}');
  expect(runs()).toEqual([['abcd']]);
  await page.getByRole('textbox', { name: 'Link target' }).fill('example.org');
  await userEvent.keyboard('{Enter}');
  // The address was completed with its scheme. The title field was left alone and gives an empty
  // string.
  expect(runs()).toEqual([['abcd', { href: 'https://example.org', title: '' }]]);
  expect(view.hasFocus()).toBe(true);
  // The link is still selected, so this click removes the mark at once and opens no prompt.
  press('Add or remove link');
  expect([runs(), prompt()]).toEqual([[['abcd']], undefined]);
});

test('a picture takes the selected text as its description, and is asked for with what it has', async () => {
  const { view, select, press } = openEditor(commentSchema);
  select(1, 3);
  press('Insert', 'Image');
  await promptIsReady();
  await userEvent.keyboard('/images/ovlogo-new.svg{Enter}');
  // The picture has replaced "ab" and now stands at position 1. With it selected, the prompt must
  // start from its attributes.
  view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, 1)));
  // Both ways of giving up must leave the picture as it is and selected, because the second round
  // reads the same values again.
  for (const giveUp of [
    () => userEvent.keyboard('{Escape}'),
    () => document.body.dispatchEvent(new Event('pointerdown')),
  ]) {
    press('Insert', 'Image');
    await expect.poll(() => prompt()?.contains(document.activeElement)).toBe(true);
    expect(prompt()?.getFormJSON()).toEqual({ src: '/images/ovlogo-new.svg', alt: 'ab' });
    await giveUp();
    expect(prompt()).toBeUndefined();
  }
});
