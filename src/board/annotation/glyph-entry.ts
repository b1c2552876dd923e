/*
 * Draws a grid of annotation symbols and lets the user switch them on and off for a move. The
 * selection is kept in the cells themselves, as a class, and a map leads from each NAG to its
 * cell. NAGs without a cell are remembered separately, so that they come back out unchanged. A tap
 * changes the cells first and then fires `glyphsChanged` with the full list. The cells are made
 * when the element first enters the document, so `setGlyphs` can only select something after that.
 */
import './glyph-entry.css';
import '../../ui/notices/tooltip.ts';
import { type NagInfo, NagTable } from '../../chess/nags.ts';
import { EventElement } from '../../foundation/component/event-element.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { spokenName } from '../../ui/controls/control-parts.ts';
import { joinKeys } from '../../ui/controls/join-keys.ts';

const COLUMNS = 8;
/**
 * More than a style: `getGlyphs` reads the selection from this class.
 */
const SELECTED = 'ov-annotate-nag-selected';

/** The grid from which the symbols of a move are picked. */
export class MoveGlyphEntry extends EventElement<{ glyphsChanged: { glyphs: number[] } }> {
  private readonly _taps = new EventDelegator();
  /** The cells by their NAGs, in the order of the grid. */
  private readonly _cells = new Map<number, HTMLElement>();
  /** The NAGs of the move that have no cell. */
  private _kept: number[] = [];

  /**
   * The taps are caught on the element itself, so this can be done once, before there are any
   * cells.
   */
  constructor() {
    super();
    this._taps.delegate(this, 'tap', '.ov-annotate-nag-cell', this._toggle, this);
    this._taps.delegate(this, 'tap', '.ov-annotate-reset-nag-button', this._reset, this);
  }

  connectedCallback(): void {
    // The callback runs again whenever the element is moved or put back. Drawing again would lose
    // the selection.
    if (this._cells.size > 0) return;
    const tooltip = translate('Clear all Annotation Symbols');
    const reset = ButtonElement.create(
      { label: translate('Reset'), raised: true, tooltip },
      'ov-annotate-reset-nag-button',
    );
    fill(this, html`${drawGrid()}${reset}`);
    const cells = [...this.querySelectorAll<HTMLElement>('.ov-annotate-nag-cell')];
    // The attribute is text, but the NAGs of a move are numbers, and a map tells "1" from 1.
    for (const cell of cells) this._cells.set(Number(cell.dataset.nag), cell);
    joinKeys(cells, undefined, COLUMNS);
  }

  /** Shows a move's NAGs, without firing `glyphsChanged`. */
  setGlyphs(glyphs: readonly number[] = []): void {
    for (const [nag, cell] of this._cells) select(cell, glyphs.includes(nag));
    // If 200 has no cell, setting [200, 2] selects 2 and keeps 200. `getGlyphs` then returns [2,
    // 200], in the order of the grid.
    this._kept = glyphs.filter((nag) => !this._cells.has(nag));
  }

  /** The selected NAGs, and then those of the move that have no cell. */
  getGlyphs(): number[] {
    const selected = [...this._cells].filter(([, cell]) => cell.classList.contains(SELECTED));
    return [...selected.map(([nag]) => nag), ...this._kept];
  }

  private _toggle({ currentTarget: cell }: { currentTarget: HTMLElement }): void {
    select(cell, !cell.classList.contains(SELECTED));
    this.fire('glyphsChanged', { glyphs: this.getGlyphs() });
  }

  private _reset(): void {
    // The kept NAGs have no cells, so this clears the whole grid and still keeps them for the
    // move.
    this.setGlyphs(this._kept);
    this.fire('glyphsChanged', { glyphs: this.getGlyphs() });
  }

  override destroy(): void {
    // The constructor is the one place that sets up the taps, so the element cannot be used again
    // after this.
    this._taps.destroy();
  }
}

/**
 * The class and the pressed state must change together, or screen readers would announce something
 * other than what `getGlyphs` returns.
 */
function select(cell: Element, isSelected: boolean): void {
  cell.classList.toggle(SELECTED, isSelected);
  cell.setAttribute('aria-pressed', String(isSelected));
}

/** Some signs have a NAG for White and one for Black. Only White's gets a cell. */
function drawGrid(): Markup {
  const cells = Object.entries(NagTable.nags)
    .filter(([, nag]) => nag.glyph && !nag.whiteVersion)
    .map(([number, nag]) => drawCell(number, nag));
  const rows: Markup[] = [];
  // `splice` takes the cells out of the array, which ends the loop. 20 cells would give rows of 8,
  // 8 and 4.
  while (cells.length > 0) rows.push(html`<tr>${cells.splice(0, COLUMNS)}</tr>`);
  const heads = Array.from({ length: COLUMNS }, () => html`<th></th>`);
  return html`<table class="ov-annotate-nag-table" role="presentation"><thead><tr>${heads}</tr></thead><tbody>${rows}</tbody></table>`;
}

function drawCell(number: string, nag: NagInfo): Markup {
  // A cell stands for the sign of both colours, so a description without a colour is preferred.
  const description = nag.colourNeutralDescription ?? nag.description;
  // A sign of letters or digits can be read aloud and becomes part of the name. One like "!?" is
  // named by its description alone.
  const label = /^\w+$/.test(nag.glyph) ? spokenName(nag.glyph, description) : description;
  return html`<td class="ov-annotate-nag-cell ov-mobile-tooltip" role="button" aria-pressed="false" data-nag="${number}" data-tooltip aria-label="${label}">${nag.glyph}</td>`;
}

customElements.define('move-glyph-entry', MoveGlyphEntry);
