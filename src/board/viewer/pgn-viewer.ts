import { INITIAL_FEN } from '../../chess/board-state.ts';
import { isStringFEN } from '../../chess/notation/fen-text.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { AttributeControllerMixin } from '../../foundation/component/attribute-parent.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, trusted } from '../../foundation/markup.ts';
import { applyMixins } from '../../foundation/mixins.ts';
import { AjaxRequest } from '../../foundation/net/http.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';
import type { BoardControls } from '../controls/board-controls.ts';
import type { MoveListDisplay } from '../notation/move-list.ts';
import { destroyEmbedded } from '../notation/move-nodes.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { GameHeader } from './game-header.ts';
import { ViewerAnalysis, type ViewerAnalysisPanel, type ViewerEvalGraph } from './viewer-analysis.ts';
import { viewerLayout } from './viewer-layout.ts';

const log = new Logger('pgn-viewer');
/** How long a text is parsed before the page gets a turn. */
const SLICE_MS = 8;

/**
 * Shows the games of the PGN text inside it, with board, moves and controls. It renders once. When it leaves the page,
 * it is destroyed, unless it has the attribute `dont-destroy`.
 */
export class PGNViewer extends ComponentBase {
  static override componentName = 'pgn-viewer';
  static override classes = 'ov-pgn-viewer';
  // The inner elements are set as soon as the viewer has rendered.
  board!: ChessBoard;
  moveList!: MoveListDisplay;
  controls!: BoardControls;
  gameHeader: GameHeader | undefined;
  analysisPanel: ViewerAnalysisPanel | undefined;
  evalGraph: ViewerEvalGraph | undefined;
  /** The games of the last text that could be read. */
  games: PgnGame[] = [];
  /** The game on the board, as it was loaded. The move list shows a copy of its moves. */
  currentGame: PgnGame | undefined;
  private readonly _analysis = new ViewerAnalysis(this, this._life.signal);
  private _chooser!: HTMLSelectElement;
  private _body = '';
  private _isApp = false;
  /** Counts the requested texts. One that arrives after a later request is ignored. */
  private _turn = 0;

  override connectedCallback(): void {
    // While hidden, the element would never count as near the visible area, and never load.
    if (this.hasAttribute('lazy-load')) this.classList.remove('ov-hidden');
    super.connectedCallback();
  }

  async render(): Promise<void> {
    const id = this.dataset.id || `viewer${uniqueId()}`;
    this._body = this.textContent.trim();
    this._isApp = document.querySelector('.ov-mobile') !== null;
    this.setAttribute('attribute-controller-id', id);
    fill(this, viewerLayout(this, { id, isApp: this._isApp, isExternal: this.isExternal() }));
    this.classList.remove('ov-hidden');
    this.classList.toggle('ov-pgn-viewer-move-position-under', this.getAttribute('move-list-position') === 'under');
    this._findParts();
    this._analysis.join();
  }

  override firstUpdated(): void {
    const { signal } = this._life;
    this._chooser.addEventListener('change', () => this.showGame(this._chooser.selectedIndex), { signal });
    this.board.autoSize();
    if (this._body && this.getAttribute('has-url') === 'true') this.setupFromURL(this._body);
    else if (this._body && !isStringFEN(this._body)) this.setupFromPGN(this._body);
    if (this.getAttribute('flip') === 'true') this.board.flipBoard();
    if (this._isApp) this._addDetailsButton();
    if (this.hasAttribute('ovpage')) {
      setTimeout(() => document.querySelector('.ov-pgn-viewer-page-non-board-ui')?.classList.remove('ov-hidden'));
    }
  }

  override disconnectedCallback(): void {
    if (!this.hasAttribute('dont-destroy')) this.destroy();
  }

  /** Doesn't destroy the engine panel and the graph: that is up to their owner. */
  override destroy(): void {
    if (this._life.signal.aborted) return;
    super.destroy();
    // These are undefined if the viewer never came into view.
    for (const part of [this.controls, this.moveList, this.board, this.gameHeader]) part?.destroy();
  }

  /**
   * Reads a text and shows its first game. For a long text, that may happen after the call, unless it is `synchronous`.
   * An error in the text is shown in place of the moves.
   */
  setupFromPGN(
    pgn: string,
    requestAnalysis = false,
    analysis?: unknown,
    thinkTimes?: readonly (number | null)[],
    difficulty?: unknown,
    nags?: unknown,
    synchronous = false,
  ): void {
    this._analysis.stop();
    const isWanted = this._takeTurn();
    const parser = new PgnParser({ yieldTime: synchronous ? Number.POSITIVE_INFINITY : SLICE_MS });
    parser.parsePGN(pgn, (error, games) => {
      if (!isWanted()) return;
      if (error !== undefined) return this._showError(error);
      if (thinkTimes) games[0]?.moveList.setThinkTimes(thinkTimes);
      this._setGames(games);
      if (games.length === 0) return;
      if (this.evalGraph && requestAnalysis) this._analysis.start(Boolean(this.getAttribute('m')));
      if (this.evalGraph && analysis) {
        this._analysis.game = games[0];
        this.setGameAnalysis(analysis, difficulty, nags);
      }
    });
  }

