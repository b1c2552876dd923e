import type { RangeRequest } from '../../src/ui/table/websocket-data-source.ts';
import type { Data, Unchecked } from '../answers.ts';

/**
 * The requested part of a long table, sorted as requested. Rows without the sorted field keep their order. A `count` of
 * -1 means all the rest.
 */
export function requestedRows<Row extends object>(
  rows: Row[],
  { startIndex, count, sortBy, sortDir }: Unchecked<RangeRequest>,
) {
  const key = String(sortBy ?? 'timestamp');
  const sign = sortDir === 'ASC' ? 1 : -1;
  const compare = (a: Row, b: Row) => {
    const [x, y] = [(a as Data)[key], (b as Data)[key]];
    return typeof x === 'string' ? x.localeCompare(String(y)) : Number(x) - Number(y);
  };
  const start = Math.max(0, Number(startIndex) || 0);
  const sorted = rows.sort((a, b) => sign * compare(a, b));
  const end = Number(count) > 0 ? start + Number(count) : undefined;
  return { data: sorted.slice(start, end), totalLength: rows.length };
}

/** The requested part of a history, the latest item first. Only the requested items are written as rows. */
export function latestRows<Item, Row>(
  history: readonly Item[],
  { startIndex, count }: Unchecked<RangeRequest>,
  write: (item: Item, index: number) => Row,
) {
  const end = Math.max(0, history.length - Math.max(0, Number(startIndex) || 0));
  const start = Number(count) > 0 ? Math.max(0, end - Number(count)) : 0;
  const data = history.slice(start, end).map((item, i) => write(item, start + i));
  return { data: data.reverse(), totalLength: history.length };
}
