/*
 * Measures how fast a table sorts 10,000 rows and how fast a live one swaps a single row. Both
 * groups build the table in their setup, outside the measured function, and fill it with computed
 * players, so that runs compare the same data. Each measured function ends by reading the table's
 * box, which forces the browser to lay it out within the measured time.
 */
import { bench, describe } from 'vitest';
import '../../styles/app.css';
import { ArrayDataSource } from './array-data-source.ts';
import { DataTable } from './data-table.ts';
import type { TableDef } from './table-def.ts';

const NAMES = ['Rosalind', 'bishop_b', 'Endgame_Eva', 'petrosian', 'Fianchetto'];
/**
 * The multipliers share no factor with their moduli, so 10,000 players get different numbers and
 * ratings in a scattered order. Player 1 is bishop_b7919 with 800 + 4674 / 10 = 1267.4.
 */
const player = (i: number) => ({
  name: `${NAMES[i % 5]}${(i * 7919) % 10_007}`,
  rating: 800 + ((i * 104_729) % 20_011) / 10,
  share: (i % 97) / 97,
  seconds: i % 600,
});
const players = (length: number) => Array.from({ length }, (_, i) => player(i));

function open(def: Partial<TableDef>): DataTable {
  const table = new DataTable();
  document.body.replaceChildren(table);
  table.setup({
    columns: [
      { label: 'Name', name: 'name', type: DataTable.NONNUMERIC_TYPE, sortable: true },
      { label: 'Rating', name: 'rating', type: DataTable.NUMERIC_TYPE, rounding: 1, sortable: true },
      { label: 'Share', name: 'share', type: DataTable.PERCENTAGE_TYPE, rounding: 1 },
      { label: 'Time', name: 'seconds', type: DataTable.SECONDS_TYPE },
    ],
    ...def,
  });
  return table;
}

describe('10,000 rows sorted and a page of 50 laid out, within 50 ms', () => {
  const unsorted = players(10_000);
  const data = new ArrayDataSource();
  let table: DataTable;
  for (const name of ['name', 'rating']) {
    const setup = () => {
      table = open({ data, maxRows: 50, defaultSortColumnName: name });
    };
    const sort = () => {
      // A fresh copy in the first order, so that no round can start from rows that are already
      // sorted.
      data.setData([...unsorted]);
      table.sort();
      table.getBoundingClientRect();
    };
    bench(`by ${name}`, sort, { setup });
  }
});

// At 50 changes a second, a frame of 16 ms has one to show.
describe('a live table of 300 rows, laid out within a frame', () => {
  const rows = players(300);
  const data = new ArrayDataSource(rows);
  let table: DataTable;
  let count = 0;
  const setup = () => {
    table = open({ data, usePaginator: false, incrementalEventDrivenDataSource: true });
  };
  const change = () => {
    // Steps of 37 reach all 300 places before one repeats: 37, 74 and so on, with the ninth at 333
    // - 300 = 33.
    const place = (++count * 37) % rows.length;
    const row = player(count);
    data.fire('deleted', { row: rows.splice(place, 1, row)[0] as object });
    // At place 0 there is no row before, and previous is undefined.
    data.fire('added', { row, previous: rows[place - 1] });
    table.getBoundingClientRect();
  };
  bench('one row goes and one comes', change, { setup });
});
