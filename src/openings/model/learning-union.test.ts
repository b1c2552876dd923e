/*
 * Checks how a stored record and a sent one for the same move are merged. The table builds both
 * with `learnt` from small numbers and compares whole results. The other two tests take records
 * from `LearningData`, where a reset or a wrong clock has changed them, and pass them through the
 * same merge.
 */
import { expect, test } from 'vitest';
import { DAY } from '../../foundation/time/units.ts';
import { LearningData, type LearningRecord } from './learning-data.ts';
import { uniteLearning } from './learning-union.ts';

/** Answers at these times, the wrong ones below 0; the last number says when the move is due. */
function learnt(...numbers: number[]): LearningRecord {
  // The due time comes last, so the reversed list yields it first, and the answers are then turned
  // back. `learnt(1, -5, 6)` is right at 1, wrong at 5 and due at 6; `learnt(0)` has no answers.
  const [due = 0, ...answers] = numbers.toReversed();
  const history = answers.toReversed().map((time) => ({ c: time > 0, t: Math.abs(time), e: null }));
  return { history, firstAdded: history[0]?.t ?? 0, totalSeen: history.length, scheduledTime: due };
}

test.each([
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
  ['a wrong answer by a clock that is late', learnt(1, 5, 50), learnt(1, 5, -2, 3), learnt(1, 5, -2, 3)],
  ['nothing but one', learnt(0), learnt(5, 30), learnt(5, 30)],
])('%s: each answer counts, in the order of arrival, and none that was wrong is passed over', (_, ...records) => {
  const [stored, sent, expected] = records;
  expect(uniteLearning(stored, sent)).toEqual(expected);
});

test('what was reset stays forgotten, also on a service that hears of the same things twice and from other devices', () => {
  const data = new LearningData(learnt(1, 2, 50));
  data.reset();
  const reset = data.toJSON();
  const stored = uniteLearning(learnt(1, 2, 3, 60), reset); // another device had given the third answer
  expect(stored).toMatchObject({ history: [], firstAdded: 0, totalSeen: 0, scheduledTime: 0 });
  // The third record sent below has no `resetAt`, so its answer at `now` is kept only if it is
  // later than the reset.
  const now = Date.now() + 1;
  data.addHistory(true, now);
  data.scheduledTime = now + DAY;
  const since = { history: [{ t: now }], totalSeen: 1, scheduledTime: now + DAY };
  const relearnt = uniteLearning(stored, data.toJSON());
  for (const sent of [reset, learnt(1, 2, 3, 60), learnt(1, 2, 3, now, now + 90 * DAY)]) {
    expect(uniteLearning(relearnt, sent)).toMatchObject(since);
  }
  // With nothing stored, this answer is new. Dropping the older ones cuts its due time from 90
  // days to one.
  expect(uniteLearning(stored, learnt(1, 2, 3, now, now + 90 * DAY))).toMatchObject(since);
});

test('what was learnt on a phone whose clock was a year ahead is due at once, and then as usual', () => {
  const now = Date.now();
  const ahead = learnt(now + 365 * DAY, now + 366 * DAY, now + 368 * DAY);
  const data = new LearningData(ahead);
  expect(data.scheduledTime).toBeLessThanOrEqual(Date.now());
  expect(data.correctInRow()).toBe(2);
  data.addHistory(true, now + 5000);
  data.scheduledTime = now + 2 * DAY;
  // The first two answers match by `phoneTime`, so only the third is added.
  expect(uniteLearning(ahead, data.toJSON())).toEqual(data.toJSON());
});
