/*
 * Checks that each training name's position in the list is its code: "gtm", at index 3, gives 3.
 */
import { expect, test } from 'vitest';
import { TrainingTargetEvents } from './training-targets.ts';

test('the names of the kinds of training lead back to their codes', () => {
  const { TRAINING_TYPE_STRINGS: names, TRAINING_TYPE_STRINGS_TO_ID: codes } = TrainingTargetEvents;
  expect(names.map((name) => codes[name])).toEqual([0, 1, 2, 3]);
});
