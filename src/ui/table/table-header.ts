import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import { alignmentClass, selectBox } from './cells.ts';
import { SORT_ASCENDING } from './data-source.ts';
import type { TableColumn, TableDef } from './table-def.ts';

/** The classes of the header by which the rows are sorted. */
export const SORT_CLASSES = {
  sort_ascending: 'ov-data-table__header--sorted-ascending',
  sort_descending: 'ov-data-table__header--sorted-descending',
};

/** The row of column headers. */
export function headerMarkup(columns: readonly TableColumn[], selectable: boolean): Markup {
  const cells = columns.map((column, index) => {
    const { label, sortable, className, csvOnly } = column;
    const classes = ['ov-dt-header', sortable && 'ov-dt-sortable', alignmentClass(column), className];
    const content = sortable ? html`<button type="button">${trusted(label)}</button>` : trusted(label);
    return (
      !csvOnly &&
      html`<th scope="col" class="${classes.filter(Boolean).join(' ')}" data-index="${index}" data-column="${column.name}">${content}</th>`
    );
  });
  return html`<tr>${selectable && html`<th>${selectBox(translate('Select all'))}</th>`}${cells}</tr>`;
}

/** Marks the sort column's header. The row isn't drawn again: it may have the focus, or be scrolled sideways. */
export function showSorting(head: Element, { columns, sortColumn, sortDir }: TableDef): void {
  const order = sortDir === SORT_ASCENDING ? 'ascending' : 'descending';
  for (const cell of head.querySelectorAll<HTMLElement>('.ov-dt-header')) {
    const sorted = columns[Number(cell.dataset.index)] === sortColumn ? order : null;
    cell.classList.toggle(SORT_CLASSES.sort_ascending, sorted === 'ascending');
    cell.classList.toggle(SORT_CLASSES.sort_descending, sorted === 'descending');
    cell.ariaSort = sorted;
  }
}
