/*
 * Turns the tree of motifs into the markup of the page: nested contents, and below them a flat run
 * of descriptions. Both walk the tree in the same order, and a link in the contents finds its
 * description by the motif's name, which therefore has to be identical on both sides. The boards
 * are not part of this markup: each example leaves an empty place, and its viewer goes into the
 * caller's map under the id of that place.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup, trusted } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import type { MotifDescription, MotifExample } from './motif-description.ts';
import type { MotifBranch } from './motif-tree.ts';

/** The viewers of the examples, by the ids of their places in the page. */
export type Viewers = Map<string, Markup>;

const TOP = 'ov-motif-contents';

/** The table of contents: nested lists of links to the descriptions. */
export function contents(tree: readonly MotifBranch[]): Markup {
  // Disabled folders are dropped before counting, so a single remaining folder starts open even if
  // a disabled one stands beside it.
  const folders = tree.filter(({ isDisabled }) => !isDisabled);
  return html`<nav class="${TOP}" id="${TOP}" aria-label="${translate('Contents')}">${linkList(folders, folders.length === 1)}</nav>`;
}

function linkList(branches: readonly MotifBranch[], isOpen: boolean): Markup {
  const entries = branches.map(({ name, motif, children }) => {
    // A folder has no description, so a tap on its name opens it.
    const link = motif ? html`<a href="#${name}">${name}</a>` : html`<span>${name}</span>`;
    if (children.length === 0) return html`<li>${link}</li>`;
    // Only the outermost list can start open; the lists below are closed whatever their parent
    // does.
    return html`<li><details ${isOpen && 'open'}><summary>${link}</summary>${linkList(children, false)}</details></li>`;
  });
  return html`<ul>${entries}</ul>`;
}

/** All descriptions in the order of the contents, with a link back to the contents that stays in sight. */
export function descriptions(tree: readonly MotifBranch[], viewers: Viewers): Markup {
  return html`<div class="ov-motif-descriptions-holder">
    <a class="ov-motif-to-contents" href="#${TOP}">${translate('Contents')}</a>
    ${tree.map((branch) => describe(branch, viewers))}
  </div>`;
}

function describe({ name, motif, children }: MotifBranch, viewers: Viewers): Markup {
  // A link to a fragment also finds an anchor by its `name`, so the description needs no id of its
  // own.
  const anchor = html`<a class="ov-tag-anchor" name="${name}"></a>`;
  const below = children.map((child) => describe(child, viewers));
  if (motif) {
    // The motifs below follow as siblings and not inside this block, which keeps the descriptions
    // flat however deep the tree is.
    return html`<div class="ov-motif-description">${anchor}<h5>${name}</h5>${explain(motif, viewers)}</div>${below}`;
  }
  // A folder with nothing below it leaves no heading behind.
  return html`${below.length > 0 && html`<div class="ov-motif-folder">${anchor}<h4>${name}</h4></div>${below}`}`;
}

function explain({ description, examples }: MotifDescription, viewers: Viewers): Markup {
  // Examples that are still to be written have an empty PGN and get neither a place nor a viewer.
  const places = examples
    .filter(({ pgnString }) => pgnString)
    .map((example) => {
      const id = uniqueId();
      // A map keeps the order of insertion, so the boards are later added from the top of the page
      // to the bottom.
      viewers.set(id, viewer(id, example));
      return html`<div class="ov-tag-example ov-tag-example-new" id="${id}"></div>`;
    });
  return html`<div class="ov-motif-description-text">${trusted(description)}</div>
    <div class="ov-motif-description-examples">${places}</div>`;
}

function viewer(id: string, { colourOnBottom = 'w', dontJumpStart, pgnString }: MotifExample): Markup {
  return html`<pgn-viewer data-id="${id}" lazy-load lazy-load-margin-height="100%" use-game-header="false" controls-external="true"
    board-size="300px" board-persistId="tex" board-enable-markers="true" board-coords-style="four-sides"
    board-coordsSize="large" board-resizable="false" board-dragAndDrop="false" color-on-bottom="${colourOnBottom === 'w' ? 'white' : 'black'}"
    move-list-persistId="tex" move-list-useFigurineNotation="true" ${dontJumpStart && 'dont-jump-start'}>${pgnString}</pgn-viewer>`;
}
