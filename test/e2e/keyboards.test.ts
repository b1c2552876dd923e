/*
 * Runs a table of editing cases against the book editor on three emulated devices and expects the
 * same book from each. The service first receives one fresh copy of the book per device and case,
 * so a case can't spoil the next one. For each case the page moves to its copy, sets the
 * selection, sends the keys one at a time and then reads the document back as text. Page texts are
 * compared as plain strings, which makes the table both the input and the expected output. The
 * devices take turns in one test, each with its own page and Keyboard.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import { chapter, game, list, p, titlePage } from '../../service/books/writing.ts';
import { connect } from '../../service/test-client.ts';
import type { BooksRoot } from '../../src/books/contracts.ts';
import { bookSchema, makeBareNode } from '../../src/books/document/book-schema.ts';
import type { BookEditor } from '../../src/books/editor/book-editor.ts';
import { serve, test } from './journey.ts';
import { DEVICES, type Device, type Key, Keyboard } from './keyboards.ts';

/**
 * A list item that holds a paragraph and a list of its own. Its text content runs together without
 * a separator, which is why the expected page says "ItemInner".
 */
const NESTED = makeBareNode(bookSchema, 'list_item', p('Item'), list('Inner'));
const BOOK = [
  titlePage('Notes', p('Cover')),
  chapter('One', p('First'), game('A game', '1. e4 *'), p('After')),
  chapter('Two', makeBareNode(bookSchema, 'bullet_list', NESTED), p('Second')),
];
/** The editor may wait up to 200 ms for what a phone's browser does at a key. */
const SETTLED_MS = 300;
/**
 * The three pages of the untouched book, as pagesOf writes them. A case that must change nothing
 * on a page uses these constants, and the wait for a freshly opened book compares with them too.
 */
const COVER = 'Notes, Cover';
const ONE = 'One, First, {A game, 1. e4 *}, After';
const TWO = 'Two, ItemInner, Second';

/** What an author selects, from "|" to "|" or only a cursor, and types, and what is in the book then. */
const CASES: [selected: string, keys: (Key | 'x' | 'cut' | 'copy' | 'paste')[], pages: string[]][] = [
  ['Fi|rst', ['Enter', 'x'], [COVER, 'One, Fi, xrst, {A game, 1. e4 *}, After', TWO]],
  ['A| game', ['Enter'], [COVER, ONE, TWO]],
  ['A game|', ['Enter'], [COVER, ONE, TWO]],
  ['It|em', ['Enter', 'x'], [COVER, ONE, 'Two, ItxemInner, Second']],
  ['T|wo', ['Enter'], [COVER, ONE, 'T, wo, ItemInner, Second']],
  ['|A game', ['Backspace'], [COVER, ONE, TWO]],
  ['A game|', ['Backspace'], [COVER, 'One, First, {A gam, 1. e4 *}, After', TWO]],
  ['|After', ['Backspace'], [COVER, ONE, TWO]],
  ['|After', ['Backspace', 'Backspace'], [COVER, 'One, First, After', TWO]],
  ['|After', ['Backspace', 'x'], [COVER, 'One, First, {A game, 1. e4 *}, x, After', TWO]],
  ['|After', ['delete word'], [COVER, ONE, TWO]],
  ['Fir|st', ['delete rest', 'delete rest', 'delete rest'], [COVER, 'One, Fir, After', TWO]],
  ['|One', ['Backspace'], [COVER, ONE, TWO]],
  ['|Two', ['Backspace', 'Backspace'], [COVER, ONE, TWO]],
  ['Two|', ['delete word', 'Backspace'], [COVER, `${ONE}, ItemInner, Second`]],
  ['Co|ver to Fi|rst', ['Backspace'], ['Notes, Co', ', rst, {A game, 1. e4 *}, After', TWO]],
  ['Co|ver to Fi|rst', ['x'], ['Notes, Cox', ', rst, {A game, 1. e4 *}, After', TWO]],
  ['Co|ver to Fi|rst', ['copy', 'paste'], [COVER, 'One, Fi', ', rst, {A game, 1. e4 *}, After', TWO]],
  ['Af|ter to T|wo', ['cut'], [COVER, 'One, First, {A game, 1. e4 *}, Af', 'wo, ItemInner, Second']],
  ['Af|ter to T|wo', ['Backspace'], [COVER, 'One, First, {A game, 1. e4 *}, Af', 'wo, ItemInner, Second']],
  ['Fi|rst to Af|ter', ['Enter'], [COVER, 'One, Fi, ter', TWO]],
  ['|Two to Sec|ond', ['x'], [COVER, ONE, 'x, ond']],
  ['Fi|rst to A| game', ['Backspace'], [COVER, 'One, Fi, { game, 1. e4 *}, After', TWO]],
  ['A| game to Af|ter', ['x'], [COVER, 'One, First, {Ax, 1. e4 *}, ter', TWO]],
  ['Fi|rst to Af|ter', ['Backspace'], [COVER, 'One, Fiter', TWO]],
  ['|Notes to Second|', ['Backspace'], [', ', ', ']],
  ['|Notes to Second|', ['cut', 'paste'], [COVER, ONE, TWO]],
];

