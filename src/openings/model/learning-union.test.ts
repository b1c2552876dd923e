import { expect, test } from 'vitest';
import type { LearningRecord } from './learning-data.ts';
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
