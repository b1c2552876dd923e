/*
 * Fails a problem on purpose and reads the panels that explain it: mistakes, history, source game
 * and session. The service has a single tactic, so the next problem is the same one again, which
 * gives it a history. A second test loses the code of the panels at first and expects them to
 * appear nevertheless.
 */
import { expect } from 'vitest';
import { openApp, sees, seesView, serve, test } from './journey.ts';
import { Solver } from './solver.ts';

const MATE = {
  position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31',
  prevmove: 'g8h8',
  moves: 'b3g8 d8g8 h6f7',
  pgn: '31... Kh8 32. Qg8+ Rxg8 33. Nf7#',
  source: { game: 12, white: 'Anna', black: 'Bert', opening: 'Benoni Defence:Modern', eco: 'A60' },
};

test('the details tell of problem and session, and lead to an earlier try', async ({ page }) => {
  const solver = new Solver(page, 'tactics');
  const find = (selector: string) => page.locator(`chess-tactics ${selector}`);
  const shows = (selector: string, text: string | RegExp) => sees(page, `chess-tactics ${selector}`, text);
  const open = (name: string) => find(`.ov-problem-${name}-collapsible .ov-collapsible-header-icon`).tap();
  // Ends on the page of details after a wrong move, b3b7, which the panels show as 32.Qxb7. The
  // solution must be shown first, as it brings the details.
  const failAndLook = async () => {
    await solver.ready();
    await solver.play('b3b7');
    await solver.seesResult(/^close/);
    await solver.showSolution();
    await find('[aria-label="Display problem details"]').tap();
  };
  await openApp(page, await serve({ tactics: [MATE] }), 'demo');
  await solver.start();
  await failAndLook();
  await shows('.ov-problem-mistakes-collapsible', '1mistake');
  await find('[data-starnum="4"]').tap();
  await open('history');
  await page.tap('.ov-tactics-next-button');
  await failAndLook();
  // The same move appears twice, once for each attempt so far.
  await shows('.ov-problem-history-collapsible', /2attempts.*32\.Qxb7.*32\.Qxb7/);
  // The stars were given during the first attempt, and must be there again at the second.
  expect(await find('.ov-star-voting-filled').getAttribute('aria-label')).toBe('4 stars');
  await open('mistakes');
  await shows('.ov-problem-mistakes-collapsible', /1mistake.*32\.Qxb72-14\d\d-$/);

  await open('info');
  // The game opens in a page of its own, so the wait is on the context and begins with the tap.
  // The colon in "Benoni Defence:Modern" is shown as a comma.
  const [game] = await Promise.all([page.context().waitForEvent('page'), page.getByText('Anna vs Bert').tap()]);
  await sees(game, 'body', 'BenoniDefence,Modern(A60)');
  await game.close();

  await open('session');
  await find('.ov-rating-point').first().tap();
  await sees(page, '.ov-rating-graph-card', /\(-80\.0\).*#1/);
  // The first tap on a point shows its card, with the loss of 80 and the number of the attempt.
  // The second tap leads to that problem's board.
  await find('.ov-rating-point').first().tap();
  await seesView(page, 'sub-view-tactics-board');
  await failAndLook();
  // Three failures have happened by now, but the repeated problem isn't counted: the session stays
  // at two.
  await shows('.ov-session-summary-correct-done', '0/2');
});

test('the details of a problem come although their code was lost while it was being solved', async ({ page }) => {
  const code = /assets\/(panel-elements|comments-panel)-.*js$/;
  // Set before the app opens, so that the first attempt to load these files fails.
  await page.route(code, (route) => route.abort());
  // Without this request, Safari would remember the loss and never load the code.
  const reminder = page.waitForRequest((request) => code.test(request.url()) && request.resourceType() === 'fetch');
  const solver = new Solver(page, 'tactics');
  await openApp(page, await serve({ tactics: [MATE] }));
  await solver.start();
  await solver.ready();
  await solver.play('b3b7');
  await solver.seesResult(/^close/);
  // The repeated request has to be seen before the block is lifted. Otherwise the test could pass
  // without that request having been made.
  await reminder;
  await page.unroute(code);
  await solver.showSolution();
  await solver.openDetails();
  await sees(page, 'chess-tactics .ov-problem-mistakes-collapsible', '1mistake');
});
