/*
 * Tests a session's statistics, its rating graph and the requests that keep the graph up to date.
 * The two draw on separate data: the statistics count results added since the session began, while
 * the graph holds the last twenty of the set and can be replaced by a reply. `open` starts a
 * session and adds results, and the tests then answer requests, hide the panel or tap a point.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { SessionResultPoint } from './panel-records.ts';
import type { ProblemSession } from './problem-session.ts';
import { PanelDriver } from './test-panel.ts';
import { RESULTS } from './test-samples.ts';

const points = () => [...document.querySelectorAll('.ov-rating-point')];
/**
 * The points carry their rating as the accessible label, from which the tests read it back.
 */
const ratings = () => points().map(({ ariaLabel }) => Number(ariaLabel));

/**
 * The set comes first because choosing it empties the results. Its id is 0, which must count as a
 * chosen set. Added results reach the graph only with the final draw.
 */
function open(results: SessionResultPoint[]): PanelDriver<ProblemSession> {
  const driver = new PanelDriver<ProblemSession>('problem-session');
  driver.panel.setProblemSetId(0);
  driver.panel.showSessionInfo(true);
  for (const result of results) driver.panel.addResult(result);
  driver.panel.drawMiniGraph();
  return driver;
}

// Of five results, two are wrong, one is correct with a loss and two are correct with a gain. Both
// correct kinds count in 3/5.
test('a session sums its results up', () => {
  const driver = open(RESULTS);
  const cells = [...document.querySelectorAll<HTMLElement>('.ov-session-summary-bar > *')];
  expect(cells.map(({ className, style, textContent }) => [className, style.width, textContent])).toEqual([
    ['ov-wrong', '40%', '40%'],
    ['ov-correct-lost-rating', '20%', '20%'],
    ['ov-correct', '40%', '40%'],
  ]);
  expect(driver.texts('.ov-session-summary-correct-done')).toEqual(['3/5']);
  expect(driver.rows().slice(1)).toEqual([
    'Total change | 3.5',
    'Performance | 1580.0',
    'Av Problem | 1500.0',
    'Av Time | 25.2',
    'Speed | 40%60%',
  ]);
});

// One of 10 is 10% and stays without a label, while 2 of 19 is 10.5% and reads 11%. The others
// take 5 seconds against an average of 5, so a tie is not slow.
test.each([
  [1, 10, ''],
  [2, 19, '11%'],
])('%i slow ones of %i are labelled "%s"; who takes the average time is fast', (slow, length, label) => {
  const driver = open(Array.from({ length }, (_, i) => ({ correct: true, seconds: i < slow ? 9 : 5, av_seconds: 5 })));
  expect(driver.texts('.ov-session-bar-speed > .ov-wrong')).toEqual([label]);
});

// The result counts in 3/6, but having no rating it gets no point in the graph.
test('an abandoned problem without numbers counts as wrong and spoils no sum', () => {
  const driver = open([...RESULTS, { correct: false }]);
  expect(driver.header).toMatch(/3\/6$/);
  expect(driver.rows().slice(1, 3)).toEqual(['Total change | 3.5', 'Performance | 1580.0']);
  expect(points()).toHaveLength(5);
});

// The first two replies must change nothing: one is for another set, the other reports an error
// although it holds data. After the third, adding a result makes 21, so the oldest, 1400, drops
// out. The header still counts just the one new result.
test('a new session counts from nothing, but its graph has the last twenty results in its set', async () => {
  const driver = open(RESULTS);
  driver.panel.resetSession();
  expect(driver.sent.at(-1)?.data).toMatchObject({ problemSetId: 0, sessionSize: 20 });
  const sessionData = Array.from({ length: 20 }, (_, i) => ({ correct: true, rating: 1400 + i }));
  await driver.answer({ problemSetId: 1, sessionData });
  await driver.answer({ problemSetId: 0, sessionData, errorResult: 'systemDown' });
  expect([points(), driver.rows()]).toEqual([[], []]);
  await driver.answer({ problemSetId: 0, sessionData });
  driver.panel.addResult({ correct: false, rating: 1390 });
  driver.panel.drawMiniGraph();
  expect(ratings()).toEqual([...sessionData.slice(1).map(({ rating }) => rating), 1390]);
  expect(driver.header).toMatch(/0\/1$/);
});

// Beginning the session sends the first request, and the graph coming into sight sends the second.
// Observers report with a delay, hence the polling. The test waits until an observer of its own
// has seen the panel hidden, because hiding and showing it at once might go unnoticed and send
// nothing. The message about the connection is handled at once.
test('the graph gets the results from other devices when it comes into sight, and after a reconnect', async () => {
  const driver = open(RESULTS);
  const requests = () => driver.sent.length;
  await expect.poll(requests).toBe(2);
  driver.panel.hide();
  await new Promise<void>((hidden) => {
    new IntersectionObserver(([place]) => place?.isIntersecting || hidden()).observe(driver.panel);
  });
  driver.panel.show();
  await expect.poll(requests).toBe(3);
  driver.server.tell('connectionStarted', {});
  expect(requests()).toBe(4);
  await driver.answer({ sessionData: [...RESULTS, { correct: true, rating: 1600 }] });
  expect(ratings().at(-1)).toBe(1600);
});

// While a problem is active, the tap just opens the card. The second tap loads problem 103 and
// closes the card, and the single recorded call shows that the first tap loaded nothing.
test('a point tells about its problem, and a tap loads that unless another is being solved', async () => {
  const driver = open(RESULTS);
  const screen = { isProblemActive: vi.fn(() => true), getProblem: vi.fn() };
  driver.panel.setProblems(screen);
  const third = points()[2] as Element;
  await userEvent.click(third);
  expect(driver.texts('.ov-rating-graph-card > div')).toEqual(['1498.5 (- 0.50) 60s', '#103 (1500)']);
  expect(document.querySelector('fen-board.ov-correct-lost-rating-border[flipped]')).toBeTruthy();
  screen.isProblemActive.mockReturnValue(false);
  await userEvent.click(third);
  expect(screen.getProblem.mock.calls).toEqual([[103]]);
  expect(document.querySelector('.ov-tooltip')).toBeNull();
});
