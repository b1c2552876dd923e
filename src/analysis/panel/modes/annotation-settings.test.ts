/*
 * Checks how a typed time becomes seconds: '1:30' is 60 + 30, an empty part counts as 0, no text
 * gives the default, and an unreadable or zero time is left out.
 */
import { expect, test } from 'vitest';
import { readSettings } from './annotation-settings.ts';

test.each([
  [undefined, 5],
  ['1:30', 90],
  ['90', 90],
  [':30', 30],
  ['0,5', 0.5],
  ['1:2:3', undefined],
  ['soon', undefined],
  ['0', undefined],
])('a time of %s is %s seconds', (time, seconds) => {
  expect(readSettings({ time })).toEqual({ ...(seconds && { time: seconds }), threshold: 0.3, scoresAll: false });
});
