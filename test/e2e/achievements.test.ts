/*
 * Solves five problems in a row as one user and checks the badge notices and the streak that
 * follow. The service holds twenty copies of one problem, so the same two moves solve each of
 * them.
 */
import { expect } from 'vitest';
import { openApp, sees, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';

test('a user earns badges that keep out of his way, and a streak', async ({ page }) => {
  const solver = new Solver(page, 'tactics');
  const solve = async () => {
    for (const move of ['b3g8', 'h6f7']) {
      await solver.ready();
      // Checked before both moves of a problem: a notice may show after a solve, but not while the
      // user still has to move.
      expect(await page.locator('.ov-notice').count()).toBe(0);
      await solver.play(move);
    }
    await solver.seesResult(/^check/);
  };
  await openApp(page, await serve({ tactics: Array(20).fill(SMOTHERED) }), 'demo');
  await sees(page, 'achievement-streak', /^0$/);
  await solver.start();
  await solve();
  await sees(page, '.ov-notice', 'FirstproblemYouhavesolvedyourfirstproblem.10Points');
  expect(await page.locator('.ov-notice .badge-outline').getAttribute('fill')).toMatch(/^#/);
  await page.tap('.ov-notice');
  // One problem is solved already and done runs from 1 to 4, so the last solve is the fifth in a
  // row.
  for (let done = 1; done < 5; done++) {
    await page.tap('.ov-tactics-next-button');
    await solve();
  }
  await sees(page, '.ov-notice', '5inarow');
  await page.tap('.ov-drawer-button');
  await sees(page, 'achievement-streak', /^1$/);
  await page.locator('achievement-streak img[src$="tick.svg"]').waitFor();
});
