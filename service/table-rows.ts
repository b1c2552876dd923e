import type { Data } from './messages.ts';

/** The part of a long table that the client asks for, sorted as it says. A count of -1 means all the rest. */
export function requestedRows(rows: Data[], { startIndex, count, sortBy, sortDir }: Data): Data {
  const key = String(sortBy ?? 'timestamp');
  const sign = sortDir === 'ASC' ? 1 : -1;
  const compare = (a: Data, b: Data) => {
    const [x, y] = [a[key], b[key]];
    return typeof x === 'string' ? x.localeCompare(String(y)) : Number(x) - Number(y);
  };
  const start = Math.max(0, Number(startIndex) || 0);
  const sorted = rows.sort((a, b) => sign * compare(a, b));
  const end = Number(count) > 0 ? start + Number(count) : undefined;
  return { data: sorted.slice(start, end), totalLength: rows.length };
}
