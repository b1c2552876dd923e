import { EventAggregator } from '../../foundation/events.ts';
import type { DataSource, DataSourceEvents, SortDirection } from '../../ui/table/data-source.ts';
import type { AvlRowSource, RowOrder } from './avl-row-source.ts';

interface RowWindowEvents extends DataSourceEvents {
  /** The rows from `place` on have moved: at once, or when the table shows its collected changes. */
  moved: { place: number; atOnce: boolean };
}

/** More rows than any phone shows at once. */
const FIRST_ROWS = 40;
const MORE_ROWS = 10;
/** How much of a frame new rows may take. The rest of them follow in the next frames. */
const FRAME_MS = 4;

/**
 * Gives a table only the first rows of a long live list, and more as the user scrolls, so that hidden rows cost no
 * time. Passes changes on once per frame, however many there are.
 */
export class RowWindow<T extends object> extends EventAggregator<RowWindowEvents> implements DataSource {
  private readonly _source: AvlRowSource<T>;
  private _maxRows = FIRST_ROWS;
  /** The rows that the table has, in their order. */
  private _drawn: T[] = [];
  /**
   * The rows removed since the last frame, and whether that must show at once. `_urgent` has the new rows that must.
   */
  private readonly _gone = new Map<T, boolean>();
  private readonly _urgent = new Set<T>();
  private _isFlushing = false;
  private _isSorting = false;
  private _frame: number | undefined;

  constructor(source: AvlRowSource<T>) {
    super();
    this._source = source;
    source.on('added', ({ row, dontDelay }) => {
      if (dontDelay) this._urgent.add(row as T);
      this._plan();
    });
    source.on('deleted', ({ row, dontDelay = false }) => {
      this._urgent.delete(row as T);
      if (!this._gone.has(row as T)) this._gone.set(row as T, dontDelay);
      this._plan();
    });
    source.on('flush', () => {
      this._isFlushing = true;
      this._plan();
    });
  }

  override destroy(): void {
    if (this._frame !== undefined) cancelAnimationFrame(this._frame);
    this._frame = undefined;
  }

  /** Call it when the source has been emptied. */
  clear(): void {
    this.destroy();
    this._maxRows = FIRST_ROWS;
    this._drawn = [];
    this._gone.clear();
    this._urgent.clear();
  }

  /** Draws more rows, because the user is about to reach the last one. */
  grow(): void {
    if (this._drawn.length < this._maxRows || this._drawn.length >= this._source.getLength()) return;
    this._maxRows += MORE_ROWS;
    this._plan();
  }

  /** Sorts the rows again. The table has already removed them. */
  setSortFunction(order: RowOrder<T> | undefined, direction: SortDirection | undefined): void {
    this._isSorting = true;
    this._source.setSortFunction(order, direction);
    this._isSorting = false;
    this.clear();
    this._draw();
  }

  isDataPending(): boolean {
    return false;
  }

  getDataRange(start: number, count = -1): T[] {
    return this._drawn.slice(start, count < 0 ? undefined : start + count);
  }

  getData(index: number): T | null {
    return this._source.getData(index);
  }

  getLength(): number {
    return this._source.getLength();
  }

  private _plan(): void {
    if (!this._isSorting) this._frame ??= requestAnimationFrame(() => this._draw());
  }

  private _draw(): void {
    const end = performance.now() + FRAME_MS;
    this._frame = undefined;
    this._takeAway();
    const rows = this._source.getDataRange(0, this._maxRows);
    let previous: T | null = null;
    for (const [place, row] of rows.entries()) {
      if (this._drawn[place] !== row) {
        if (performance.now() > end) {
          this._plan();
          return;
        }
        // A new last row moves no other row, so it needn't wait.
        const isLast = place === this._drawn.length;
        this._drawn.splice(place, 0, row);
        const atOnce = this._urgent.has(row);
        this.fire('added', { row, previous, dontDelay: atOnce || isLast });
        if (!isLast) this.fire('moved', { place, atOnce });
      }
      previous = row;
    }
    // Rows that others have pushed out of the window
    for (const row of this._drawn.splice(rows.length)) this.fire('deleted', { row, dontDelay: true });
    this._urgent.clear();
    if (this._isFlushing) this.fire('flush');
    this._isFlushing = false;
  }

  private _takeAway(): void {
    for (const [row, dontDelay] of this._gone) {
      const place = this._drawn.indexOf(row);
      if (place < 0) continue;
      this._drawn.splice(place, 1);
      this.fire('deleted', { row, dontDelay });
      this.fire('moved', { place, atOnce: dontDelay });
    }
    this._gone.clear();
  }
}
