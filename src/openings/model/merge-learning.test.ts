/*
 * Checks the merge of a device's learning data into the stored record, including resets and clocks
 * that run ahead. The table covers small, fixed times, where the order of arrival may differ from
 * the order of the times. The later tests need times relative to the present, because corrections
 * depend on how far a record lies ahead of it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { DAY, HOUR } from '../../foundation/time/units.ts';
import { LearningData, type LearningRecord } from './learning-data.ts';
import { mergeLearning } from './merge-learning.ts';

/** Answers at these times, the wrong ones below 0; the last number says when the move is due. */
function learnt(...numbers: number[]): LearningRecord {
  // A default of 0 covers a call without numbers. `learnt(1, -9, -2, 3)` keeps the order 1, 9, 2,
  // although 2 is earlier than 9.
  const [due = 0, ...answers] = numbers.toReversed();
  const history = answers.toReversed().map((time) => ({ c: time > 0, t: Math.abs(time), e: null }));
  return { history, firstAdded: history[0]?.t ?? 0, totalSeen: history.length, scheduledTime: due };
}

/**
 * A record that already carries the reset isn't filtered again, so its answer at 3 survives in the
 * last row.
 */
const resetAt5 = (...numbers: number[]) => ({ ...learnt(...numbers), resetAt: 5 });

// In the row counted in days, the device missed the mistake on day 60. Its answer on day 63 came
// three days later, so the move is due on day 63 + 2 * 3 = 69, not 163.
test.each<[string, LearningRecord, LearningRecord, LearningRecord]>([
  [
    'answers of both, of which the last to arrive was wrong',
    learnt(1, 4, 50),
    learnt(2, -3, 40),
    learnt(1, 4, 2, -3, 40),
  ],
  ['what both know', learnt(1, 2, 50), learnt(1, 2, 3, 70), learnt(1, 2, 3, 70)],
  ['a record that comes late', learnt(1, 2, 3, 70), learnt(1, 20), learnt(1, 2, 3, 70)],
  ['an answer from before a wrong one', learnt(1, -5, 6), learnt(1, 2, 90), learnt(1, -5, 2, 6)],
  ['an answer after a wrong one', learnt(1, -5, 6), learnt(1, 7, 90), learnt(1, -5, 7, 90)],
  [
    'an answer after a wrong one of which its device has not heard',
    learnt(1, 50 * DAY, -60 * DAY, 61 * DAY),
    learnt(1, 50 * DAY, 63 * DAY, 163 * DAY),
    learnt(1, 50 * DAY, -60 * DAY, 63 * DAY, 69 * DAY),
  ],
  ['a wrong answer by a clock that is late', learnt(1, 5, 50), learnt(1, 5, -2, 3), learnt(1, 5, -2, 3)],
  ['an early answer after others came late', learnt(1, -9, -2, 3), learnt(1, 7, 90), learnt(1, -9, -2, 7, 3)],
  ['nothing but one', learnt(0), learnt(5, 30), learnt(5, 30)],
  ['a reset', learnt(1, 2, 3, 60), resetAt5(0), resetAt5(0)],
  ['a reset that comes only with the next answer', learnt(1, 2, 3, 60), resetAt5(7, 30), resetAt5(7, 30)],
  ['a reset of which another device has not heard', resetAt5(7, 30), learnt(1, 4, 90), resetAt5(7, 30)],
  ['what that device has learnt since', resetAt5(0), learnt(1, 4, 8, 10 * DAY), resetAt5(8, 8 + DAY)],
  ['an answer after a reset by a clock that is late', resetAt5(7, 30), resetAt5(7, 3, 40), resetAt5(7, 3, 40)],
])(
  '%s: each answer counts, in the order of arrival, and none that was wrong is passed over',
  (_, stored, sent, expected) => {
    expect(mergeLearning(stored, sent)).toEqual(expected);
  },
);

test('a reset forgets all that its device knows, whatever the clocks say', () => {
  // The last answer is an hour ahead. A reset at the present time would leave it in, as the merge
  // keeps answers later than `resetAt`.
  const known = learnt(1, Date.now() + HOUR, Date.now() + DAY);
  const data = new LearningData(known);
  data.reset();
  expect(mergeLearning(known, data.toJSON()).history).toEqual([]);
});

test('what was learnt on a phone whose clock is a day and a half ahead is due when the phone says', () => {
  const sent = learnt(Date.now() + 1.5 * DAY, Date.now() + 9 * DAY);
  expect(mergeLearning(learnt(0), sent)).toEqual(sent);
});

test('what was learnt on a phone whose clock was a year ahead counts once, is due at once, and then as usual', () => {
  // The clock stands still, so the corrected due time can be compared with `now` exactly.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const now = Date.now();
  const ahead = learnt(now + 365 * DAY, now + 366 * DAY, now + 368 * DAY);
  const data = new LearningData(ahead);
  expect(data.scheduledTime).toBe(now);
  expect(data.correctInRow()).toBe(2);
  vi.advanceTimersByTime(DAY);
  data.addHistory(true);
  data.scheduledTime = now + 3 * DAY;
  const stored = mergeLearning(ahead, data.toJSON());
  // The two answers from the wrong clock are recognised by their phone times, which leaves three
  // in all, not five.
  expect(stored).toMatchObject({ totalSeen: 3, scheduledTime: now + 3 * DAY });
  // The phone goes on, with the right time by now.
  const onPhone = learnt(now + 365 * DAY, now + 366 * DAY, now + DAY + 1, now + 700 * DAY);
  // Only the phone's third answer is new, which makes four. Its due time, 700 days ahead, is
  // brought back to the present, by then `now + DAY`, and that is earlier than the stored `now + 3
  // * DAY`.
  const { totalSeen, scheduledTime } = mergeLearning(stored, onPhone);
  expect([totalSeen, scheduledTime]).toEqual([4, now + DAY]);
});