  /** Loads a file of the service, and shows its games. */
  setupFromURL(path: string): void {
    const isWanted = this._takeTurn();
    new AjaxRequest<string>({
      target: path,
      type: 'GET',
      isJson: false,
      withCredentials: false,
      handleSuccess: (pgn) => isWanted() && this.setupFromPGN(pgn),
      handleError: (status) => log.error(status, `could not fetch ${path}:`),
    }).send();
  }

  /** Puts one of `games` on the board, without sound or animation. */
  showGame(index: number): void {
    const { board, moveList } = this;
    const game = this.games[index];
    if (!game) return;
    board.beginTask(); // otherwise the computer might play on, in the new game
    this.currentGame = game;
    this._chooser.selectedIndex = index;
    if (this.gameHeader) showHeader(this.gameHeader, game);
    board.doWithSoundsAndAnimsOff(() => {
      board.setFromGame(game);
      moveList.jumpToStart();
      if (this.hasAttribute('dont-jump-start')) moveList.backMove();
    });
    const bottom = this.getAttribute('color-on-bottom');
    if (bottom !== null) board.setColourToBottom(bottom === 'black' ? BLACK : WHITE);
    this._analysis.showKnown();
  }

  /** Stores an analysis for the game that was analysed last, and draws it if that game is shown. */
  setGameAnalysis(analysis: unknown, difficulty?: unknown, nags?: unknown): void {
    this._analysis.store(analysis, difficulty, nags);
  }

  /** The game on the board as it was loaded; an empty text if there is none. */
  toPGN(): string {
    return this.currentGame?.toPGN() ?? '';
  }

  getStartPosition(): string {
    return this.currentGame?.startFen ?? INITIAL_FEN;
  }

  /** Whether the viewer is on another web site. It then offers no analysis board. */
  isExternal(): boolean {
    return false;
  }

  /** Call this before any game is shown, because comments may contain other boards and viewers. */
  private _findParts(): void {
    const find = <Part extends Element>(selector: string) => this.querySelector<Part>(selector) ?? undefined;
    this.board = find('chess-board') as ChessBoard;
    this.moveList = find('move-list') as MoveListDisplay;
    this.controls = find('board-controls') as BoardControls;
    this.gameHeader = find('game-header');
    this.analysisPanel = find('analysis-panel');
    this.evalGraph = find('eval-graph');
    this._chooser = find('.ov-pgn-viewer-multi-game-select') as HTMLSelectElement;
  }

  /** Begins with a new text, and cancels earlier ones. The returned function tells whether it is still wanted. */
  private _takeTurn(): () => boolean {
    const turn = ++this._turn;
    return () => turn === this._turn && !this._life.signal.aborted;
  }

  private _setGames(games: PgnGame[]): void {
    const format = this.getAttribute('gameSelectFormatString') || undefined;
    const options = games.map(
      (game, i) => html`<option value="${i}">${i + 1}. ${trusted(game.toString(format, true))}</option>`,
    );
    this.games = games;
    fill(this._chooser, html`${games.length > 1 && options}`);
    this._chooser.parentElement?.classList.toggle('ov-hidden', games.length <= 1);
    this.showGame(0);
  }

  private _showError(error: string): void {
    const container = this.moveList.getContainer();
    destroyEmbedded(container);
    fill(container, html`<p class="ov-pgn-viewer-error">${error}</p>`);
  }

  private _addDetailsButton(): void {
    const title = translate('Display game details');
    const buttons = [{ name: 'info', icon: 'info', title, action: () => this._showDetails() }];
    this.controls.addButtons({ buttons, after: 'analyse' });
  }

  private _showDetails(): void {
    if (!this.currentGame) return;
    const dialog = DialogElement.create({
      title: translate('Game details'),
      dialogClass: 'ov-game-details-dialog',
      onlyOne: true,
      content: html`<game-header data-id="${this.board.boardId}"></game-header>`,
      buttons: [okButton()],
      closeCallback: () => header.destroy(),
    });
    const header = dialog.querySelector('game-header') as GameHeader;
    showHeader(header, this.currentGame);
  }
}

function showHeader(header: GameHeader, game: PgnGame): void {
  header.game = game;
  header.render();
}

export interface PGNViewer extends AttributeControllerMixin {}
applyMixins(PGNViewer, AttributeControllerMixin);
ComponentFactory.define(PGNViewer);
