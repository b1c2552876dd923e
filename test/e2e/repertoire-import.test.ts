/*
 * Imports a PGN file while the connection is cut, starts the app again and looks for the new moves
 * and their comment. The count of unseen moves serves as the measure: 66 before the import, 69
 * after it and after the new start.
 */
import { Connection } from './connection.ts';
import { openApp, playMove, sees, serve, startAgain, test } from './journey.ts';

const BOARD = '.ov-ot-chess-board';
/** A file as older programs write it: in windows-1252, with commands in the comments, and with nested variations. */
const FILE = Buffer.from(
  `[White "Müller"]\r\n[Black "García"]\r\n\r\n1.e4 {[%clk 0:10:00][%cal Ge4e5] Schöner Zug} b6 2.d4 Bb7 (2...e6 3.Nf3 (3.c4 $5 Bb7)) 3.Bd3 ± 1-0\r\n`,
  'latin1',
);

test('games that are imported without a connection are there at the next start, with their comments', async ({
  page,
}) => {
  const service = await serve();
  const connection = await Connection.of(page);
  const launch = async () => {
    await page.locator('.ov-mobile-opening-training-launch').tap();
    await page.waitForSelector('opening-training-ui:not(.ov-hidden)');
  };
  await openApp(page, service, 'demo');
  await launch();
  await sees(page, '.ov-ot-numbers', 'Unseen:66');
  // The connection isn't touched again in this test, so the import has to work from what the page
  // already holds.
  await connection.cut();
  await page.tap('.ov-opening-actions-menu');
  await page.getByText('Import PGN', { exact: true }).tap();
  // The wait begins before the tap, since the chooser opens at once.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Select file' }).tap();
  await (await chooser).setFiles({ name: 'games.pgn', mimeType: 'application/x-chess-pgn', buffer: FILE });
  await sees(page, '.ov-ot-numbers', 'Unseen:69');

  await startAgain(page);
  await launch();
  await sees(page, '.ov-ot-numbers', 'Unseen:69');
  await playMove(page, BOARD, 'e2e4');
  // The file holds ö as a single byte, which isn't valid UTF-8. The words match only if the older
  // encoding was recognised.
  await page.locator('text=Schöner Zug >> visible=true').waitFor();
});
