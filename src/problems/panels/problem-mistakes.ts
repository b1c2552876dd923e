/*
 * Supplies the parts that the shared list panel needs for solvers' wrong moves: the request over
 * the element's socket, the text of the count and the table. Requests start in the base class,
 * either when the section opens or through `getMistakes`, and the rows that come back also set the
 * count in the header.
 */
import { translatePlural } from '../../foundation/i18n/translate.ts';
import type { Markup } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { socketOf } from '../../foundation/net/element-socket.ts';
import { problemMessages } from '../problem-messages.ts';
import type { Mistake } from './panel-records.ts';
import { ProblemListPanel } from './problem-list-panel.ts';
import { mistakesTable, type ProblemList } from './views/list-tables.ts';

/** The wrong moves that solvers have made in the current problem. */
export class ProblemMistakes extends ProblemListPanel<Mistake> {
  /** Asks for a problem's mistakes, without opening the section. */
  getMistakes(id = this._problemId): void {
    this._ask(id);
  }

  setNumberMistakes(count = 0): void {
    this._setCount(count);
  }

  showMistakes(show: boolean): void {
    this._showList(show);
  }

  /**
   * Also closes the section, so the next problem's mistakes are not asked for until somebody opens
   * it again.
   */
  override reset(): void {
    super.reset();
    this._section.collapse();
  }

  protected async _fetch(problemId: number): Promise<Mistake[]> {
    return (await ask(socketOf(this), problemMessages, 'get-problem-mistakes', { problemId })).mistakes;
  }

  /**
   * The count both chooses the singular or plural form and replaces the placeholder in it.
   */
  protected _countText(count: number): string {
    const subs = { NUMBER_MISTAKES: count };
    return translatePlural('{NUMBER_MISTAKES} mistake', '{NUMBER_MISTAKES} mistakes', count, subs);
  }

  protected _draw(list: ProblemList<Mistake>): Markup {
    return mistakesTable(list);
  }
}

customElements.define('problem-mistakes', ProblemMistakes);
