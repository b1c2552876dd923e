/*
 * Builds the empty frame of the evaluation graph, and the note that explains missing evaluations.
 * Both functions only return markup and keep no state. Other code finds the frame's parts by class
 * name, as `QualityChart` does with the row bar and the reset button, so a class renamed here must
 * be renamed there too.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { CircularProgressElement } from '../../ui/controls/progress.ts';

/** The graph's content: the text about the current move, the chart, and the parts that need evaluations. */
export function graphMarkup(): Markup {
  const reset = ButtonElement.create(
    { label: translate('Reset Filters'), raised: true, accent: true },
    'ov-eval-graphs-reset-button',
  );
  // The section that needs evaluations starts with `ov-hidden`, so a game without them shows no
  // empty counts or table. The status line comes first and is separate from the slider.
  return html`<p class="ov-eval-news ov-accessible-content" role="status"></p>
    <div class="ov-db-material-graph-selected-output"></div>
    <div class="ov-db-material-graph-holder" id="${uniqueId()}">
      <div class="ov-db-material-graph" role="slider" tabindex="0" aria-label="${translate('Evaluation graph')}">
        <div class="ov-eval-plot"></div>
        <div class="ov-eval-legend">
          <span>${translate('Eval')}</span>
          <span class="ov-eval-legend-white">${translate('White time')}</span>
          <span class="ov-eval-legend-black">${translate('Black time')}</span>
        </div>
        <div class="ov-eval-note"></div>
      </div>
      <div class="ov-db-eval-requires-eval-section ov-hidden">
        <div class="ov-db-material-quality-row-bar"></div>
        ${reset}
        <div class="ov-db-eval-eng-match-container"><ov-datatable class="ov-eval-eng-match-table" no-elev></ov-datatable></div>
      </div>
    </div>`;
}

/** Why a chart has no evaluations. */
export function noteMarkup(isWaiting: boolean): Markup {
  if (!isWaiting) return html`<p>${translate('Not analysed')}</p>`;
  return html`<p>${CircularProgressElement.create({ closed: false })} ${translate('The engine is analysing the game…')}</p>`;
}
