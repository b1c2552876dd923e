/*
 * Defines the `loop-stats` element, which shows loops as a compact table without pages. `setLoops`
 * creates the inner table and gives it the rows and the columns from `columns`, and the table is
 * destroyed when the element leaves the document.
 */
import './loop-stats.css';
import '../../ui/table/data-table.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html } from '../../foundation/markup.ts';
import { TimeDisplay } from '../../foundation/time/time-display.ts';
import { ArrayDataSource } from '../../ui/table/array-data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { ColumnType, type TableColumn } from '../../ui/table/table-def.ts';
import type { Loop } from './loop-messages.ts';

const MAX_ROWS = 5000;

/** A table of how each round through a looping set went. */
export class LoopStats extends HTMLElement {
  /**
   * Null until `setLoops` has created the table.
   */
  private get _table(): DataTable | null {
    return this.querySelector<DataTable>('ov-datatable');
  }

  /** Call it once. */
  setLoops(loops: Loop[]): void {
    fill(this, html`<ov-datatable no-elev></ov-datatable>`);
    const data = new ArrayDataSource(loops);
    this._table?.setup({ columns: columns(), data, maxRows: MAX_ROWS, usePaginator: false, compact: true });
  }

  /**
   * The optional call matters when the element is removed before any loops have arrived, for
   * example because the dialog was closed early.
   */
  disconnectedCallback(): void {
    this._table?.destroy();
  }
}

/**
 * Two columns read `sl`: one shows the start itself, the other passes the whole loop to
 * `duration`. Loop numbers count from 0, so `lc` 0 is shown as 1.
 */
function columns(): TableColumn[] {
  const { NUMERIC_TYPE, NONNUMERIC_TYPE, SMART_DATE_TYPE, SECONDS_TYPE, PERCENTAGE_TYPE } = ColumnType;
  return [
    { label: '#', name: 'lc', type: NUMERIC_TYPE, render: (number: number) => number + 1 },
    { label: translate('Done'), name: 'done', type: NUMERIC_TYPE },
    { label: translate('Started'), name: 'sl', type: SMART_DATE_TYPE },
    { label: translate('Duration'), name: 'sl', type: NONNUMERIC_TYPE, render: (_, loop: Loop) => duration(loop) },
    { label: translate('Spent'), name: 'spent', type: SECONDS_TYPE },
    { label: translate('Accuracy'), name: 'accuracy', type: PERCENTAGE_TYPE, rounding: 1 },
    { label: translate('Perf'), name: 'perf', type: NUMERIC_TYPE, rounding: 1 },
  ];
}

/**
 * Both times may be numbers or texts, and `Date` turns either into milliseconds. An end three
 * hours after the start gives 10,800,000. A loop without an end shows a dash.
 */
function duration({ sl, el }: Loop): string {
  return el ? TimeDisplay.getHumanDuration(Number(new Date(el)) - Number(new Date(sl)), true) : '-';
}

customElements.define('loop-stats', LoopStats);
