/*
 * Changes the board's colours, its pieces and a moving option in the settings, then opens the app
 * again with the same service and expects the same choices. It runs once without a user and once
 * with one, so the choices have to survive in both cases. The look of the board is read from
 * computed styles, not from the dialog.
 */
import { expect } from 'vitest';
import { openApp, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

test.for([undefined, 'demo'])(
  'preferences show on the board at once, and again after a restart (user: %s)',
  async (user, { newPhone }) => {
    const page = await newPhone({ viewport: { width: 360, height: 640 } });
    const service = await serve({ tactics: [SMOTHERED] }); // a position without a mark on the first dark square
    const board = page.locator('chess-tactics chess-board');
    // Gives the backgrounds of a dark square and of the white king, in this order; the checks
    // below pick them by index.
    const look = () =>
      board.evaluate((element) =>
        ['.ov-square-dark', '.ov-piece-whiteking'].map(
          (part) => getComputedStyle(element.querySelector(part) as Element).background,
        ),
      );
    const openPreferences = async (resumes = false) => {
      await openApp(page, service, user);
      await new Solver(page, 'tactics').start();
      // The first round leaves its problem unsolved, so the second start offers to resume it.
      if (resumes) await page.getByRole('button', { name: 'Resume', exact: true }).tap();
      await board.locator('.ov-piece-whiteking').waitFor();
      await page.tap('chess-tactics .ov-fab-menu-open-button');
      await page.getByLabel('Board settings', { exact: true }).first().tap();
    };

    await openPreferences();
    const [squares, pieces] = await look();
    await page.getByTitle('Green', { exact: true }).tap();
    await expect.poll(async () => (await look())[0]).not.toBe(squares);
    await page.getByTitle('Alpha').tap();
    await expect.poll(async () => (await look())[1]).not.toBe(pieces);
    const chosen = await look();
    const dialog = page.getByRole('dialog', { name: 'Board Settings' }); // the start dialog may still fade out
    const [above, below] = [await board.boundingBox(), await dialog.boundingBox()];
    // If the board had no box, the sum would be NaN and the comparison would fail rather than pass
    // unnoticed.
    expect(below?.y).toBeGreaterThanOrEqual(Number(above?.y) + Number(above?.height));
    await page.getByRole('tab', { name: 'Moving' }).tap();
    await page.getByText('Confirm moves').tap();
    await page.getByRole('button', { name: 'Ok' }).tap();

    await openPreferences(true);
    await expect.poll(look).toEqual(chosen);
    await page.getByRole('tab', { name: 'Moving' }).tap();
    // This option leaves no trace in the look of the board, so its box is read instead.
    expect(await page.getByLabel('Confirm moves').isChecked()).toBe(true);
  },
);
