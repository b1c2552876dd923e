/*
 * Plays a tactics problem to its end, since the tags are looked at there, and then adds motifs and
 * votes on them. In the first test, two users share one service, so a vote on one phone has to
 * count on the other. The numbers behind a tag are its votes up and down, and they grow from step
 * to step, so a step put in between changes what the later ones must expect. The second test opens
 * the same problem without a user.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { Service } from '../../service/server.ts';
import { openApp, sees, serve, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';
import { isInReach } from './touches.ts';

/**
 * Without a username, the app opens for a guest.
 */
async function openTags(page: Page, service: Service, username?: string): Promise<void> {
  await openApp(page, service, username);
  await new Solver(page, 'tactics').start();
  await failProblem(page);
}

/** Fails the only problem and opens its details, with the tags. */
async function failProblem(page: Page): Promise<void> {
  const solver = new Solver(page, 'tactics');
  await solver.ready();
  await solver.play('b3b7');
  await solver.seesResult(/Qxb7/);
  await solver.showSolution();
  await solver.openDetails();
}

/**
 * The patterns are written without spaces, and those that begin with ^ also fix which tag comes
 * first.
 */
const seesTags = (page: Page, tags: RegExp) => sees(page, 'chess-tactics tagging-panel', tags);
/** Taps a button in an open dialog. A closed one stays in the page until it has faded out. */
const pressInDialog = (page: Page, name: string) =>
  page.locator('ov-dialog:not(:has(> [inert]))').getByRole('button', { name, exact: true }).tap();
const voteUp = (page: Page, tag: string) =>
  page.locator('chess-tactics .ov-tag').filter({ hasText: tag }).locator('.ov-categoryVoteUp').tap();

/** Opens the folders of a motif to add, and taps it. */
async function find(page: Page, folders: string[], name: string): Promise<void> {
  await page.tap('chess-tactics .ov-add-tag-button');
  const row = (text: string) => page.locator('.ov-tag-list-dialog .ov-tree-label').getByText(text, { exact: true });
  // Goes from the outer folder inwards, and taps the input beside each label to open it. The motif
  // itself is chosen by its label.
  for (const folder of folders) await row(folder).locator('xpath=../preceding-sibling::input').tap();
  await row(name).tap();
}

test('two solvers name the motifs of a problem, and each sees the other’s votes', async ({ page: anna, newPhone }) => {
  const [service, berta] = [await serve({ tactics: [{ ...SMOTHERED, motifs: ['Sacrifice'] }] }), await newPhone()];
  await openTags(anna, service, 'anna');
  await seesTags(anna, /^Sacrifice\+2-0/);
  await find(anna, ['Checkmate Motifs', 'Edge Mate'], 'Smothered Mate');
  await anna.getByRole('dialog', { name: 'Smothered Mate' }).waitFor();
  // The dialog covers "Next", but not the back button.
  expect(await isInReach(anna.locator('.ov-tactics-next-button'))).toBe(false);
  expect(await isInReach(anna.locator('.ov-mobile-nav-back'))).toBe(true);
  await pressInDialog(anna, 'Add tag');
  // Adding a tag counts as a vote for it, so it begins at +1.
  await seesTags(anna, /SmotheredMate\+1-0/);
  const suggest = async (move: string) => {
    await find(anna, ['Non-mate Motifs'], 'Needs More Moves...');
    await anna.getByLabel('Suggested move').fill(move);
    await pressInDialog(anna, 'Add tag');
  };
  // This is no move, so the app refuses it. The message has to be closed before the next search,
  // which taps the page behind it.
  await suggest('Berta cheats');
  await anna.getByText('No such move can be played there.').waitFor();
  await pressInDialog(anna, 'Ok');
  await suggest('32.Nf7+');
  // The first plus is the check in "Nf7+", the second begins the count "+1-0".
  await seesTags(anna, /Extra:32.Nf7\+\+1-0/);

  await openTags(berta, service, 'berta');
  await seesTags(berta, /Extra:32.Nf7\+\+1-0/);
  // Anna's vote from adding the tag and Berta's make +2.
  await voteUp(berta, 'Smothered Mate');
  await berta.getByText('You have not voted recently on this tag').waitFor();
  await pressInDialog(berta, 'Vote up');
  await seesTags(berta, /SmotheredMate\+2-0/);

  // Anna voted for this tag and for "Extra" when she added them, so both are refused. "Sacrifice"
  // came with the problem, and there her vote makes +2 into +3.
  await voteUp(anna, 'Smothered Mate');
  await anna.getByText('You have already voted that tag up.').waitFor();
  await pressInDialog(anna, 'Ok');
  await voteUp(anna, 'Extra');
  await pressInDialog(anna, 'Ok');
  await voteUp(anna, 'Sacrifice');
  await pressInDialog(anna, 'Vote up');
  // Anna last saw "Smothered Mate" at +1, so this also shows that Berta's vote has arrived.
  await seesTags(anna, /Sacrifice\+3-0SmotheredMate\+2-0/);

  await anna.getByRole('button', { name: 'Retry', exact: true }).tap();
  // The problem is played again, and the votes must be the same afterwards.
  await failProblem(anna);
  await seesTags(anna, /Sacrifice\+3-0SmotheredMate\+2-0/);

  await anna.tap('chess-tactics .ov-add-tag-button');
  // Goes back only once the dialog has the focus, so that the next check sees the focus move out
  // of it.
  await anna.waitForSelector('.ov-tag-list-dialog:focus-within');
  await anna.goBack();
  await anna.waitForSelector('chess-tactics move-list:focus'); // a focused description would cover the board
});

test('a guest sees the motifs without a way to change them', async ({ page }) => {
  await openTags(page, await serve({ tactics: [{ ...SMOTHERED, motifs: ['Sacrifice'] }] }));
  // The $ is what tests the guest: no text of a button may follow the count.
  await seesTags(page, /^Sacrifice\+2-0$/);
});
