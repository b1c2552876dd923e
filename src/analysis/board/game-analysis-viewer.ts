/*
 * Turns the PGN viewer into a screen that starts with an invitation to load a game. A game chosen
 * in the dialog and one handed in by a caller both pass through `setupFromPGN`, which lifts the
 * invitation's class and notes the text. `loadedText` gives that text back, so that a caller can
 * tell whether its game is already on the board.
 */
import './game-analysis-viewer.css';
import '../graph/eval-graph.ts';
import '../panel/analysis-panel.ts';
import { openLoadPgnDialog } from '../../board/setup/load-pgn-dialog.ts';
import { PGNViewer } from '../../board/viewer/pgn-viewer.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html, htmlToFragment } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';

const WITHOUT_GAME = 'ov-game-analysis-without-game';

/** Keeps everything that a loaded game contains. */
const WHOLE = { outputMoveTimes: true, outputEvals: true, outputBoardAnnotations: true };

/** The app's screen for a finished game: board, moves, evaluation graph and engine. Before the first game it asks for one. */
export class GameAnalysisPGNViewer extends PGNViewer {
  static override componentName = 'game-analysis-pgn-viewer';
  private _text: string | undefined;
  private _dialog: DialogElement | undefined;

  /** The text from which the game was loaded. Undefined if the user has deleted moves of the game. */
  get loadedText(): string | undefined {
    // Looking up the last move is enough to notice a line cut off at its end. After `1. e4 e5`, an
    // added d7d5 leaves e5 to be found; once e5 is deleted, the result is undefined.
    const last = this.currentGame?.moveList.getLastMove();
    return last && this.moveList.moveList.findSame(last) ? this._text : undefined;
  }

  override async render(): Promise<void> {
    const rendered = super.render();
    const load = { label: translate('Load PGN'), raised: true, accent: true };
    this.prepend(
      htmlToFragment(html`<div class="ov-game-analysis-invitation">
        <p>${translate('Load a game, and the engine shows where it turned.')}</p>
        ${ButtonElement.create(load, 'ov-game-analysis-load')}
      </div>`),
    );
    this.querySelector('.ov-game-analysis-load')?.addEventListener('click', () => this._load());
    this.classList.add(WITHOUT_GAME);
    return rendered;
  }

  override firstUpdated(): void {
    super.firstUpdated();
    const label = translate('Load PGN');
    this.controls.addButtons({
      menu: true,
      buttons: [
        { name: 'loadPgn', icon: 'file_open', label, className: 'ov-board-action-loadPgn', action: () => this._load() },
      ],
    });
  }

  override setupFromPGN(...game: Parameters<PGNViewer['setupFromPGN']>): void {
    this.classList.remove(WITHOUT_GAME);
    // Kept exactly as given, because the opener compares it with the wished PGN as a plain string.
    // The same game written differently is therefore set up again.
    this._text = game[0];
    super.setupFromPGN(...game);
  }

  override destroy(): void {
    // A dialog left open could otherwise still load a game into a viewer that has been destroyed.
    this._dialog?.close();
    super.destroy();
  }

  private _load(): void {
    this._dialog = openLoadPgnDialog((game) => this.setupFromPGN(game.toPGN(WHOLE), true));
  }
}

ComponentFactory.define(GameAnalysisPGNViewer);
