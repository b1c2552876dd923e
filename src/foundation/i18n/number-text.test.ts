/*
 * Checks that typed text is read as the number its user means in the current locale, and that
 * formatted numbers survive being read back.
 */
import { afterEach, expect, test } from 'vitest';
import { setDateLocale } from './date-locale.ts';
import { numberText, writeNumber } from './number-text.ts';
import { readNumber } from './read-number.ts';

afterEach(() => setDateLocale('en'));

/**
 * These hold in both English and German. "0.125" isn't taken for thousands in German, because the
 * first group must begin with 1 to 9. "1 2" fails because a space must be followed by three
 * digits.
 */
const either: [typed: string, value: number | undefined][] = [
  ['0,5', 0.5],
  [' 2.5 ', 2.5],
  ['\u22123', -3],
  ['–3', -3],
  ['+.25', 0.25],
  ['12 500', 12_500],
  ['１５，５', 15.5],
  ['٢٠٫٥', 20.5],
  ['۱۹', 19],
  ['१५०७', 1507],
  ['๒.๕', 2.5],
  ['𞥑𞥕', 15],
  ['0.125', 0.125],
  ['', undefined],
  ['5 min', undefined],
  ['1 2', undefined],
  ['1,2,3', undefined],
  ['1e3', undefined],
];
test.each<[string, string, number | undefined]>([
  ...either.flatMap(([typed, value]) =>
    ['en', 'de'].map((locale) => [locale, typed, value] as [string, string, number | undefined]),
  ),
  ['de', '1.500', 1500],
  ['de', '12.500,5', 12_500.5],
  ['de', '1,500', 1.5],
  ['en', '1,500', 1500],
  ['en', '1.500', 1.5],
  ['ru', '1.500', 1.5],
])('in "%s" a user who types "%s" means %s', (locale, typed, value) => {
  setDateLocale(locale);
  expect(readNumber(typed)).toBe(value);
});

test.each(['en', 'de', 'fr', 'sv', 'tr', 'ru', 'pl', 'pt-br', 'zh-cn'])(
  'in "%s" written numbers are read back',
  (locale) => {
    setDateLocale(locale);
    // -12345.5 is long enough to get separators from `numberText`, 1500 isn't. Three decimals keep
    // -1.125 whole.
    for (const value of [0, 0.3, -1.125, 2.5, 1500, -12_345.5]) {
      expect([writeNumber(value), numberText(value, undefined, 3)].map(readNumber)).toEqual([value, value]);
    }
  },
);
