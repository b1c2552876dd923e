/*
 * Annotates a move with touch, text and symbols, then checks that the PGN made from it brings back
 * the same game. The first test works in the gallery: it downloads the PGN, reloads the page,
 * pastes the text and compares both the move list and a second download. The other runs the app in
 * portrait and landscape and measures where the annotation dialog lies, with and without a
 * keyboard.
 */
import { readFile } from 'node:fs/promises';
import { expect } from 'vitest';
import { goTo, openApp, openGallery, playMove, sees, serve, showKeyboard, test } from './journey.ts';
import { fingersOn, middleOf } from './touches.ts';

test('a game is annotated, shared, opened again and found the same', async ({ newPhone }) => {
  const page = await newPhone({ viewport: { width: 390, height: 1200 } });
  // Without the picker the page has to save by an ordinary download, which is the event that share
  // waits for.
  await page.addInitScript('window.showSaveFilePicker = undefined');
  await openGallery(page, 'annotation');
  const touch = await fingersOn(page);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  const field = (name: string) => page.getByRole('textbox', { name });
  const square = (name: string) => middleOf(page.locator(`[data-square-id=${name}]`));
  const choose = async (name: string) => {
    await page.tap('fab-menu');
    await page.tap(`.ov-board-action-${name}`);
  };
  const close = async (button = 'Ok') => {
    await press(button);
    await page.waitForSelector('ov-dialog', { state: 'detached' });
  };
  const share = async () => {
    await choose('showPgn');
    // The wait starts before the press, as a download that begins earlier would be missed.
    const [file] = await Promise.all([page.waitForEvent('download'), press('Download')]);
    await close();
    return readFile(await file.path(), 'utf8');
  };

  await playMove(page, 'pgn-viewer', 'c7c5');
  await touch('touchStart', await square('b4'));
  // The finger has to rest until its square is coloured. Moving it only then draws an arrow from
  // b4 to d4.
  await page.waitForSelector('[data-square-id=b4][class*=ov-colour-square]');
  await touch('touchMove', await square('d4'));
  await touch('touchEnd');
  await choose('saveMarks');

  await choose('annotate');
  await field('Comment').fill('Sharper {by far}.');
  await page.getByText('Before move').tap();
  await page.getByText('WYSIWYG').tap();
  await field('Comment').tap();
  await page.getByTitle('Toggle strong style').tap();
  await page.keyboard.type('Or');
  await page.getByRole('tab', { name: 'Symbols' }).tap();
  await press('Speculative Move');
  await close();
  await sees(page, '.ov-variation', 'Or1...c5!?Sharper{byfar}.');

  const shown = await page.innerText('move-list');
  const pgn = await share();
  // A closing brace would end a PGN comment early, so the typed one is stored as %@%. The symbol
  // !? becomes $5, the strong text gets asterisks, and the green arrow becomes Gb4d4.
  expect(pgn).toContain('( { **Or** } 1...c5 $5 { Sharper {by far%@%. } {[%cal Gb4d4]} )');

  // The reload drops the game, so what shows afterwards can only come from the pasted text.
  await page.reload();
  await press('Open PGN');
  await field('Text to open').fill(pgn);
  await close('Open');
  expect(await page.innerText('move-list')).toBe(shown);
  expect(await share()).toBe(pgn);
});

test.for([
  [360, 640],
  [844, 390],
] as const)(
  'at %i by %i a move is annotated beside its board, and above the keyboard',
  async ([width, height], { newPhone }) => {
    const page = await newPhone({ viewport: { width, height } });
    await openApp(page, await serve());
    await goTo(page, '/analysis-board');
    await playMove(page, 'analysis-board', 'e2e4');
    await page.tap('analysis-board .ov-fab-menu-open-button');
    await page.tap('analysis-board .ov-board-action-annotate');
    const board = await page.locator('analysis-board chess-board').boundingBox();
    const dialog = await page.getByRole('dialog', { name: 'Annotations' }).boundingBox();
    if (!board || !dialog) throw new Error('one of them is gone');
    // Either is enough: the dialog may start right of the board or below it, but must not overlap
    // it.
    expect(dialog.x >= board.x + board.width || dialog.y >= board.y + board.height).toBe(true);

    // Above the phone's keyboard, the dialog covers the board.
    const field = page.getByRole('textbox', { name: 'Comment' });
    await field.tap();
    // The keyboard takes 200 px, which leaves 440 of 640 in portrait and 190 of 390 in landscape.
    const aboveKeyboard = height - 200;
    await showKeyboard(page, aboveKeyboard);
    const text = await field.boundingBox();
    if (!text) throw new Error('the field is gone');
    expect(text.x + text.width).toBeLessThanOrEqual(width);
    expect(text.y + text.height).toBeLessThanOrEqual(aboveKeyboard);
  },
);
