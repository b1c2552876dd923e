import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { CollapsiblePanel } from './collapsible-panel.ts';
import { failureNote } from './panel-note.ts';
import type { ProblemList } from './views/list-tables.ts';

/** A section with a list about the current problem. Requests the list when opened, and keeps it for this problem. */
export abstract class ProblemListPanel<Row> extends CollapsiblePanel {
  protected _problemId: number | undefined;
  private readonly _reply = new LatestReply();
  private _rows: Row[] | 'unasked' | 'loading' | 'failed' = 'unasked';
  private _count = 0;
  private _moveNumOffset = 0;

  setProblemId(id: number | undefined): void {
    this._problemId = id;
    this._reply.forget();
    this._setRows('unasked');
  }

  /** Numbers the moves as in the source game. `plies` is the number of half-moves in it before the problem. */
  setMoveNumOffset(plies: number): void {
    this._moveNumOffset = Math.trunc((plies + 1) / 2);
  }

  reset(): void {
    this.hide();
    this.setProblemId(undefined);
  }

  /** The header's text. */
  protected abstract _countText(count: number): string;

  protected abstract _draw(list: ProblemList<Row>): Markup;

  protected abstract _fetch(problemId: number): Promise<Row[]>;

  protected _start(): void {
    const { signal } = this._life;
    const section = this._section;
    const opened = () => this._showList(true);
    section.on('collapsible-expanded', opened);
    onEnd(signal, () => section.unsubscribe('collapsible-expanded', opened));
  }

  protected _setCount(count: number): void {
    this._count = count;
    this._section.setHeaderContent(html`${this._countText(count)}`);
  }

  protected _ask(problemId: number | undefined): void {
    this.setProblemId(problemId);
    if (problemId === undefined) return;
    this._setRows('loading');
    const reply = this._reply.of(withWaitNotice(this._fetch(problemId)));
    reply.then((rows) => this._answered(rows)).catch(() => this._setRows('failed')); // also if the reply holds no list
  }

  protected _showList(show: boolean): void {
    if (show && (this._rows === 'unasked' || this._rows === 'failed')) this._ask(this._problemId);
    if (show) this._section.expand();
    else this._section.collapse();
  }

  /** Shows the rows and their number. The count in the problem's record is older: it lacks the mistake just made. */
  private _answered(rows: Row[]): void {
    this._setCount(rows.length);
    this._setRows(rows);
  }

  private _setRows(state: typeof this._rows): void {
    this._rows = state;
    if (state === 'unasked') this.replaceChildren();
    else if (state === 'failed') this.replaceChildren(failureNote(() => this._showList(true)));
    else {
      const rows = state === 'loading' ? undefined : state;
      fill(this, this._draw({ rows, expected: this._count, moveNumOffset: this._moveNumOffset }));
    }
  }
}
