/*
 * Turns the attributes of a viewer into the markup of its inner elements. The viewer fills itself
 * with the result once and then finds its parts by tag name and class, so those names must agree
 * on both sides. The imports load the elements that are built in, while the engine panel and the
 * graph appear only if `hasFeature` knows them.
 */
import './viewer-layout.css';
import '../controls/board-controls.ts';
import '../notation/move-list.ts';
import '../view/chess-board.ts';
import './game-header.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { hasFeature } from '../../ui/chunks.ts';

interface LayoutFacts {
  id: string;
  isApp: boolean;
  isExternal: boolean;
}

/** The inner elements that a viewer's attributes ask for. They also read their own settings from the viewer. */
export function viewerLayout(viewer: Element, { id, isApp, isExternal }: LayoutFacts): Markup {
  const attribute = (name: string) => viewer.getAttribute(name);
  // The id equals the viewer's `attribute-controller-id`, which links the part to the viewer whose
  // attributes hold its settings.
  const inner = (tag: string, more?: Markup) =>
    html`<${tag} data-id="${id}" attribute-parent-id="${id}" ${more}></${tag}>`;
  // An empty attribute counts as no, but any other text counts as yes, even "false".
  const optional = (tag: string) => Boolean(attribute(tag)) && hasFeature(tag) && inner(tag);

  const direction = attribute('board-actions-menu-direction') === 'down' ? 'down' : 'up';
  const controls = inner('board-controls', html`menu-direction="${direction}" ${isExternal && html`external="true"`}`);
  const isAbove = attribute('buttons-above-moves') === 'true';
  // In the app, the header is left out here and shown in a dialog on request.
  const header = !isApp && attribute('use-game-header') !== 'false' && inner('game-header');
  const panel = attribute('analysis-panel-username') !== 'guest' && optional('analysis-panel');
  const graph = optional('eval-graph');
  const board = inner(
    'chess-board',
    html`class="ov-elev--z8 ov-pgn-viewer-board" touch-action="auto" style="${boardStyle(viewer)}"`,
  );
  return html`<div class="ov-pgn-viewer-board-and-move-list">
      <div class="ov-pgn-viewer-board-holder">${board}</div>
      <div class="ov-pgn-viewer-move-list-and-controls ov-elev--z8">
        <div class="ov-hidden ov-pgn-viewer-multi-game-selector-panel"><select class="ov-pgn-viewer-multi-game-select" aria-label="${translate('Game')}"></select></div>
        ${isAbove && controls}${header}${inner('move-list')}${!isAbove && controls}${panel}
      </div>
    </div>${graph && html`<div>${graph}</div>`}`;
}

/**
 * A size of '300px' gives 'width: 300px; height: 300px', or the width alone with
 * `board-auto-height`. Without a size, 400px is used; 'auto' sets no inline size.
 */
function boardStyle(viewer: Element): string {
  const size = viewer.getAttribute('board-size') || '400px';
  if (size === 'auto') return '';
  return viewer.getAttribute('board-auto-height') ? `width: ${size}` : `width: ${size}; height: ${size}`;
}
