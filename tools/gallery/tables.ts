/*
 * Fills a page of the component gallery with data tables that get their rows in several ways. Each
 * table is described by a definition with its columns, options and mostly a data source, and one
 * function turns a definition into an element in a section. One table asks the service over a web
 * socket, and buttons above it tell the test server how to spoil the next reply. Others read
 * arrays in memory, one has no data, and one listens to a source that adds and removes rows on a
 * timer, started once the tables are set up.
 */
import { EventAggregator } from '../../src/foundation/events.ts';
import { html } from '../../src/foundation/markup.ts';
import { WebSocketClient } from '../../src/foundation/net/socket.ts';
import { snackbar } from '../../src/ui/notices/snackbar.ts';
import { ArrayDataSource } from '../../src/ui/table/array-data-source.ts';
import type { DataSource, DataSourceEvents } from '../../src/ui/table/data-source.ts';
import { DataTable } from '../../src/ui/table/data-table.ts';
import type { TableAction, TableDef } from '../../src/ui/table/table-def.ts';
import { WebsocketDataSource } from '../../src/ui/table/websocket-data-source.ts';
import { type Attempt, attempts } from './attempts.ts';
import { addSection } from './section.ts';

const results = ['ov-correct', 'ov-correct-lost-rating', 'ov-wrong'];
/**
 * Names the request both for the data source of the served table and for the faults posted to the
 * server. The two must agree, or a fault would be set for a message that this table does not send.
 */
const MESSAGE = 'get-sample-attempts';
/** What the service does with the next request, by the labels of the buttons. */
const FAULTS = {
  Late: { delay: 3000 },
  Lost: { swallow: true },
  Doubled: { double: true },
  Refused: { reply: { errorResult: 'systemDown' } },
  'Cut off': { drop: 'before' },
};

/** Seeks that come and go, as on a busy evening. */
class SeekSource extends EventAggregator<DataSourceEvents> implements DataSource {
  private readonly _seeks: object[] = [];

  /**
   * Call it once: a second call would run another timer, with a count of its own, on the same
   * list. The list reaches seven rows within a step and is back at six when the step ends.
   */
  start(): void {
    const names = ['rosalind_k', 'bishop_b5', 'endgame_eva', 'petrosian64', 'fianchetto'];
    let count = 0;
    setInterval(() => {
      // With count 7 this is endgame_eva (7 % 5 = 2), rated 1217 (917 % 900 = 17), at speed 3+2.
      // Ratings stay between 1200 and 2099.
      const row = { name: names[count % 5], rating: 1200 + ((count * 131) % 900), speed: `${(count % 5) + 1}+2` };
      // The last row is read before the push, so it is the one that the new row follows. For the
      // first row it is undefined.
      this.fire('added', { row, previous: this._seeks.at(-1) });
      this._seeks.push(row);
      // Nothing goes until there are seven rows. The index is at most 5 and the new row is at 6,
      // so a row is never removed in the step that adds it. At count 6 the first row goes.
      const gone = this._seeks.length > 6 && this._seeks.splice(count % 6, 1)[0];
      if (gone) this.fire('deleted', { row: gone });
      count++;
    }, 700);
  }
  /**
   * Ignores any range asked for and hands out the list itself, not a copy, so a caller that
   * changed it would change the source.
   */
  getDataRange = () => this._seeks;
  /**
   * Does nothing, so rows stay in the order of their arrival. No column of the live table is
   * sortable.
   */
  setSortFunction = () => {};
  getData = (index: number) => this._seeks[index];
  getLength = () => this._seeks.length;
  isDataPending = () => false;
}

const seeks = new SeekSource();
const socket = WebSocketClient.init([], { port: Number(location.port), ssl: false });
/**
 * Two definitions share this action. It works for both because the table comes in as an argument.
 */
const saveAsCsv: TableAction = {
  iconName: 'file_download',
  actionTitle: 'Save as CSV',
  actionFunction: (table) => table.getCsv(),
};
const served: TableDef = {
  className: 'gallery-served',
  data: new WebsocketDataSource(socket, () => ({}), [MESSAGE, `${MESSAGE}-result`]),
  maxRows: 5,
  sortDir: 'ASC',
  defaultSortColumnName: 'attempt',
  usePaginatorActions: true,
  actions: [saveAsCsv],
  columns: [
    { label: '#', name: 'attempt', sortable: true },
    { label: 'Type', name: 'type', type: DataTable.NONNUMERIC_TYPE, sortable: true },
    { label: 'Rating', name: 'rating', type: DataTable.NUMERIC_TYPE, rounding: 0, sortable: true },
    { label: 'Time', name: 'time', type: DataTable.SECONDS_TYPE, sortable: true },
  ],
};
/**
 * The keys become the titles of the sections, and their order here is the order on the page. The
 * two tables of attempts get an array each, by spread and by slice, so reordering one leaves the
 * other as it is.
 */
