/*
 * Checks that saving a game's settings or tags doesn't undo what another author changed while the
 * dialog was open. Each test opens the real dialog on a small book, changes the document behind it
 * by a transaction, then fills in the form and saves. The result is read from the editor's state,
 * where both changes must be present.
 */
import { EditorState } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { bookSchema, makeBareNode, makeBlock, makeText } from '../document/book-schema.ts';
import { openBlockSettings } from './block-settings.ts';
import { KeptPlaces } from './kept-places.ts';
import { settingsButtons } from './settings-buttons.ts';
import { rewriteText } from './text-change.ts';

/** Opens the settings of a game. Gives what another author needs to change it meanwhile. */
async function openSettings(pgn: string) {
  // The dialog of the test before may still be closing, and its buttons would match the same
  // queries.
  await vi.waitFor(() => expect(document.querySelector('ov-dialog')).toBeNull());
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'One'));
  const game = makeBlock(bookSchema, 'chess_game', { short_title: 'Old' }, '', pgn);
  const chapter = makeBareNode(bookSchema, 'chapter', title, game);
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  const view = new EditorView(document.body, { state: EditorState.create({ doc, plugins: [settingsButtons()] }) });
  onTestFinished(() => view.destroy());
  // The book opens at 0, the chapter at 1 and the title at 2. "One" makes the title 5 long, so the
  // game is at 7.
  const place = 2 + title.nodeSize;
  const target = view.dom.querySelector('.ov-book-settings-button');
  // Only the target of the event is read, so a bare object will do.
  openBlockSettings({ view, places: new KeptPlaces() }, game, place, { target } as unknown as Event);
  return { view, place };
}

test('who saves the settings of a game leaves those that another author has changed meanwhile', async () => {
  const { view, place } = await openSettings('1.e4 *');
  view.dispatch(view.state.tr.setNodeAttribute(place, 'short_title', 'New'));
  await page.getByText('Enable GTM for game').click();
  await page.getByRole('button', { name: 'Ok' }).click();
  expect(view.state.doc.nodeAt(place)?.attrs).toMatchObject({ gtm: true, short_title: 'New' });
});

test('who saves the tags of a game leaves those that another author has changed meanwhile', async () => {
  const { view } = await openSettings('[Event "Old"]\n\n1.e4 *');
  await page.getByRole('button', { name: 'Tags' }).click();
  // The positions found in this document fit the transaction, because both come from the same
  // state.
  const { doc, tr } = view.state;
  doc.descendants((node, at) => {
    if (node.type.name === 'move_list') rewriteText(tr, at, node.textContent.replace('Old', 'New'));
  });
  view.dispatch(tr);
  await page.getByRole('textbox', { name: 'White', exact: true }).fill('Anna');
  await page.getByRole('button', { name: 'Save' }).click();
  // The tags stand on separate lines, so the dot has to match line breaks too.
  expect(view.state.doc.textContent).toMatch(/\[Event "New"\].*\[White "Anna"\]/s);
});
