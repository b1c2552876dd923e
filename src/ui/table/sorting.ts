import { compareTexts } from '../../foundation/i18n/collation.ts';
import { Comparer } from '../../foundation/util/numbers.ts';
import { fieldOf, type Row, SORT_ASCENDING, type SortDirection, type SortFunction } from './data-source.ts';

/** The field by which each function of `byField` compares. */
const fields = new WeakMap<SortFunction, string>();

/** The default order of a column: texts by the alphabet, ignoring case, and rows without a value last. */
export function byField(name: string): SortFunction {
  const compare: SortFunction = (a, b, direction) =>
    Comparer.compare(fieldOf(a, name), fieldOf(b, name), direction !== SORT_ASCENDING);
  fields.set(compare, name);
  return compare;
}

/** Sorts in place. Rows that tie keep their order. Without a function, does nothing. */
export function sortRows(rows: Row[], compare?: SortFunction | null, direction?: SortDirection | null): void {
  if (!compare) return;
  const name = fields.get(compare);
  if (name === undefined) rows.sort((a, b) => compare(a, b, direction ?? undefined));
  else sortByKeys(rows, name, direction === SORT_ASCENDING ? 1 : -1);
}

/** Gives the order of `byField`, but reads and folds each value once instead of at every comparison. */
function sortByKeys(rows: Row[], name: string, sign: number): void {
  const keyed: { row: Row; value: unknown; key: string | number }[] = [];
  const without: Row[] = [];
  for (const row of rows) {
    const value = fieldOf(row, name);
    if (value === undefined || value === null) without.push(row);
    else keyed.push({ row, value, key: typeof value === 'string' ? value.toLowerCase() : (value.valueOf() as number) });
  }
  keyed.sort((a, b) => (a.key < b.key ? -sign : a.key > b.key ? sign : 0));
  // Comparing by a language's alphabet is slow, and takes far fewer steps when the rows are nearly sorted.
  if (keyed.every(({ key }) => typeof key === 'string')) {
    keyed.sort((a, b) => sign * compareTexts(a.value as string, b.value as string));
  }
  let place = 0;
  for (const { row } of keyed) rows[place++] = row;
  for (const row of without) rows[place++] = row;
}
