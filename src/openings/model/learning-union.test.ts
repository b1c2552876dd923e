import { expect, test } from 'vitest';
import { DAY } from '../../foundation/time/units.ts';
import { LearningData, type LearningRecord } from './learning-data.ts';
import { uniteLearning } from './learning-union.ts';

/** Answers at these times, the wrong ones below 0; the last number says when the move is due. */
function learnt(...numbers: number[]): LearningRecord {
  const [due = 0, ...answers] = numbers.toReversed();
  const history = answers.toReversed().map((time) => ({ c: time > 0, t: Math.abs(time), e: null }));
  return { history, firstAdded: history[0]?.t ?? 0, totalSeen: history.length, scheduledTime: due };
}

test.each([
  ['answers of both', learnt(1, 4, 50), learnt(2, -3, 40), learnt(1, 2, -3, 4, 50)],
  ['what both know', learnt(1, 2, 50), learnt(1, 2, 3, 70), learnt(1, 2, 3, 70)],
  ['a record that comes late', learnt(1, 2, 3, 70), learnt(1, 20), learnt(1, 2, 3, 70)],
  ['nothing but one', learnt(0), learnt(5, 30), learnt(5, 30)],
])('%s are united, whichever record comes first', (_, one, other, expected) => {
  expect([uniteLearning(one, other), uniteLearning(other, one)]).toEqual([expected, expected]);
});

test('what was learnt on a phone whose clock was a year ahead is due at once, and then as usual', () => {
  const now = Date.now();
  const ahead = learnt(now + 365 * DAY, now + 366 * DAY, now + 368 * DAY);
  const data = new LearningData(ahead);
  expect(data.scheduledTime).toBeLessThanOrEqual(Date.now());
  expect(data.correctInRow()).toBe(2);
  data.addHistory(true, now + 5000);
  data.scheduledTime = now + 2 * DAY;
  expect(uniteLearning(ahead, data.toJSON())).toEqual(data.toJSON());
});
