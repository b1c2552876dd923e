/*
 * Walks one sample game through the move list on a touch screen, from stepping forward to the
 * exported PGN. The steps share one page and build on each other: a variation that is deleted or
 * promoted stays so for the later checks, so their order matters. Expected list texts are written
 * without spaces.
 */
import { readFile } from 'node:fs/promises';
import { expect } from 'vitest';
import { readGame } from '../../src/chess/test-games.ts';
import { openGallery, sees, test } from './journey.ts';
import { fingersOn, middleOf } from './touches.ts';

test('a game is stepped through, folded, edited, analysed and shared', async ({ newPhone }) => {
  // The whole game fits on this screen. If the list scrolled to its current move, that would interrupt a long press.
  const page = await newPhone({ viewport: { width: 360, height: 3600 } });
  // Without the save picker, the export has to arrive as a browser download, which the end of the
  // test waits for.
  await page.addInitScript('window.showSaveFilePicker = undefined');
  await openGallery(page, 'notation');
  const touch = await fingersOn(page);
  const press = (name: string) => page.getByRole('button', { name, exact: true }).first().tap();
  const move = (text: string) => page.locator('.ov-move-move:visible').getByText(text, { exact: true }).first();
  const seesMoves = (text: string | RegExp) => sees(page, '.ov-move-list-container', text);
  const seesCurrent = (text: string) => sees(page, '.ov-current-move', text);
  // A long press: the finger stays down until the menu has appeared, and is lifted before the
  // entry is tapped. Lifting it earlier would make this a plain tap.
  const choose = async (text: string, command: string) => {
    await touch('touchStart', await middleOf(move(text)));
    const entry = page.getByRole('menuitem', { name: command });
    await entry.waitFor();
    await touch('touchEnd');
    await entry.tap();
    await page.waitForSelector('.ov-context-menu', { state: 'hidden' }); // until then it catches taps
  };

  await page.tap('[data-button-name=forward]');
  await seesCurrent('1.e4');
  await move('d4').tap();
  await seesCurrent('3.d4');

  await press('Fold');
  await seesMoves('Bg4?!+3...exd4+3...Nd74.dxe5');
  await press('Expand variation');
  await seesMoves('−3...exd44.Nxd4');
  await press('Fold');

  await choose('Nf6', 'Delete to end of line');
  await seesMoves('4.Nxd4⩲3...Nd7!?');
  // Before this, exd4 is an alternative to Bg4. Afterwards it stands directly behind 3.d4, and Bg4
  // becomes the alternative; the next command swaps them back.
  await choose('exd4', 'Promote variation into parent');
  await seesMoves('3.d4exd43...Bg4?!');
  await choose('Bg4?!', 'Promote variation into parent');
  await press('Insert line');
  await seesMoves('1.e41.c4e52.g31...e5');
  await press('Analysis');
  await seesMoves('b5??Blunder+1.50→+4.20Avoidingtheblunder9...Qc7');

  await press('PGN');
  await page.getByText('Comments', { exact: true }).tap();
  // The wait starts together with the tap, so a quick download can't be missed.
  const [file] = await Promise.all([page.waitForEvent('download'), press('Download')]);
  expect(file.suggestedFilename()).toMatch(/^ov-Guest-Hosts-.*\.pgn$/);
  const { moveList } = readGame(await readFile(await file.path(), 'utf8'));
  // [^{]* lets no brace pass, so a comment left in these stretches would fail the match. $4 is
  // PGN's sign for the blunder that the list showed as ??.
  expect(moveList.toPGN()).toMatch(/^1\.e4 \( 1\.c4 [^{]*b5 \$4 \( 9\.\.\.Qc7 [^{]*Rd8#$/);
});
