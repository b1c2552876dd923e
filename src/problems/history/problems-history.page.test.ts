/*
 * Runs the solving history in a page against a fake socket. `open` puts the element there and
 * hands back the means to play the service: `answer` delivers rows, `reconnect` reports a new
 * connection, and `send` records what the element asked for. Rows appear only after `answer`, so a
 * test has to call it before it reads `cells`. The style sheet is imported because the last tests
 * measure the layout.
 */
import '../../styles/app.css';
import './problems-history.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import type { HistoryRow } from './history-columns.ts';
import type { ProblemsHistory } from './problems-history.ts';

/**
 * A solved tactic, as type 0 leads to `/chess-problems/12`. The tests override single fields of
 * it.
 */
const SOLVED: HistoryRow = {
  attempt_num: 7,
  timestamp: Date.now(),
  prob_id: 12,
  problem_type: 0,
  prob_rating: 1600.25,
  problem_set_name: 'Blitz',
  av_seconds: 75,
  seconds: 9,
  seconds_after_firstmove: 3,
  user_rating: 1500,
  rating_change: 6.81,
  correct: true,
  wrong_move: '',
  wrong_move_num: null,
  tomove: 'w',
};

/** The history with a test in the service's place. */
function open() {
  const send = vi.fn();
  const handlers = new Map<string, (reply: object) => void>();
  const registerHandler = (name: string, handler: (reply: object) => void) => handlers.set(name, handler);
  const unregisterHandler = (name: string) => handlers.delete(name);
  const socket = { connectionStarted: true, send, watchFor: () => {}, registerHandler, unregisterHandler };
  // Has to come before `fill`, since the element fetches its socket when it enters the page.
  vi.spyOn(WebSocketClient, 'init').mockReturnValue(socket as never);
  fill(document.body, html`<problems-history websocketPort="3001"></problems-history>`);
  const element = document.querySelector('problems-history') as ProblemsHistory;
  onTestFinished(() => {
    element.destroy();
    // Put back before the check, so that a failure leaves no spy behind. The empty map then shows
    // that `destroy` has unregistered its handlers.
    vi.restoreAllMocks();
    expect(handlers.size).toBe(0);
  });
  const answer = (...data: HistoryRow[]) =>
    handlers.get('get-problems-history-result')?.({ data, totalLength: data.length });
  const cells = () => [...element.querySelectorAll('tbody td')].map(({ textContent }) => textContent);
  const reconnect = () => handlers.get('connectionStarted')?.({});
  return { element, send, answer, cells, reconnect };
}

test('asks for the latest attempts, and for the same page at each visit', () => {
  const { element, send, answer, cells } = open();
  const range = { startIndex: 0, count: 50, sortBy: 'timestamp', sortDir: 'DESC', downloadCsv: false, filterData: {} };
  answer();
  expect(cells()).toEqual(['No attempts yet']);
  element.refresh();
  answer(SOLVED);
  // 75 s read as 01:15, 1600.25 is rounded to 1600.3 and a gain of 6.81 to +6.8.
  const rest = ['1600.3', 'Blitz', '01:15', '00:09', '00:03', '1500.0 (+6.8)', ''];
  expect(cells()).toEqual(['7 Correct', 'just now', '12', ...rest]);
  expect(WebSocketClient.init).toHaveBeenCalledWith([], { port: 3001 });
  // Opening and `refresh` each send one request, and both name the same range and order.
  expect(send.mock.calls).toMatchObject([range, range].map((data) => [{ eventName: 'get-problems-history', data }]));
});

test.each<[string, (history: ReturnType<typeof open>) => void]>([
  ['while the phone slept', ({ reconnect }) => reconnect()],
  ['in another tab', () => document.dispatchEvent(new Event('visibilitychange'))],
])('shows what was solved elsewhere %s', (_, comeBack) => {
  const history = open();
  const { send, answer, cells } = history;
  answer();
  comeBack(history);
  expect(send).toHaveBeenCalledTimes(2);
  answer(SOLVED);
  expect(cells()[0]).toBe('7 Correct');
});

// A gain below 0.06 gets two decimals, so 0.05 stays +0.05 while 0.06 becomes +0.1. A mistake
// needs exactly two parts around one `|`; with one part or three the cell stays empty.
test.each<[Partial<HistoryRow>, string]>([
  [{ rating_change: 0.05 }, 'ov-correct 1500.0 (+0.05)'],
  [{ rating_change: 0.06 }, 'ov-correct 1500.0 (+0.1)'],
  [{ rating_change: 0 }, 'ov-correct 1500.0 (0.0)'],
  [{ rating_change: -0.04 }, 'ov-correct-lost-rating 1500.0 (-0.0)'],
  [{ wrong_move: 'f7e8|Kxe8', wrong_move_num: 3, tomove: 'b' }, '3...Kxe8'],
  [{ wrong_move: 'f7e8|Kxe8', wrong_move_num: 3 }, '3.Kxe8'],
  [{ wrong_move: 'f7e8' }, ''],
  [{ wrong_move: 'f7e8|Kxe8|1' }, ''],
  [{ problem_set_name: 'Rooks &amp; <b>pawns</b>', name_escaped: true }, 'Rooks & pawns'],
  [{ problem_set_name: '<img src=x>' }, '<img src=x>'],
  [{ timestamp: new Date(Date.now() - 7.2e6).toISOString() }, '2 hours ago'],
  [{}, '/chess-problems/12'],
  [{ problem_type: 1, correct: false }, 'ov-wrong /chess-endgame-problems/12'],
  [{ correct: false }, '7 Failed'],
])('a row with %j shows %j', (fields, text) => {
  const { element, answer, cells } = open();
  answer({ ...SOLVED, ...fields });
  // The link's address isn't part of the text, so it joins the cells as one more entry.
  const shown = [...cells(), element.querySelector('tbody a')?.getAttribute('href')];
  const [outcome] = /ov-(correct|wrong)\S*/.exec(element.querySelector('tbody tr')?.className ?? '') ?? [];
  // An expected text is either a whole entry or the row's outcome class, a space and a whole
  // entry, as in `ov-wrong /chess-endgame-problems/12`.
  expect([...shown, ...shown.map((each) => `${outcome} ${each}`)]).toContain(text);
});

test('on a phone, screen readers find as many cells as columns, or they would take the wrong heads', () => {
  const { element, answer } = open();
  answer(SOLVED);
  // Cells that the style sheet hides don't count, so a column must lose its head and its cell
  // together.
  const shown = (selector: string) => [...element.querySelectorAll(selector)].filter((cell) => cell.checkVisibility());
  expect(shown('tbody td')).toHaveLength(shown('th').length);
});

test('a small phone shows the name of the problem set beside the number of the problem', () => {
  const { element, answer } = open();
  element.style.width = '320px';
  answer(SOLVED);
  const bottomOf = (column: string) =>
    element.querySelector(`td[data-column="${column}"]`)?.getBoundingClientRect().bottom;
  // With -1 as precision, the two edges may lie less than 5 pixels apart.
  expect(bottomOf('problem_set_name')).toBeCloseTo(bottomOf('prob_id') ?? 0, -1);
});

test('in large text, the name of the problem set is still whole', () => {
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const { element, answer } = open();
  answer({ ...SOLVED, problem_set_name: 'Rooks and pawns' });
  const name = element.querySelector('td[data-column="problem_set_name"]') as Element;
  // Text that is cut off would make `scrollWidth` larger than `clientWidth`.
  expect(name.scrollWidth).toBe(name.clientWidth);
});
