import { Logger } from '../../foundation/logger.ts';
import { fill, type MarkupText, trusted } from '../../foundation/markup.ts';
import type { ProblemSource } from '../problem-messages.ts';
import type { ProblemRecord } from '../records.ts';
import { CollapsiblePanel } from './collapsible-panel.ts';
import { detailsContent, detailsHeader, toggleOtherRatings } from './views/problem-details.ts';
import { sourceLink } from './views/source-link.ts';

const log = new Logger('problem-info');

/** A solved problem's number, its rating, how all solvers did, and where it comes from. Guests get `guest="true"`. */
export class ProblemInfoPanel extends CollapsiblePanel {
  private _record: ProblemRecord | undefined;

  /** Shows a problem, still without its source. Hides the section if the problem has no ratings. */
  setProblem(record: ProblemRecord): void {
    if (!record.ratings?.length) {
      this.clearProblemInfo();
      return;
    }
    this._record = record;
    this._section.setHeaderContent(detailsHeader(record, this.getAttribute('guest') === 'true'));
    fill(this, detailsContent(record));
    this.classList.remove('ov-hidden');
    this.show();
  }

  clearProblemInfo(): void {
    this._record = undefined;
    this._section.setHeaderContent('');
    this.replaceChildren();
    this.classList.add('ov-hidden');
    this.hide();
  }

  setSource(source: ProblemSource): void {
    this.setSourceText(sourceLink(source, this._record?.position) ?? '');
  }

  setSourceText(markup: MarkupText): void {
    const area = this.querySelector('.ov-problem-source');
    if (area) fill(area, trusted(markup));
    else log.error('no place for the source');
  }

  protected _start(): void {
    this._onTap('.ov-problem-info-more-ratings', () => toggleOtherRatings(this));
  }
}

customElements.define('problem-info', ProblemInfoPanel);
