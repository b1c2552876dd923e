import { NagTable } from '../../chess/nags.ts';
import { BLACK, type Colour, Piece, WHITE } from '../../chess/piece.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import { groupFor, MARK_KINDS } from './marks.ts';

const MARK = '.ov-eval-mark';
const RESET = '.ov-eval-graphs-reset-button';

/** Counts the marks of both sides. A tap on a count shows only those moves, a second tap ends that. */
export class QualityChart {
  /** The groups of moves that the user has chosen. Empty if all moves are shown. */
  readonly chosen = new Set<number>();
  private readonly _section: Element;
  private readonly _changed: () => void;

  /**
   * `section` must contain the chart's place and the reset button. Calls `changed` after choices, until `life` ends.
   */
  constructor(section: Element, changed: () => void, life: AbortSignal) {
    this._section = section;
    this._changed = changed;
    const taps = new EventDelegator(life);
    taps.delegate(section, 'tap', MARK, ({ currentTarget }) => this._toggle(Number(currentTarget.dataset.group)));
    taps.delegate(section, 'tap', RESET, () => this._reset());
  }

  /** Shows the counts for another game, or for a new analysis of the same game. Resets the choice. */
  show(counts: readonly number[]): void {
    this.chosen.clear();
    const most = Math.max(1, ...counts);
    const head = html`<div><span>${Piece.colourToText(WHITE)}</span><span></span><span>${Piece.colourToText(BLACK)}</span></div>`;
    const rows = MARK_KINDS.map(([name, [nag = 0]], kind) => {
      const mark = (colour: Colour) => markButton(groupFor(colour, kind), colour, translate(name), counts, most);
      const label = html`<span><span class="ov-eval-mark-glyph">${NagTable.getNag(nag).glyph}</span> ${translate(name)}</span>`;
      return html`<div class="ov-eval-marks-${nag}">${mark(WHITE)}${label}${mark(BLACK)}</div>`;
    });
    const place = this._section.querySelector('.ov-db-material-quality-row-bar');
    if (place) fill(place, html`${head}${rows}`);
    this._showChoice();
  }

  private _toggle(group: number): void {
    if (!this.chosen.delete(group)) this.chosen.add(group);
    this._showChoice();
    this._changed();
  }

  private _reset(): void {
    this.chosen.clear();
    this._showChoice();
    this._changed();
  }

  private _showChoice(): void {
    for (const button of this._section.querySelectorAll<HTMLElement>(MARK)) {
      button.ariaPressed = String(this.chosen.has(Number(button.dataset.group)));
    }
    const reset = this._section.querySelector<ButtonElement>(RESET);
    if (reset) reset.disabled = this.chosen.size === 0;
  }
}

/** A button with a bar, whose length is relative to the highest count. */
function markButton(group: number, colour: Colour, name: string, counts: readonly number[], most: number): Markup {
  const count = counts[group] ?? 0;
  const label = `${Piece.colourToText(colour)}${colon()}${name} = ${count}`;
  return html`<button type="button" class="ov-eval-mark" data-group="${group}" aria-label="${label}" title="${label}"${count === 0 && html` disabled`}>
    <span class="ov-eval-mark-bar" style="width: ${Math.round((count / most) * 100)}%"></span>${count}</button>`;
}
