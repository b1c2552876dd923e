/*
 * Finds a position in the repertoire by its moves, saves it as a shortcut and disables rare moves
 * in bulk. A new start then shows that both changes last. The helpers open the training view, pick
 * from its menu, and reach the buttons and fields of its dialogs.
 */
import { openApp, sees, serve, startAgain, test } from './journey.ts';

test('a player finds a position again, names it, and puts bad moves aside for good', async ({ page }) => {
  const service = await serve();
  await openApp(page, service, 'demo');
  const launch = async () => {
    await page.locator('.ov-mobile-opening-training-launch').tap();
    await page.waitForSelector('opening-training-ui:not(.ov-hidden)');
  };
  const choose = async (entry: string) => {
    await page.locator('.ov-opening-actions-menu').tap();
    await page.getByText(entry, { exact: true }).tap();
  };
  const press = (name: string) => page.getByRole('button', { name, exact: true }).tap();
  const field = (name: string) => page.locator(`ov-dialog input[name=${name}]`);
  await launch();

  await choose('Find in tree');
  await press('Find moves');
  await page.getByRole('textbox', { name: 'PGN' }).fill('1. d4 d5 2. c4 e6 3. Nc3 Nf6 *');
  await press('Load');
  // The moves lead to the Queen's Gambit Declined, code D35. The same code identifies the position
  // again when the shortcut is followed after the new start.
  await sees(page, '.ov-ot-current-repertoire', "Queen'sGambit");
  await sees(page, '.ov-opening-name-holder', 'D35');

  await choose('New shortcut');
  await field('shortcut_name').fill('Normal Defence');
  await press('Create');

  await choose('Bulk disable');
  await field('minimumExplorerMoves').fill('1');
  await press('Ok');
  await sees(page, '.ov-ot-bulk-disable-dialog', /\d+moveswillbedisabled/);
  // The dialog has announced the number of moves, but nothing is disabled yet: the count stays at
  // 5 until the next button is pressed, and then falls to 1.
  await sees(page, '.ov-ot-numbers', 'Learning:5');
  await press('Disable moves');
  await sees(page, '.ov-ot-numbers', 'Learning:1');

  // From here on, what is seen must come from stored data, not from the state of the old page.
  await startAgain(page);
  await launch();
  await choose('Manage repertoires');
  await page.locator('repertoire-tree').getByText('Normal Defence').tap();
  await sees(page, '.ov-opening-name-holder', 'D35');
  await sees(page, '.ov-ot-numbers', 'Learning:1');
});
