/*
 * Supplies what the shared list panel leaves open for the user's own attempts: the request over
 * the element's socket, the wording of the count and the table. The base class decides when to ask
 * and which state to show. A count set from outside stands in the header until a reply comes,
 * whose number of rows then replaces it.
 */
import { translatePlural } from '../../foundation/i18n/translate.ts';
import type { Markup } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { problemMessages } from '../problem-messages.ts';
import type { PastAttempt } from './panel-records.ts';
import { ProblemListPanel } from './problem-list-panel.ts';
import { historyTable, type ProblemList } from './views/list-tables.ts';

/** The user's own attempts at the current problem. Once opened, it stays open from problem to problem. */
export class ProblemHistory extends ProblemListPanel<PastAttempt> {
  /** Asks for the attempts at a problem, without opening the section. */
  getHistory(id = this._problemId): void {
    // This also makes `id` the current problem and drops a reply still awaited. With undefined it
    // clears the list and sends nothing.
    this._ask(id);
  }

  /**
   * Takes text as well: "12" gives 12, while undefined or text without a leading number gives 0.
   */
  setNumberHistory(count: number | string | undefined): void {
    this._setCount(Number.parseInt(String(count), 10) || 0);
  }

  showHistory(show: boolean): void {
    this._showList(show);
  }

  isListShown(): boolean {
    return this._section.isExpanded();
  }

  protected async _fetch(problemId: number): Promise<PastAttempt[]> {
    return (await ask(socketOf(this), problemMessages, 'get-problem-history', { problemId })).history;
  }

  protected _countText(count: number): string {
    return translatePlural('{NUMBER_HISTORY} attempt', '{NUMBER_HISTORY} attempts', count, { NUMBER_HISTORY: count });
  }

  protected _draw(list: ProblemList<PastAttempt>): Markup {
    return historyTable(list, this.getAttribute('guest') === 'true');
  }
}

customElements.define('problem-history', ProblemHistory);
