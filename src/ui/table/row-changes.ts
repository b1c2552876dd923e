import { Logger } from '../../foundation/logger.ts';
import type { AddedRow, DeletedRow, Row } from './data-source.ts';
import type { TableDef } from './table-def.ts';

/**
 * How a row goes. Until `removeMarkedRows`, 'mark' leaves it in sight, and 'keep place' leaves nothing but its place,
 * for the rows that are to follow it.
 */
export type Removal = 'now' | 'mark' | 'keep place';

/** What the changes have the page do. */
export interface RowView {
  insertRow(row: Row, previous: Row | null | undefined): void;
  removeRow(row: Row, how: Removal): void;
  /** False when there were none. */
  removeMarkedRows(): boolean;
}

/** The ms between two passes, unless the definition says otherwise. */
export const DEFAULT_CULL_PERIOD = 4500;
const logger = new Logger('datatable');

/**
 * Shows the single rows that a source adds and removes. Until the first pass each change shows at once; from then on a
 * table with `delayCull` collects them for the next pass, until its rows are shown anew.
 */
export class RowChanges {
  private readonly _def: TableDef;
  private readonly _view: RowView;
  private _holdsBack = false;
  private _added: AddedRow[] = [];
  private _nextPass: ReturnType<typeof setTimeout> | undefined;
  private _quiet: ReturnType<typeof setTimeout> | undefined;

  constructor(def: TableDef, view: RowView) {
    this._def = def;
    this._view = view;
  }

  destroy(): void {
    clearTimeout(this._nextPass);
    clearTimeout(this._quiet);
  }

  /** True for a moment after rows have moved, as the finger may have meant another one. */
  get ignoresTaps(): boolean {
    return this._quiet !== undefined;
  }

  add(change: AddedRow): void {
    if (this._holdsBack && this._def.delayCull && !change.dontDelay) this._added.push(change);
    else this._view.insertRow(change.row, change.previous);
  }

  remove({ row, dontDelay }: DeletedRow): void {
    this._forgetAddition(row);
    if (this._def.delayCull && !dontDelay) this._view.removeRow(row, 'mark');
    else this._view.removeRow(row, this._added.some(({ previous }) => previous === row) ? 'keep place' : 'now');
  }

  /** Shows the changes held back. */
  flush(): void {
    const { delayCull, supressRowClickAfterCull } = this._def;
    const added = this._added.splice(0);
    this._holdsBack = true;
    for (const { row, previous } of added) this._view.insertRow(row, previous);
    const hasChanged = this._view.removeMarkedRows() || added.length > 0;
    if (hasChanged && delayCull && supressRowClickAfterCull) this._ignoreTaps(supressRowClickAfterCull);
  }

  /** Shows held changes now and every `cullPeriod` from now on. */
  pass(): void {
    this.flush();
    if (this._def.delayCull) {
      this._nextPass = setTimeout(() => this.pass(), this._def.cullPeriod ?? DEFAULT_CULL_PERIOD);
    }
  }

  /** Forgets the changes held back, for rows that are shown anew. */
  reset(): void {
    this._added = [];
    this._holdsBack = false;
  }

  /** Forgets additions that a page has brought. */
  forget(rows: readonly Row[]): void {
    this._added = this._added.filter(({ row }) => !rows.includes(row));
  }

  /** A row that came and went between two passes never shows; the rows that were to follow it take its place. */
  private _forgetAddition(row: Row): void {
    const place = this._added.findIndex((change) => change.row === row);
    if (place < 0) return;
    const [gone, ...later] = this._added.splice(place);
    const heirs = later.filter(({ previous }) => previous === row);
    this._added.push(
      ...heirs.map((change) => ({ ...change, previous: gone?.previous })),
      ...later.filter(({ previous }) => previous !== row),
    );
  }

  private _ignoreTaps(time: number): void {
    clearTimeout(this._quiet);
    logger.log('started supressing clicks');
    this._quiet = setTimeout(() => {
      this._quiet = undefined;
      logger.log('stopped supressing clicks');
    }, time);
  }
}
