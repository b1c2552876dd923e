/*
 * Tests the list panels for mistakes and for history, first each table and header by itself, then
 * in a shared block the behaviour both inherit. `open` mounts a panel, and expanding its section
 * sends the request. The driver then plays the server: it answers a request, and the tests compare
 * the rows, the header or the messages sent. A reply can come late, fail or hold no list, and each
 * of these has its own expected state.
 */
import { describe, expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import type { ProblemHistory } from './problem-history.ts';
import type { ProblemMistakes } from './problem-mistakes.ts';
import { PanelDriver } from './test-panel.ts';
import { HISTORY, MISTAKES } from './test-samples.ts';

/**
 * One reply serves both panels, since each reads just its own field.
 */
const FULL = { mistakes: MISTAKES, history: HISTORY };
const EMPTY = { mistakes: [], history: [] };

/**
 * The offset is set before the section opens, because setting it does not redraw a list. Twenty
 * half-moves give trunc((20 + 1) / 2) = 10, so the moves below are numbered from 11.
 */
function open<Panel extends ProblemMistakes | ProblemHistory>(tag: string, attributes = {}): PanelDriver<Panel> {
  const driver = new PanelDriver<Panel>(tag, attributes);
  driver.panel.setProblemId(7);
  driver.panel.setMoveNumOffset(20);
  driver.section.expand();
  return driver;
}

// The count of 1 stands until the reply, whose three rows correct it. The third row gets a class
// of its own because it is the first with move number 12. A rated set without ratings shows "-".
test('mistakes are numbered as in the source game, with the average ratings of those who made them', async () => {
  const driver = open<ProblemMistakes>('problem-mistakes');
  driver.panel.setNumberMistakes(1);
  expect(driver.header).toBe('1 mistake');
  await driver.answer(FULL);
  expect(driver.header).toBe('3 mistakes');
  expect(driver.rows()).toEqual([
    'Move | Total | Blitz | Std. | Mixed',
    '11.Qxb7 | 214 | 1588 | 1611 | -',
    '11.Nf7+ | 96 | 1588 | 1611 | -',
    'ov-problem-mistakes-first-of-number 12.exd8=Q+ | 3 | 1588 | 1611 | -',
  ]);
  // Unlike the history, this panel also closes on a reset.
  driver.panel.reset();
  expect([driver.section.isExpanded(), driver.section.checkVisibility(), driver.rows()]).toEqual([false, false, []]);
});

// The second case changes `problem_type` to 1, and the column for the mistake goes; an empty
// history keeps it. A correct attempt that lost rating has its own class, and times of an hour or
// more gain a third part.
test.each([
  [
    '3 attempts',
    HISTORY,
    [
      'Date | Change | Time | Mistake',
      'ov-correct 2024-12-24 18:30 Correct | 7.4 | 00:14 |',
      'ov-correct-lost-rating 2024-3-9 23:00 Correct | -1.2 | 1:02:05 |',
      'ov-wrong 2024-1-5 09:07 Failed | -12.0 | 01:05 | 13...e4',
    ],
  ],
  [
    '1 attempt',
    [{ ...HISTORY[2], problem_type: 1 }],
    ['Date | Change | Time', 'ov-wrong 2024-1-5 09:07 Failed | -12.0 | 01:05'],
  ],
  ['0 attempts', [], ['Date | Change | Time | Mistake']],
])('a history of %s, which stays open for the next problem', async (header, history, rows) => {
  const driver = open<ProblemHistory>('problem-history');
  await driver.answer({ history });
  expect([driver.header, driver.rows()]).toEqual([header, rows]);
  driver.panel.reset();
  expect(driver.panel.isListShown()).toBe(true);
});

// This attempt lost 1.2 points, yet its row has the plain class for correct ones, since the other
// would give the change away.
test('a guest, who has no rating, sees no changes of it', async () => {
  const driver = open<ProblemHistory>('problem-history', { guest: 'true' });
  await driver.answer({ history: HISTORY.slice(1, 2) });
  expect(driver.rows()).toEqual(['Date | Time | Mistake', 'ov-correct 2024-3-9 23:00 Correct | 1:02:05 |']);
});

describe.each(['problem-mistakes', 'problem-history'])('%s', (tag) => {
  // Problem 7 is asked for on opening, and closing and reopening finds its rows kept. Setting 8
  // sends nothing until the section opens again. For 9 the panel has ended before that, so its
  // listener is gone. Comparing the whole array also rules out extra requests.
  test('asks once for each problem, when it is opened, and no more after its end', async () => {
    const driver = open(tag);
    const reopen = () => {
      driver.section.collapse();
      driver.section.expand();
    };
    await driver.answer(FULL);
    reopen();
    driver.panel.setProblemId(8);
    reopen();
    driver.panel.setProblemId(9);
    driver.panel.destroy();
    reopen();
    expect(driver.sent).toMatchObject([7, 8].map((problemId) => ({ eventName: `get-${tag}`, data: { problemId } })));
  });

  // Content wider than its cell makes `scrollWidth` exceed `clientWidth`. Mapping to the text lets
  // a failure name the cells. The font size is set on the root, outside the panel, and so has to
  // be undone.
  test('in large text, no cell runs into the next', async () => {
    document.documentElement.style.fontSize = '200%';
    onTestFinished(() => document.documentElement.removeAttribute('style'));
    await open(tag).answer(FULL);
    const cells = [...document.querySelectorAll('th, td')];
    expect(cells.filter((cell) => cell.scrollWidth > cell.clientWidth).map((cell) => cell.textContent)).toEqual([]);
  });

  test('a small phone shows all columns', async () => {
    const driver = open(tag);
    driver.panel.style.width = '288px'; // of 320, less the page's margins
    await driver.answer(FULL);
    expect(driver.panel.scrollWidth).toBe(288);
  });

  // The 0 picks the first request, the one for problem 7, after 8 has been asked for. Its late
  // rows must be dropped and the notice for 8 must stay until the second answer.
  test('never shows the list of the problem before', async () => {
    const driver = open(tag);
    driver.section.collapse();
    driver.panel.setProblemId(8);
    driver.section.expand();
    await driver.answer(FULL, 0);
    expect(driver.texts('td')).toEqual(['Loading...']);
    await driver.answer(EMPTY);
    expect(driver.texts('td')).toEqual([]);
  });

  test('takes a list that names no request for the answer to the last', async () => {
    const driver = open(tag);
    await driver.answer({ ...FULL, promiseQueueId: undefined });
    expect(driver.rows()).toHaveLength(4);
  });

  // After the reconnection the request is sent a second time without a tap. The reply `{}` fails
  // later than the refusal: reading the length of the absent list throws, which leads to the same
  // note. Its button asks again because a failed list counts as one not yet fetched.
  test('asks again when the reply was lost, and lets the user do so after a refusal or a reply without a list', async () => {
    const driver = open(tag);
    driver.server.disconnect();
    driver.server.client.open();
    driver.server.connect();
    await expect.poll(() => driver.sent).toHaveLength(2);
    for (const reply of [{ errorResult: 'systemDown' }, {}]) {
      await driver.answer(reply);
      await page.getByRole('button', { name: 'Try again' }).click();
    }
    await driver.answer(FULL);
    expect(driver.rows()).toHaveLength(4);
  });
});
