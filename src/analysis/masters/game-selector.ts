import './selector.css';
import '../../ui/controls/button.ts';
import '../../ui/controls/icon.ts';
import '../../ui/table/data-table.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import { ArrayDataSource } from '../../ui/table/array-data-source.ts';
import { SORT_ASCENDING } from '../../ui/table/data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { guessMessages, withPlayers } from './messages.ts';
import type { GtmGameList, GtmGameListEntry } from './records.ts';
import { selectorColumns } from './selector-columns.ts';

/** The screen for which a game is chosen. */
interface SelectorHost {
  socket: WebSocketClient;
  setBusy(): void;
  setNonbusy(): void;
  choose(playgmId: number): void;
  /** Called when the dialog has closed without a choice, or couldn't be opened. */
  leftWithoutChoice(): void;
  life: AbortSignal;
}

const log = new Logger('guess-the-move');

/** The dialog in which the user chooses a master game. Its list is loaded each time. */
export class GameSelector {
  /** The book whose games are listed. If undefined, the service chooses the games. */
  cid: number | undefined;
  private readonly _host: SelectorHost;
  private _awaited: Promise<GtmGameList> | undefined;
  private _dialog: DialogElement | undefined;

  constructor(host: SelectorHost) {
    this._host = host;
    onEnd(host.life, () => {
      this._awaited = undefined;
      this._forget()?.close();
    });
  }

  /** Without buttons, only a choice or the phone's back button closes the dialog. */
  open(withButtons: boolean | string = false): void {
    const { cid, _host: host } = this;
    host.setBusy();
    this._awaited = ask(host.socket, guessMessages, 'get-gtm-gameslist', cid === undefined ? {} : { cid });
    void this._show(this._awaited, String(withButtons) === 'true');
  }

  /** Closes the dialog. If its list is still pending, cancels that. */
  hide(): void {
    this._dialog?.close();
    if (this._awaited !== undefined) this._giveUp();
  }

  private _giveUp(): void {
    this._awaited = undefined;
    this._host.setNonbusy();
    this._host.leftWithoutChoice();
  }

  private async _show(request: Promise<GtmGameList>, withButtons: boolean): Promise<void> {
    try {
      const { games } = await request;
      if (request !== this._awaited) return;
      this._openDialog(games.map(withPlayers), withButtons);
      this._awaited = undefined;
    } catch (error) {
      log.error(error, 'Error getting game list table');
      if (request !== this._awaited) return;
      snackbar.showLongToast(translate('The list of games could not be loaded.'));
      this._giveUp();
    }
  }

  private _openDialog(games: GtmGameListEntry[], withButtons: boolean): void {
    this._forget()?.close();
    const dialog = DialogElement.create({
      title: translate('Guess The Move Game Selector'),
      dialogClass: 'ov-gtm-gameselector-dialog ov-view-dialog',
      content: html`<ov-datatable no-elev></ov-datatable>`,
      closeButton: withButtons,
      buttons: withButtons ? [okButton()] : [],
      closeCallback: () => {
        table.destroy();
        if (this._dialog !== dialog) return;
        this._forget();
        this._host.leftWithoutChoice();
      },
    });
    // Otherwise each row's buttons would search for the scroller, for which the browser calculates all styles again.
    dialog.querySelector('.ov-dialog-body')?.setAttribute('lazy-load-root', '');
    const table = dialog.querySelector('ov-datatable') as DataTable;
    this._dialog = dialog;
    table.on('rowClicked', ({ row }) => this._chosen(row as GtmGameListEntry));
    fillTable(table, games);
    inNextTurn(() => this._host.setNonbusy());
  }

  private _chosen({ playgm_id }: GtmGameListEntry): void {
    const dialog = this._forget();
    this._host.choose(playgm_id);
    dialog?.close();
  }

  /** Returns the dialog for closing it. After this call, closing doesn't count as leaving without a choice. */
  private _forget(): DialogElement | undefined {
    const dialog = this._dialog;
    this._dialog = undefined;
    return dialog;
  }
}

function fillTable(table: DataTable, games: GtmGameListEntry[]): void {
  const columns = selectorColumns();
  const data = new ArrayDataSource(games);
  table.setup({
    columns,
    data,
    maxRows: 10_000,
    usePaginator: false,
    scrollBody: true,
    compact: true,
    // Only marks the header: the service's own order stays until a header is tapped.
    ...(columns[0] && { sortColumn: columns[0] }),
    sortDir: SORT_ASCENDING,
    dontUpdateOnSetup: true,
    noResultsString: translate('No games'),
  });
  data.fire('data', { data: games }); // unlike a first page, this also shows the text for an empty list
}
