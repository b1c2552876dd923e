/*
 * Builds the markup of a three-column screen: information, comments and tags on the left, the
 * board between its two players, and the result, moves and controls on the right. The imports
 * without names are needed for their side effects alone, so a missing one would not show up as an
 * undefined name. The function first prepares groups of attributes, then puts them into one
 * template, so that elements with the same role stay in step. It touches no DOM and keeps no
 * state.
 */
import './guess-the-move.css';
import './review.css';
import '../../board/comments/comments-panel.ts';
import '../../board/controls/board-controls.ts';
import '../../board/notation/move-list.ts';
import '../../board/view/chess-board.ts';
import '../../chess/clock-element.ts';
import '../../problems/tags/tagging-panel.ts';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import '../../ui/controls/collapsible.ts';

/**
 * These values are read once, while the markup is built. A later change needs a new call.
 */
interface LayoutOptions {
  /** The `data-id` of the screen and of its parts. */
  id: string;
  wsPort: number;
  /**
   * Adds `ro="true"` to both comment panels and to the tagging panel. The board and the moves
   * don't depend on it.
   */
  isGuest: boolean;
  useModifiers: boolean;
  /** Whether the engine's panel is below the moves. */
  hasEngine: boolean;
}

/** The content of the screen. On a phone its left column is a page of its own. */
export function guessLayout({ id, wsPort, isGuest, useModifiers, hasEngine }: LayoutOptions): Markup {
  // Each attribute group begins with a space because the template puts it directly behind a tag
  // name or a closing quote.
  const ids = html` data-id="${id}" attribute-parent-id="${id}"`;
  const panel = html` data-id="${id}" ssl="true" websocketPort="${wsPort}"${isGuest && html` ro="true"`}`;
  // The tagging panel gets either `modifiers` with `v3`, or `v2` alone, never a mixture.
  const modifiers = useModifiers ? html` modifiers="true" v3="true"` : html` v2="true"`;
  return html`<div class="ov-gtm-grid">
    <div class="ov-gtm-left-column">
      <div class="ov-gtm-source-game ov-hidden">${translate('Source')}${colon()}<span class="ov-source-game-data"></span></div>
      <ov-collapsible icon="assessment" class="ov-gtm-score-info-collapsible" start-open="true"><div class="ov-gtm-score-info"></div></ov-collapsible>
      <ov-collapsible icon="comment" class="ov-hidden"><comments-panel${panel} class="ov-gtm-comments" target-type="playgm"></comments-panel></ov-collapsible>
      <ov-collapsible icon="comment" class="ov-hidden"><comments-panel${panel} class="ov-gtm-all-comments" target-type="playgm" show-all-for-target="true"></comments-panel></ov-collapsible>
      <ov-collapsible icon="loyalty" label="${translate('Tags')}" class="ov-hidden ov-gtm-tags-collapsible"><tagging-panel${panel} target-type="gtm" favourites="true"${modifiers}></tagging-panel></ov-collapsible>
    </div>
    <div class="ov-gtm-board-column">
      <div class="ov-gtm-player ov-gtm-player-top"></div>
      <chess-board${ids} fen="${INITIAL_FEN}" class="ov-gtm-board" enable-markers="true"></chess-board>
      <div class="ov-gtm-player ov-gtm-player-bottom"></div>
    </div>
    <div class="ov-gtm-right-column">
      <div class="ov-gtm-result" role="status">
        <div class="ov-gtm-result-outcome"></div>
        <div class="ov-gtm-result-rating"></div>
      </div>
      <move-list${ids} class="ov-gtm-move-list"></move-list>
      <board-controls${ids}></board-controls>
      ${hasEngine && html`<analysis-panel${ids} class="ov-hidden" click-one-move="true"></analysis-panel>`}
    </div>
  </div>`;
}
