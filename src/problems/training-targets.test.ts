import { expect, test, vi } from 'vitest';
import { TrainingTargetEvents, trainingTargetEvents } from './training-targets.ts';

test('the names of the kinds of training lead back to their codes', () => {
  const { TRAINING_TYPE_STRINGS: names, TRAINING_TYPE_STRINGS_TO_ID: codes } = TrainingTargetEvents;
  expect(names.map((name) => codes[name])).toEqual([0, 1, 2, 3]);
});

test('the news of a target reaches whoever listens to the hub', () => {
  const heard = vi.fn();
  trainingTargetEvents.on('newTargetCreated', heard);
  trainingTargetEvents.fire('newTargetCreated');
  expect(heard).toHaveBeenCalledOnce();
});
