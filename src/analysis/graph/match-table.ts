/*
 * Connects the rows from `matchRows` to a data table with one column for the figure's name and one
 * for each side. Setup happens once, and `show` then swaps the rows of the same data source for
 * each game. The first two imports are there for their side effects, because a type-only import
 * loads nothing at run time.
 */
import '../../ui/table/data-table.ts';
import '../../ui/notices/tooltip.ts';
import type { Deviations } from '../../chess/game-evals.ts';
import { BLACK, Piece, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { ArrayDataSource } from '../../ui/table/array-data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { ColumnType, type TableColumn } from '../../ui/table/table-def.ts';
import { matchRows } from './match-rows.ts';

/** Sets up a table that can show one game after another. The owner must call `destroy`. */
export function setUpMatchTable(table: DataTable): { show(deviations: Deviations): void; destroy(): void } {
  const data = new ArrayDataSource();
  // The cells are finished texts such as "3 (37.5%)" or "-", so no column is treated as numeric.
  const type = ColumnType.NONNUMERIC_TYPE;
  const columns: TableColumn[] = [
    {
      label: html`<span class="ov-accessible-content">${translate('Stats')}</span>`,
      name: 'name',
      type,
      render(name, _row, _column, rowClasses) {
        rowClasses.push('ov-mobile-tooltip');
        return name;
      },
    },
    { label: Piece.colourToText(WHITE), name: 'white', type },
    { label: Piece.colourToText(BLACK), name: 'black', type },
  ];
  table.setup({ columns, data, usePaginator: false, dontUpdateOnSetup: true });
  return {
    show(deviations) {
      // The new rows must be in the source before the table is told to update.
      data.setData(matchRows(deviations));
      table.updateData();
    },
    destroy: () => table.destroy(),
  };
}
