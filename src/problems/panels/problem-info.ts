import { Logger } from '../../foundation/logger.ts';
import { fill, type MarkupText, trusted } from '../../foundation/markup.ts';
import { CollapsiblePanel } from './collapsible-panel.ts';
import { type Views, withViews } from './load-views.ts';
import type { ProblemSource } from './panel-messages.ts';
import type { ProblemDetails } from './views/problem-details.ts';

const log = new Logger('problem-info');

/** A solved problem's number, its rating, how all solvers did, and where it comes from. Guests get `guest="true"`. */
export class ProblemInfoPanel extends CollapsiblePanel {
  private _record: ProblemDetails | undefined;

  /** Shows a problem, with nothing said of its source yet. One without ratings has no details. */
  setProblem(record: ProblemDetails): void {
    if (!record.ratings?.length) {
      this.clearProblemInfo();
      return;
    }
    this._record = record;
    this._drawFor(record, (views) => {
      this._section.setHeaderContent(views.detailsHeader(record, this.getAttribute('guest') === 'true'));
      fill(this, views.detailsContent(record));
      this.classList.remove('ov-hidden');
      this.show();
    });
  }

  clearProblemInfo(): void {
    this._record = undefined;
    this._section.setHeaderContent('');
    this.replaceChildren();
    this.classList.add('ov-hidden');
    this.hide();
    withViews(() => {}); // a problem begins: by its end the panels' code is here
  }

  setSource(source: ProblemSource): void {
    const record = this._record;
    this._drawFor(record, (views) => this._fillSource(views.sourceLink(source, record?.position)));
  }

  setSourceText(markup: MarkupText): void {
    this._drawFor(this._record, () => this._fillSource(markup));
  }

  protected _start(): void {
    this._onTap('.ov-problem-info-more-ratings', () => withViews((views) => views.toggleOtherRatings(this)));
  }

  private _drawFor(record: ProblemDetails | undefined, draw: (views: Views) => void): void {
    withViews((views) => {
      if (record && record === this._record) draw(views);
    });
  }

  private _fillSource(markup: MarkupText | undefined): void {
    const area = this.querySelector('.ov-problem-source');
    if (area) fill(area, trusted(markup));
    else log.error('no place for the source');
  }
}

customElements.define('problem-info', ProblemInfoPanel);
