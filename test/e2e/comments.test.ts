/*
 * Lets users comment on problems and openings and checks that the text survives other users, the
 * phone's keyboard and an app that ends at a bad moment. The problem's comments are reached by
 * failing it first, which openComments does from the start of the app and failProblem on a problem
 * already begun. Faults are set on the test service just before the submit they are to hit.
 */
import type { Page } from 'playwright';
import { expect } from 'vitest';
import type { MessageFault } from '../../service/faults.ts';
import type { Service } from '../../service/server.ts';
import { Connection } from './connection.ts';
import { goTo, openApp, playMove, press, sees, serve, showKeyboard, startAgain, test } from './journey.ts';
import { SMOTHERED, Solver } from './solver.ts';
import { boxOf, isInReach } from './touches.ts';

async function openComments(page: Page, service: Service, username: string, header: string): Promise<void> {
  await openApp(page, service, username);
  await new Solver(page, 'tactics').start();
  await failProblem(page, header);
}

/** Fails the only problem and opens its comments. */
async function failProblem(page: Page, header: string): Promise<void> {
  const solver = new Solver(page, 'tactics');
  await solver.ready();
  // The queen takes on b7 instead of starting the mate with b3g8, so the problem counts as failed.
  await solver.play('b3b7');
  await solver.seesResult(/Qxb7/);
  await solver.showSolution();
  await goTo(page, '/chess-tactics-info');
  // The header holds the number of comments, so finding it also checks that number for this user.
  await page.getByText(header).tap();
}

const entry = (page: Page) => page.locator('chess-tactics .ov-comment-textfield textarea');

test('two solvers discuss a problem', async ({ page: anna, newPhone }) => {
  const [service, berta] = [await serve({ tactics: [SMOTHERED] }), await newPhone()];
  await openComments(anna, service, 'anna', '0 comments');
  await press(anna, 'Add new comment');
  await anna.keyboard.insertText('Why not **Qxb7**?');
  // The fault hits only the first submit. The second press sends the text again without any
  // typing, so the field must have kept it.
  service.fault({ on: 'add-comment', reply: { errorResult: 'systemDown' } });
  await press(anna, 'Submit');
  await anna.getByText('Your comment could not be saved.').waitFor();
  await press(anna, 'Submit');
  await sees(anna, '.ov-comment-body strong', 'Qxb7');

  await openComments(berta, service, 'berta', '1 comment');
  await press(berta, 'Vote comment up');
  await sees(berta, '.ov-comment-vote-sum', /^1$/);
  await press(berta, 'Reply to comment');
  await berta.keyboard.insertText('Rd1 mates <b>you</b>');
  await press(berta, 'Submit');
  // The reply quotes Anna's comment with its formatting, while the typed <b> tags have to show as
  // plain text and not become an element.
  await sees(berta, '.ov-comment-body:has(blockquote)', '@anna:WhynotQxb7?Rd1mates<b>you</b>');

  await anna.tap('.ov-comment-actions-fab');
  await anna.tap('.ov-comment-edit-button');
  expect(await entry(anna).inputValue()).toBe('Why not **Qxb7**?');
  await entry(anna).fill('Now I see it');
  await press(anna, 'Submit');
  // Anna's page has not been opened again, yet after her edit it also has to show Berta's reply.
  await sees(anna, 'chess-tactics .ov-comments-collapsible', /2comments.*NowIseeit.*berta.*Rd1mates/);
  await press(anna, 'Retry');
  await failProblem(anna, '2 comments');

  await berta.tap('.ov-comment-actions-fab');
  await berta.tap('.ov-comment-delete-button');
  // The pattern ends right after Anna's text, so nothing of the deleted reply may follow it.
  await sees(berta, 'chess-tactics .ov-comments-collapsible', /1comment.*NowIseeit$/);
});

test('a player who comments a move in the opening trainer sees the text above the keyboard', async ({ page }) => {
  await openApp(page, await serve(), 'demo');
  await goTo(page, '/opening-training');
  await playMove(page, '.ov-ot-chess-board', 'e2e4');
  await page.locator('opening-training-ui').getByLabel('Enter move').focus();
  await showKeyboard(page, 500);
  expect((await boxOf(page.locator('.ov-ot-chess-board'))).width).toBe(390); // the form for typed moves is as wide
  await showKeyboard(page, 844);
  await press(page, 'Comments view');
  await page.waitForTimeout(500); // a button that has just appeared ignores taps
  await press(page, 'Add new comment');
  const field = page.locator('opening-training-ui .ov-comment-textfield textarea');
  await field.tap();
  await showKeyboard(page, 500);
  // Polled because the field may still be scrolling into the space that the keyboard leaves.
  await expect.poll(() => isInReach(field)).toBe(true);
  expect(await isInReach(page.getByRole('button', { name: 'Submit' }))).toBe(true);
});

/**
 * What goes wrong before the app ends. Each case below sets one of these, and the test leaves out
 * the steps of the others.
 */
interface Trouble {
  isCut?: true;
  fault?: MessageFault;
  isUnfinished?: true;
}

const TROUBLES: [string, Trouble][] = [
  ['submitted without a connection', { isCut: true }],
  ['stored without an answer', { fault: { on: 'add-comment', drop: 'after' } }],
  ['still being written', { isUnfinished: true }],
];

test.for(TROUBLES)('a comment that was %s when the app ended is there once', async ([, trouble], { page }) => {
  const { isCut, fault, isUnfinished } = trouble;
  const service = await serve({ tactics: [SMOTHERED] });
  // Taken before the app opens, while the cut itself comes only after the comment is typed.
  const connection = await Connection.of(page);
  await openComments(page, service, 'anna', '0 comments');
  await press(page, 'Add new comment');
  await page.keyboard.insertText('Why not Qxb7?');
  if (isCut) await connection.cut();
  // With drop set to "after", the service has stored the comment but the app never learns of it.
  // Sending it again after the restart must not make a second one.
  if (fault) service.fault(fault);
  if (!isUnfinished) await press(page, 'Submit');
  await startAgain(page);
  await goTo(page, '/chess-problems/1/comments');
  // An unsent comment has to be back in the text field as a draft. A submitted one has to be in
  // the list, where "1 comment" in the singular rules out a duplicate.
  if (isUnfinished) await expect.poll(() => entry(page).inputValue()).toBe('Why not Qxb7?');
  else await sees(page, 'chess-tactics .ov-comments-collapsible', /1comment[^s].*WhynotQxb7\?$/);
});
