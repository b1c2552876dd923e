/*
 * Shows the motifs of one kind: it loads the tables, builds a tree from them, writes contents and
 * descriptions in one go and then adds the boards turn by turn. The boards travel from the markup
 * to `_place` in a map, keyed by the ids of the empty places that wait for them. `_life.signal`
 * ends the work when the page is closed, and also removes the listeners. If loading fails, the
 * page shows a note that can start `render` again.
 */
import './motif-explorer.css';
import '../../board/viewer/pgn-viewer.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, htmlToFragment } from '../../foundation/markup.ts';
import { keepInSight } from '../../foundation/page/keep-in-sight.ts';
import { inNextTurn } from '../../foundation/util/next-turn.ts';
import { failureNote, note } from '../panels/panel-note.ts';
import { loadMotifs } from './load-motifs.ts';
import { contents, descriptions, type Viewers } from './motif-markup.ts';
import { buildMotifTree, type MotifBranch } from './motif-tree.ts';
import { POSITIONAL_MOTIFS } from './positional-motifs.ts';
import { TACTICAL_MOTIFS } from './tactical-motifs.ts';

const log = new Logger('motifs');

/** A page that explains the motifs one by one, with examples on boards. */
export class Motifs extends ComponentBase {
  static override componentName = 'ov-motifs-new';
  static override properties = { tagTypes: { type: String, default: 'tactics' } };
  /** "tactics" for the tactical motifs, anything else for the positional ones. */
  declare tagTypes: string;

  async render(): Promise<void> {
    fill(this, note(translate('Loading...')));
    const tree = await this._loadTree();
    // The page may have been closed during the wait. Without this check it would still be filled
    // and start adding boards.
    if (this._life.signal.aborted) return;
    if (!tree) return this.replaceChildren(failureNote(() => void this.render()));
    const viewers: Viewers = new Map();
    // `descriptions` puts the viewers into the map while it writes their places, so `_place` can
    // start only after this line.
    fill(this, html`${contents(tree)}${descriptions(tree, viewers)}`);
    this._place(viewers.entries());
    const page = this.closest('main');
    if (page) {
      keepInSight(page, this._life.signal);
      this._returnToLinks(page);
    }
    // The element that the address names exists only now.
    if (location.hash) location.replace(location.hash);
  }

  private async _loadTree(): Promise<MotifBranch[] | undefined> {
    try {
      const { MotifTaxonomy } = await loadMotifs();
      const [folders, motifs] =
        this.tagTypes === 'tactics'
          ? [TACTICAL_MOTIFS, MotifTaxonomy.tacticalTagDescriptions]
          : [POSITIONAL_MOTIFS, MotifTaxonomy.positionalTagDescriptions];
      // The descriptions name their parent in the user's language. The folders have to be
      // translated as well, or the motifs would not find them.
      return buildMotifTree(
        folders.map(({ name, isDisabled = false }) => ({ name: translate(name), isDisabled })),
        motifs.filter(({ disabled }) => !disabled),
      );
    } catch (error) {
      log.error(error, 'could not load the motifs');
      return undefined;
    }
  }

  /** Lets "Back" return to the link that was tapped. Browsers do so only if the whole window scrolls. */
  private _returnToLinks(page: Element): void {
    const { signal } = this._life;
    const tapped = ({ target }: Event) => {
      // This runs before the browser follows the link, so the position is stored in the history
      // entry that is being left. Going back hands it to `moved`.
      if ((target as Element).closest('a')) history.replaceState({ scrollTop: page.scrollTop }, '');
    };
    const moved = ({ state }: PopStateEvent) => {
      // An entry without a stored position leaves the page where it is.
      page.scrollTop = state?.scrollTop ?? page.scrollTop;
    };
    this.addEventListener('click', tapped, { signal });
    window.addEventListener('popstate', moved, { signal });
  }

  /** Adds one viewer at a time, so that the page stays responsive. */
  private _place(viewers: ReturnType<Viewers['entries']>): void {
    // The same iterator is handed on from turn to turn and so remembers which boards are still to
    // come.
    const { value, done } = viewers.next();
    if (done || this._life.signal.aborted) return;
    const [id, viewer] = value;
    this.querySelector(`#${id}`)?.append(htmlToFragment(viewer));
    inNextTurn(() => this._place(viewers));
  }
}

ComponentFactory.define(Motifs);