const tables: Record<string, TableDef> = {
  'Solving history': {
    data: new ArrayDataSource([...attempts]),
    maxRows: 8,
    sortDir: 'DESC',
    defaultSortColumnName: 'date',
    verticalScrolling: true,
    columns: [
      { label: '#', name: 'attempt', sortable: true },
      { label: 'Date', name: 'date', type: DataTable.TIME_COMPONENT_TYPE, sortable: { defaultDirection: 'DESC' } },
      {
        label: 'Prob #',
        name: 'problem',
        sortable: true,
        render: (value, row: Attempt, _column, rowClasses) => {
          // The list of classes is changed in place, and only the content of the cell is returned.
          // The class follows the number of the attempt, not its outcome: attempt 7 gives 7 % 3 =
          // 1, so 'ov-correct-lost-rating'.
          rowClasses.push(results[row.attempt % 3] ?? '');
          return html`<a class="ov-mobile-route-link" href="#dark">${String(value)}</a>`;
        },
      },
      { label: 'Rating', name: 'rating', type: DataTable.NUMERIC_TYPE, rounding: 1, sortable: true },
      { label: 'Type', name: 'type', sortable: true },
      { label: 'Av time', name: 'average', type: DataTable.SECONDS_TYPE, sortable: true },
      { label: 'Time', name: 'time', type: DataTable.SECONDS_TYPE, sortable: true },
      { label: 'After first', name: 'first', type: DataTable.SECONDS_TYPE, sortable: true },
      { label: 'User rating', name: 'userRating', type: DataTable.NUMERIC_TYPE, rounding: 1, sortable: true },
      { label: 'Mistake', name: 'mistake', sortable: true },
    ],
  },
  'Table to choose from': {
    data: new ArrayDataSource(attempts.slice(0, 14)),
    maxRows: 5,
    rowChoices: [5, 10, 50],
    highlightSelectedRow: true,
    actions: [saveAsCsv],
    columns: [
      { label: 'Type', name: 'type', type: DataTable.NONNUMERIC_TYPE, sortable: true },
      { label: 'Rating', name: 'rating', type: DataTable.NUMERIC_TYPE, rounding: 0, sortable: true },
      { label: 'Time', name: 'time', type: DataTable.CONCISE_DURATION_TYPE, sortable: true },
    ],
  },
  'Live table': {
    data: seeks,
    usePaginator: false,
    incrementalEventDrivenDataSource: true,
    delayCull: true,
    cullPeriod: 3000,
    supressRowClickAfterCull: 370,
    columns: [
      { label: 'Player', name: 'name', type: DataTable.NONNUMERIC_TYPE },
      { label: 'Rating', name: 'rating' },
      { label: 'Time', name: 'speed' },
    ],
  },
  'Empty table': { columns: [{ label: 'Player', name: 'name' }] },
};

/** Shows a table from the service, a long one, one to choose from, one that changes by itself and an empty one. */
export function show(page: Element): void {
  addTable(addFaultButtons(page), served);
  for (const [title, def] of Object.entries(tables)) addTable(addSection(page, title), def);
  seeks.start();
}

function addTable(section: Element, def: TableDef): void {
  const table = new DataTable();
  table.toggleAttribute('no-elev', true);
  table.toggleAttribute('selectable', Boolean(def.highlightSelectedRow));
  section.append(table);
  // Noted before setup receives the definition, so that nothing setup does with that object can
  // change the answer.
  const isEmpty = !def.data;
  table.setup(def);
  // The cast to Attempt holds because the one definition with this flag takes its rows from the
  // attempts.
  if (def.highlightSelectedRow)
    table.on('rowClicked', ({ row }) => snackbar.showToast(`Attempt ${(row as Attempt).attempt}`));
  if (isEmpty) table.appendRowData([]); // makes the table say that it is empty
}

function addFaultButtons(page: Element): Element {
  const buttons = Object.keys(FAULTS).map(
    (name) => html`<button class="ov-text-button ov-text-button--raised">${name}</button>`,
  );
  const section = addSection(page, 'From the service', html`<div class="row">${buttons}</div>`);
  // Keys and entries of FAULTS come in the same order, so button i belongs to fault i. The table
  // joins the section later, so buttons of its own cannot shift the count.
  Object.entries(FAULTS).forEach(([name, fault], i) => {
    section.querySelectorAll('button')[i]?.addEventListener('click', async () => {
      // For 'Late' the body is {"on":"get-sample-attempts","delay":3000}.
      const body = JSON.stringify({ on: MESSAGE, ...fault });
      await fetch('/test/fault', { method: 'POST', headers: { 'content-type': 'application/json' }, body });
      snackbar.showToast(`Next reply: ${name}`);
    });
  });
  return section;
}