/** The pages of the open book. Blocks are in braces. */
const pagesOf = (page: Page) =>
  page.locator('book-editor').evaluate((editor: BookEditor) =>
    editor
      .getDocState()
      ?.child(0)
      .children.map((each) => {
        // The blocks of a page are joined with ", ", so a split paragraph shows as an extra comma:
        // "First" cut after two letters gives "Fi, rst". The braces keep a game's title and moves
        // apart from the paragraphs around it.
        const texts = each.children.map((node) =>
          node.type.name === 'chess_game'
            ? `{${node.children.map((part) => part.textContent).join(', ')}}`
            : node.textContent,
        );
        // The prefix occurs in no expected page, so a page of this type makes the comparison fail
        // even if its text is right.
        return (each.type.name === 'learning_holder' ? 'nowhere: ' : '') + texts.join(', ');
      }),
  );

/** Selects from one marked place to another. Returns the places that the editor has taken over, marked in the same way. */
const select = (page: Page, places: string[]) =>
  page.locator('book-editor').evaluate((editor: BookEditor, marked) => {
    // The bar is only a marker: "Fi|rst" looks for the text node "First" and gives offset 2.
    const [from, to] = marked.map((text) => {
      const texts = document.createTreeWalker(
        editor.querySelector('.ov-book-editor .book') ?? editor,
        NodeFilter.SHOW_TEXT,
      );
      // The whole text node has to match, not a part of it. The walker stops at the first match,
      // so the texts that the cases mark must be distinct within the book.
      while (texts.nextNode()) if (texts.currentNode.textContent === text.replace('|', '')) break;
      return [texts.currentNode, text.indexOf('|')] as const;
    });
    // The focus comes first, then the DOM selection, so that the selection is made in an editor
    // that is already active.
    editor.querySelector<HTMLElement>('.ov-book-editor')?.focus();
    if (from && to) getSelection()?.setBaseAndExtent(...from, ...to);
    // Reads the selection from the editor's own state and not from the DOM. The editor may take
    // over a DOM selection a little later, so the caller repeats the whole step until both agree.
    const { selection } = editor.getDocJson() as unknown as { selection: { anchor: number; head: number } };
    // Turns each document position back into marked text: offset 2 in the parent "First" gives
    // "Fi|rst". The result can then be compared directly with what was asked for.
    return [selection.anchor, selection.head].map((position) => {
      const place = editor.getDocState()?.resolve(position);
      const text = place?.parent.textContent ?? '';
      return `${text.slice(0, place?.parentOffset)}|${text.slice(place?.parentOffset)}`;
    });
  }, places);

test('keys leave the same book on a phone as on a desktop, with all its pages and games', async ({ newPhone }) => {
  const service = await serve();
  const owner = await connect(service, 'anna');
  const doc = bookSchema.node('doc', null, bookSchema.node('book', null, BOOK)).toJSON();
  const devices = Object.keys(DEVICES) as Device[];
  // Holds the books of each device in the order of CASES. Promise.all keeps that order whatever
  // the order of the answers, so index i is the book for case i.
  const books = new Map<Device, { docId: number }[]>();
  for (const device of devices) {
    const create = () => owner.sendQueuedPromise<{ docId: number }>({ title: 'Notes', doc }, 'create-book');
    books.set(device, await Promise.all(CASES.map(create)));
  }
  owner.close();

  const tryAll = async (device: Device) => {
    const page = await newPhone({ ...DEVICES[device], permissions: ['clipboard-read', 'clipboard-write'] });
    // The keyboard has to exist before the first page load, because on the iPhone it adds a script
    // that must run ahead of the app's own.
    const keyboard = await Keyboard.of(page, device);
    await page.goto(await service.signInLink('anna'));
    await page.goto(`${service.url}/chess-books/notes/edit/${books.get(device)?.[0]?.docId}`);
    await page.waitForSelector('.ov-book-editor');
    const results: string[] = [];
    for (const [i, [selected, keys]] of CASES.entries()) {
      const path = `/notes/edit/${books.get(device)?.[i]?.docId}`;
      // Moves through the app's router instead of loading the page anew, so one running app goes
      // through the whole table.
      await page.evaluate((to) => document.querySelector<BooksRoot>('chess-books')?.getRouter().push(to), path);
      await expect.poll(() => pagesOf(page)).toEqual([COVER, ONE, TWO]);
      // Without " to " the second place defaults to the first, so "|After" becomes a cursor, while
      // "Co|ver to Fi|rst" becomes a selection across two pages.
      const [from = '', to = from] = selected.split(' to ');
      await expect.poll(() => select(page, [from, to])).toEqual([from, to]);
      // Waits after each key and not only after the last, because a second Backspace has to meet
      // the state that the first one left behind.
      for (const key of keys) {
        if (key === 'x') await keyboard.type(key);
        else if (key === 'cut' || key === 'copy') await page.evaluate((command) => document.execCommand(command), key);
        else if (key === 'paste') await page.keyboard.press('Control+v');
        else await keyboard.press(key);
        // In the page, whose timers keep their order on a busy machine: by then, the editor's have fired.
        await page.evaluate((ms) => new Promise((done) => setTimeout(done, ms)), SETTLED_MS);
      }
      // Puts the case in front of its outcome, so a difference in the final comparison names the
      // selection and keys that caused it. The keys are joined by commas, as in "Fi|rst: Enter,x →
      // Notes, Cover | One, Fi, xrst, …".
      results.push(`${selected}: ${keys} → ${(await pagesOf(page))?.join(' | ')}`);
    }
    return results;
  };
  const expected = CASES.map(([selected, keys, pages]) => `${selected}: ${keys} → ${pages.join(' | ')}`);
  // One after the other, because they share the clipboard.
  for (const device of devices) expect(await tryAll(device), device).toEqual(expected);
});
