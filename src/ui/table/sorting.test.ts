/*
 * Checks that sorting by keys read once, as `sortRows` does for a `byField` function, gives the
 * same order as calling that function for each comparison, and that texts follow the set locale's
 * alphabet.
 */
import { afterEach, expect, test } from 'vitest';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import { byField, sortRows } from './sorting.ts';

afterEach(() => setDateLocale('en'));

test.each([
  ['texts', ['b', null, 'B', 'a', undefined, '', 'C', 'ä', 'Straße', 'strasse']],
  ['numbers', [10, 9, null, -1, 0, 9]],
  ['dates', [new Date(5), null, new Date(1), new Date(3)]],
])('%s sorted by their keys stand as the comparison would put them', (_, values) => {
  const compare = byField('value');
  for (const direction of ['ASC', 'DESC', undefined] as const) {
    // `place` tells equal values apart, so the two 9s must also keep their order.
    const rows = values.map((value, place) => ({ value, place }));
    const expected = [...rows].sort((a, b) => compare(a, b, direction));
    sortRows(rows, compare, direction);
    expect(rows).toEqual(expected);
  }
});

test.each([
  ['de', 'apfel Äpfel Bär zu Zug'],
  ['sv', 'Zebra Ål Ärla Öl'],
  ['tr', 'Cam Çift Hızlı Irmak İzmir'],
  ['ru', 'ёж Ель Жук'],
])('in "%s" the alphabet goes %s', (locale, expected) => {
  setDateLocale(locale);
  const rows = expected.split(' ').map((name) => ({ name }));
  // Starts in descending order of code units, so that an untouched array can't pass.
  const mixed = [...rows].sort((a, b) => (a.name < b.name ? 1 : -1));
  sortRows(mixed, byField('name'), 'ASC');
  expect(mixed).toEqual(rows);
});
