import { TapEvent } from '../../foundation/input/tap.ts';

/**
 * Lets the keyboard tap a table's rows. They are one stop of the tab key; up, down, Home and End go from row to row,
 * and Enter or the space bar taps.
 */
export class RowKeys {
  private readonly _section: HTMLTableSectionElement;
  private readonly _rows: string;
  private _stop: HTMLTableRowElement | undefined;

  /** `rows` selects the rows that can be tapped. */
  constructor(section: HTMLTableSectionElement, signal: AbortSignal, rows = '.ov-dt-row[data-index]') {
    this._section = section;
    this._rows = rows;
    section.addEventListener('keydown', (event) => this._pressed(event), { signal });
    section.addEventListener('click', (event) => this._clicked(event), { signal });
    section.addEventListener('focusin', ({ target }) => this._isRow(target) && this._offer(target), { signal });
    this._offer(section.rows[0]);
  }

  /** Runs a change that may remove the focused row. The row that takes its place then gets the focus. */
  around<Result>(change: () => Result): Result {
    const place = this._stop === document.activeElement ? this._stop.sectionRowIndex : undefined;
    const result = change();
    if (this._stop?.parentNode) return result;
    const { rows } = this._section;
    this._offer(rows[Math.min(place ?? 0, rows.length - 1)]);
    if (place !== undefined) this._stop?.focus({ preventScroll: true });
    return result;
  }

  private _offer(row: Element | undefined): void {
    if (this._stop) this._stop.tabIndex = -1;
    this._stop = this._isRow(row) ? row : undefined;
    if (!this._stop) return;
    this._stop.tabIndex = 0;
    this._stop.setAttribute('aria-labelledby', this._stop.id); // otherwise a screen reader would read none of its cells
  }

  /** False for the row "No results", and for a control inside a row, which handles its own keys. */
  private _isRow(target: unknown): target is HTMLTableRowElement {
    return target instanceof Element && target.parentNode === this._section && target.matches(this._rows);
  }

  private _pressed(event: KeyboardEvent): void {
    const { target: row, key } = event;
    if (!this._isRow(row) || event.altKey || event.ctrlKey || event.metaKey) return;
    const goal = this._goal(key, row);
    if (goal) {
      this._offer(goal);
      this._stop?.focus();
    } else if (key === 'Enter' || key === ' ') row.click();
    else return;
    event.preventDefault();
    event.stopPropagation(); // these keys also step through a game
  }

  /** A screen reader also clicks the row itself, without any pointer that would make a tap. */
  private _clicked(click: MouseEvent): void {
    if (click.detail === 0 && this._isRow(click.target)) click.target.dispatchEvent(new TapEvent(click));
  }

  private _goal(key: string, row: Element): Element | null {
    if (key === 'ArrowDown') return row.nextElementSibling ?? row;
    if (key === 'ArrowUp') return row.previousElementSibling ?? row;
    if (key === 'Home') return this._section.firstElementChild;
    return key === 'End' ? this._section.lastElementChild : null;
  }
}
