import { INITIAL_FEN } from '../../chess/board-state.ts';
import { isStringFEN } from '../../chess/notation/fen-text.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import type { AttributeController } from '../../foundation/component/attribute-parent.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, trusted } from '../../foundation/markup.ts';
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

type Attachment = Parameters<AttributeController['addAttachmentProxy']>[0];

const log = new Logger('pgn-viewer');
/** Milliseconds of reading after which the page gets a turn. */
const SLICE_MS = 8;

/**
 * Shows the games of the PGN text inside it, with board, moves and controls. It renders once, and ends when it leaves
 * the page unless it has `dont-destroy`.
 */
export class PGNViewer extends ComponentBase implements AttributeController {
  static override componentName = 'pgn-viewer';
  static override classes = 'ov-pgn-viewer';
  // The inner elements are there as soon as the viewer has rendered.
  board!: ChessBoard;
  moveList!: MoveListDisplay;
  controls!: BoardControls;
  gameHeader: GameHeader | undefined;
  analysisPanel: ViewerAnalysisPanel | undefined;
  evalGraph: ViewerEvalGraph | undefined;
  /** Of the last text that could be read. */
  games: PgnGame[] = [];
  /** The record of the game on the board. The move list shows a copy of its moves. */
  currentGame: PgnGame | undefined;
  private readonly _analysis = new ViewerAnalysis(this, this._life.signal);
  private readonly _attachments: Attachment[] = [];
  private _chooser!: HTMLSelectElement;
  private _body = '';
  private _isApp = false;
  /** Counts the texts that were asked for: one that arrives after a later one is not wanted any more. */
  private _turn = 0;

  override connectedCallback(): void {
    // A hidden element never comes near the visible area.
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

  /** The engine panel and the graph are left to their owner. */
  override destroy(): void {
    if (this._life.signal.aborted) return;
    super.destroy();
    // A viewer that has waited in vain to come into sight has none of them.
    for (const part of [this.controls, this.moveList, this.board, this.gameHeader]) part?.destroy();
  }

  /**
   * Reads a text and shows its first game; a long one may take until after the call, unless it is to be `synchronous`.
   * Where the text has an error, that is shown in the place of the moves.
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

  /** Shows the games of a file of the service. */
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

  /** Puts one of `games` on the board, without a sound or a glide. */
  showGame(index: number): void {
    const { board, moveList } = this;
    const game = this.games[index];
    if (!game) return;
    this.currentGame = game;
    this._chooser.selectedIndex = index;
    if (this.gameHeader) showHeader(this.gameHeader, game);
    board.doWithSoundsAndAnimsOff(() => {
      board.setFromGame(game);
      moveList.moveList.setThinkTimes(game.moveList.getThinkTimes());
      moveList.jumpToStart();
      if (this.hasAttribute('dont-jump-start')) moveList.backMove();
    });
    const bottom = this.getAttribute('color-on-bottom');
    if (bottom !== null) board.setColourToBottom(bottom === 'black' ? BLACK : WHITE);
    this._analysis.showKnown();
  }

  /** Keeps an analysis with the game that was analysed last, and draws it if that is the one shown. */
  setGameAnalysis(analysis: unknown, difficulty?: unknown, nags?: unknown): void {
    this._analysis.store(analysis, difficulty, nags);
  }

  /** The game on the board as it was read; the empty text when there is none. */
  toPGN(): string {
    return this.currentGame?.toPGN() ?? '';
  }

  getStartPosition(): string {
    return this.currentGame?.startFen ?? INITIAL_FEN;
  }

  /** A viewer on somebody else's page answers true, and so offers no analysis board. */
  isExternal(): boolean {
    return false;
  }

  addAttachmentProxy(attachment: Attachment): void {
    this._attachments.push(attachment);
  }

  getAttachmentProxies(): readonly Attachment[] {
    return this._attachments;
  }

  /** Before any game is shown, whose comments may hold boards and viewers of their own. */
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

  /** Gives up every earlier text. The result tells whether this one is still wanted. */
  private _takeTurn(): () => boolean {
    const turn = ++this._turn;
    return () => turn === this._turn && !this._life.signal.aborted;
  }

  private _setGames(games: PgnGame[]): void {
    const format = this.getAttribute('gameSelectFormatString') || undefined;
    const options = games.map(
      (game, i) => html`<option value="${i}">${i + 1}. ${trusted(game.toString(format))}</option>`,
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

ComponentFactory.define(PGNViewer);
