/*
 * Checks by a weekday's name that supported locales are used, and that unsupported, malformed or
 * empty names give English.
 */
import { expect, test } from 'vitest';
import { dateLocale, setDateLocale } from './date-locale.ts';

test.each([
  ['de', 'Mittwoch'],
  ['pt-br', 'quarta-feira'],
  ['xx', 'Wednesday'],
  ['../de', 'Wednesday'],
  ['', 'Wednesday'],
])('the date locale "%s" names a day %s', (name, weekday) => {
  setDateLocale(name);
  expect(new Date(2023, 3, 5).toLocaleDateString(dateLocale(), { weekday: 'long' })).toBe(weekday);
});
