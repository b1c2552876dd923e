import { expect, test } from 'vitest';
import { byField, sortRows } from './sorting.ts';

test.each([
  ['texts', ['b', null, 'B', 'a', undefined, '', 'C']],
  ['numbers', [10, 9, null, -1, 0, 9]],
  ['dates', [new Date(5), null, new Date(1), new Date(3)]],
])('%s sorted by their keys stand as the comparison would put them', (_, values) => {
  const compare = byField('value');
  for (const direction of ['ASC', 'DESC', undefined] as const) {
    const rows = values.map((value, place) => ({ value, place }));
    const expected = [...rows].sort((a, b) => compare(a, b, direction));
    sortRows(rows, compare, direction);
    expect(rows).toEqual(expected);
  }
});
