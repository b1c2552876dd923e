/*
 * Checks what is written to a block when its settings or tags are saved, above all while another
 * author changes the same block. A helper builds a book with one block, opens the dialog through
 * the block's own button and returns the view with the block's position. The tests change the
 * document behind the dialog, use the form as a reader of the page would, and look at the
 * resulting attributes, steps or text.
 */
import { EditorState } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { BlockName } from '../../document/block-kinds.ts';
import { bookSchema, makeBareNode, makeBlock, makeText } from '../../document/book-schema.ts';
import { rewriteText } from '../together/rewrite-text.ts';
import { TrackedNodes } from '../tracked-nodes.ts';
import { openBlockSettings } from './block-settings.ts';
import { settingsButtons } from './settings-buttons.ts';

/** Opens the settings of a game or problem. The test can change the block meanwhile, like another author. */
async function openSettings(pgn: string, kind: BlockName = 'chess_game', attributes: object = { short_title: 'Old' }) {
  // Waits until the dialog of the test before is gone, or the queries could find its fields.
  await expect.poll(() => document.querySelector('ov-dialog')).toBeNull();
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'One'));
  const block = makeBlock(bookSchema, kind, { ...attributes }, '', pgn);
  const chapter = makeBareNode(bookSchema, 'chapter', title, block);
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  const view = new EditorView(document.body, { state: EditorState.create({ doc, plugins: [settingsButtons()] }) });
  onTestFinished(() => view.destroy());
  // Skips the opening of the book and of the chapter, then the title: 2 + 5 = 7 for "One".
  const place = 2 + title.nodeSize;
  const target = view.dom.querySelector('.ov-book-settings-button');
  openBlockSettings({ view, nodes: new TrackedNodes() }, block, place, { target } as unknown as Event);
  await expect.poll(() => document.activeElement?.closest('ov-dialog')).toBeTruthy(); // taking it later would interrupt `fill`
  return { view, place };
}

test('who saves the settings of a game leaves those that another author has changed meanwhile', async () => {
  const { view, place } = await openSettings('1.e4 *');
  // The form still holds "Old" as the title. Writing back all its values would undo this change.
  view.dispatch(view.state.tr.setNodeAttribute(place, 'short_title', 'New'));
  await page.getByText('Enable GTM for game').click();
  await page.getByRole('button', { name: 'Ok' }).click();
  expect(view.state.doc.nodeAt(place)?.attrs).toMatchObject({ gtm: true, short_title: 'New' });
});

test('who saves the settings of a game writes none that he has left: another author may be saving them', async () => {
  // Both attributes are set, because the form's preselected choice is also saved where an
  // attribute is null. "white" is shown as "w", and this difference alone must not count as a
  // change.
  const known = { play_as_colour: 'white', 'data-colouronbottom': 'auto' };
  const { view } = await openSettings('1.e4 *', 'chess_game', known);
  const dispatch = vi.spyOn(view, 'dispatch');
  await page.getByText('Enable GTM for game').click();
  await page.getByRole('button', { name: 'Ok' }).click();
  // The lists must be equally long, so a second step would fail the test.
  expect(dispatch.mock.lastCall?.[0].steps).toMatchObject([{ attr: 'gtm', value: true }]);
});

// An empty field gives no number, which is saved as 0. That differs from the 4 at the opening, so
// it is written.
test('a problem whose "Truncate at ply" is cleared is shown whole', async () => {
  const { view, place } = await openSettings('1.e4 *', 'chess_problem', { 'data-truncateply': 4 });
  await page.getByRole('textbox', { name: 'Truncate at ply' }).fill('');
  await page.getByRole('button', { name: 'Ok' }).click();
  expect(view.state.doc.nodeAt(place)?.attrs).toMatchObject({ 'data-truncateply': 0 });
});

test('who saves the tags of a game leaves those that another author has changed meanwhile', async () => {
  const { view } = await openSettings('[Event "Old"]\n[Annotator "Bert"]\n\n1.e4 *');
  await page.getByRole('button', { name: 'Tags' }).click();
  const { doc, tr } = view.state;
  doc.descendants((node, at) => {
    // Changes one tag and removes another. The dialog was opened with both, so saving its old copy
    // would bring the Annotator back.
    if (node.type.name === 'move_list') rewriteText(tr, at, '[Event "New"]\n\n1.e4 *');
  });
  view.dispatch(tr);
  await page.getByRole('textbox', { name: 'White', exact: true }).fill('Anna');
  await page.getByRole('button', { name: 'Save' }).click();
  // The new tag of this user must stand beside the other author's, in the text as it is now.
  expect(view.state.doc.textContent).toMatch(/\[Event "New"\].*\[White "Anna"\]/s);
  expect(view.state.doc.textContent).not.toContain('Annotator');
});
