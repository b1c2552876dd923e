import './problems-history.css';
import '../../ui/table/data-table.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { listen } from '../../foundation/lifetime.ts';
import { fill, html } from '../../foundation/markup.ts';
import { namesOf } from '../../foundation/net/ask.ts';
import { onMessage, portOf } from '../../foundation/net/element-socket.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { isInSight } from '../../foundation/page/in-sight.ts';
import { SORT_DESCENDING } from '../../ui/table/data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { WebsocketDataSource } from '../../ui/table/websocket-data-source.ts';
import { problemMessages } from '../problem-messages.ts';
import { historyColumns } from './history-columns.ts';

const PAGE_SIZE = 50;

/** What this view stores in `history.state`. */
interface Place {
  historyRow?: string | undefined;
}

/** Every tactic and endgame that the user has tried, the latest first. Each leads to its problem. */
export class ProblemsHistory extends ComponentBase {
  static override componentName = 'problems-history';
  /** The index of the first row on the current page. */
  private _start = 0;

  constructor() {
    super();
    const { signal } = this._life;
    this.addEventListener('tap', ({ target }) => this._noteRow(target as Element), { signal });
  }

  async render(): Promise<void> {
    const messages = namesOf(problemMessages, 'get-problems-history');
    const socket = WebSocketClient.init([], { port: portOf(this) });
    fill(
      this,
      html`<ov-datatable class="ov-problems-history-datatable" no-elev></ov-datatable>
        <a class="ov-mobile-route-link ov-problems-history-start" href="/chess-tactics">${translate('Start solving')}</a>`,
    );
    const table = this.keep(this._table);
    listen(table, 'datatableFullRender', () => this._pageShown(), this._life.signal);
    table.setup({
      columns: historyColumns(),
      data: new WebsocketDataSource(socket, () => ({}), messages),
      maxRows: PAGE_SIZE,
      startIndex: 0,
      usePaginator: true,
      verticalScrolling: true,
      defaultSortColumnName: 'timestamp',
      sortDir: SORT_DESCENDING,
      noResultsString: translate('No attempts yet'),
    });
    // Meanwhile, the user may have solved problems on another device, or in another tab.
    const renew = () => isInSight(this) && table.updateData({ silently: true });
    onMessage(socket, 'connectionStarted', renew, this._life.signal);
    document.addEventListener('visibilitychange', renew, { signal: this._life.signal });
  }

  /** Requests the current page again. After a look at a problem, scrolls to its row. */
  refresh(): void {
    const { historyRow } = (history.state ?? {}) as Place;
    if (historyRow) this.querySelector(`.ov-dt-row[data-index="${historyRow}"]`)?.scrollIntoView({ block: 'center' });
    this._table.updateData();
  }

  /** Stores the index of a tapped row in the browser's history, so that `refresh` can scroll to it. */
  private _noteRow(target: Element): void {
    const row = target.closest('a')?.closest<HTMLElement>('.ov-dt-row');
    if (row) history.replaceState({ ...history.state, historyRow: row.dataset.index } satisfies Place, '');
  }

  /** Scrolls to the top of another page, because its button may be below the last row. */
  private _pageShown(): void {
    const { startIndex = 0 } = this._table.getSortAndOffset() ?? {};
    if (startIndex !== this._start) this.scrollIntoView();
    this._start = startIndex;
  }

  private get _table(): DataTable {
    return this.querySelector('ov-datatable') as DataTable;
  }
}

ComponentFactory.define(ProblemsHistory);
