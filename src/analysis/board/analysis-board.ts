import './analysis-board.css';
import '../../board/controls/board-controls.ts';
import '../../board/notation/move-list.ts';
import '../../board/view/chess-board.ts';
import '../panel/analysis-panel.ts';
import type { BoardControls } from '../../board/controls/board-controls.ts';
import type { MoveListDisplay } from '../../board/notation/move-list.ts';
import { openLoadPgnDialog } from '../../board/setup/load-pgn-dialog.ts';
import { openBoardSetup } from '../../board/setup/open-setup.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { MoveList } from '../../chess/move-list.ts';
import { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { AttributeControllerMixin } from '../../foundation/component/attribute-parent.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html } from '../../foundation/markup.ts';
import { applyMixins } from '../../foundation/mixins.ts';
import type { Shell } from '../../shell/views/screens.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import type { AnalysisPanel } from '../panel/analysis-panel.ts';
import { keepWork, MAX_OFFERS, type Work } from './kept-work.ts';
import { lineShownOn } from './line-shown.ts';

const COPY_BUTTONS = '#copyToComment, #copyCurrentMoveToComment, #copySelectionToComment';
const log = new Logger('analysis-board');

/**
 * The app's free board, for analysis and for play against the computer. Each launch shows another game. The inner
 * elements read their settings from this element's attributes. The owner must call `destroy`.
 */
export class AnalysisBoard extends HTMLElement {
  // The inner elements exist from the time when this one was first in the page.
  board!: ChessBoard;
  moveList!: MoveListDisplay;
  controls!: BoardControls;
  /** The board that the current game comes from. */
  parentBoard: ChessBoard | null = null;
  private readonly _life = new AbortController();
  private _shell: Shell | undefined;
  /** The current game as it was when it was loaded, in PGN. */
  private _loaded: string | undefined;
  /** Whether the current game began with the moves of another board. */
  private _isCopy = false;
  /**
   * The games to offer back again: the last of the user's own, then the last that began with the moves of another board.
   * A game is missing if the user has restored it, or has left too many offers alone.
   */
  private _offered: Work[] = [];

  connectedCallback(): void {
    if (this.board) return;
    const id = this.dataset.id || 'analysis1';
    const inner = html`attribute-parent-id="${id}" data-id="${id}"`;
    this.setAttribute('attribute-controller-id', id);
    fill(
      this,
      html`<div class="ov-analysis-board-board-holder ov-elev--z16">
          <chess-board ${inner} class="ov-analysis-board-board"></chess-board>
        </div>
        <div class="ov-analysis-board-move-list-and-controls ov-elev--z16">
          <move-list ${inner}></move-list>
          <div class="ov-analysis-board-invitation">
            <p>${translate('Play moves on the board, or load a game.')}</p>
            ${ButtonElement.create({ label: translate('Load PGN'), raised: true }, 'ov-analysis-board-load')}
            ${ButtonElement.create({ label: translate('Play vs computer'), raised: true }, 'ov-analysis-board-play')}
          </div>
          <board-controls ${inner}></board-controls>
          <div class="ov-analysis-board-eng-panel-holder"></div>
        </div>`,
    );
    this.classList.remove('ov-hidden');
    this.board = this.querySelector('chess-board') as ChessBoard;
    this.moveList = this.querySelector('move-list') as MoveListDisplay;
    this.controls = this.querySelector('board-controls') as BoardControls;
    this._fitControls();
    const onClick = (selector: string, act: () => void) => this.querySelector(selector)?.addEventListener('click', act);
    onClick('.ov-analysis-board-load', () => void openLoadPgnDialog((game) => this.initFromGame(game, game.moveList)));
    onClick('.ov-analysis-board-play', () => this._panel?.startPlayComp());
    void this._offerCopies();
  }

  destroy(): void {
    this._life.abort();
    for (const part of [this._panel, this.controls, this.moveList, this.board]) part?.destroy();
  }

  setMobileUI(shell: Shell): void {
    this._shell = shell;
  }

  /** Shows the moves that led to the position on `parentBoard`. Without a board, shows the start position. */
  initParent(parentBoard: ChessBoard | null = null, showCopyButtons = false, playComp = false): void {
    const isFirst = !this._panel;
    const panel = this._panel ?? this._addPanel();
    this.board.beginTask();
    if (!parentBoard) this._loaded = undefined; // offers the last game back even if it's unchanged: it may be missed
    // The offer shows for only a few seconds. The user may have overlooked it.
    const overlooked = parentBoard || this._work ? undefined : this._offered[0];
    this.parentBoard = parentBoard;
    this._show(untitled(parentBoard ? lineShownOn(parentBoard) : new MoveList()), 'jumpToEnd', parentBoard !== null);
    this.board.setColourToBottom(parentBoard?.isFlipped() ? BLACK : WHITE);
    this.board.makeActive();
    if (playComp || this._alwaysPlays) panel?.startPlayComp();
    this.querySelector('.ov-copy-comment-buttons')?.classList.toggle('ov-hidden', !showCopyButtons);
    this._offerBack(isFirst ? keepWork(() => this._work ?? this._offered[0], this._life.signal) : overlooked);
  }

  /** Shows `moveList` from its start, with the tags of `game`. */
  initFromGame(game: PgnGame | undefined, moveList: MoveList): void {
    this.board.beginTask();
    // Copies the tags, because the move list changes them.
    this._show(new PgnGame({ moveList, tags: new Map(game?.tags), startMoveNum: game?.startMoveNum }));
  }

  private get _panel(): AnalysisPanel | null {
    return this.querySelector<AnalysisPanel>('analysis-panel');
  }

  private get _alwaysPlays(): boolean {
    return this.getAttribute('play-comp') === 'true';
  }

  private _show(game: PgnGame, jump: 'jumpToBeginning' | 'jumpToEnd' = 'jumpToBeginning', isCopy = false): void {
    this._offerBack(this._work);
    this._isCopy = isCopy;
    this.board.doWithSoundsAndAnimsOff(() => {
      this.board.setFromGame(game);
      this.moveList[jump]();
    });
    this.moveList.scrollToMove(); // the list may still be scrolled to a move of the last game
    this._loaded = this.moveList.toPGN();
  }

  /** The current game. Undefined if the user hasn't changed it. */
  private get _work(): Work | undefined {
    const { moveList } = this.moveList;
    const isBlank = moveList.isEmpty() && moveList.isFromInitialPosition();
    if (isBlank || this.moveList.toPGN() === this._loaded) return undefined;
    const game = new PgnGame({ moveList, tags: new Map(this.moveList.getGame()?.tags) });
    return { game, bottom: this.board.isFlipped() ? BLACK : WHITE, isCopy: this._isCopy };
  }

  /** Offers to restore the last game, which a new one has replaced. It may be the work of an hour. */
  private _offerBack(work: Work | undefined): void {
    if (!work) return;
    work.offers = (work.offers ?? 0) + 1;
    const others = this._offered.filter(({ isCopy }) => isCopy !== work.isCopy);
    const left = work.offers < MAX_OFFERS ? [work] : [];
    this._offered = work.isCopy ? [...others, ...left] : [...left, ...others];
    const restore = () => {
      this._offered = others;
      if (!this.board.checkVisibility()) this._shell?.launchAnalysis(); // the user has left the view, but not the notice
      this.board.beginTask();
      // If these were tries on a problem, the user may have meant their own game.
      const before = work.isCopy && !this._work ? this._offered[0] : undefined;
      this._show(work.game, 'jumpToEnd', work.isCopy);
      this.board.setColourToBottom(work.bottom);
      this._loaded = undefined; // it still counts as the user's work
      this._offerBack(before);
    };
    snackbar.showSnackBar(translate('Your last analysis was closed'), {
      actionText: translate('Restore'),
      actionHandler: restore,
      timeout: Snackbar.ERROR_TIMEOUT,
    });
  }

  /** Adds the engine's panel at the first launch. It stays, and so does its connection. */
  private _addPanel(): AnalysisPanel | null {
    const holder = this.querySelector('.ov-analysis-board-eng-panel-holder');
    if (!holder || !this.getAttribute('analysis-panel')) {
      log.error('no engine without the attribute "analysis-panel"');
      return null;
    }
    fill(holder, html`<analysis-panel id="enginePanel" attribute-parent-id="${this.board.boardId}"></analysis-panel>`);
    this._panel?.setParentBoard(this.board);
    return this._panel;
  }

  private _fitControls(): void {
    this.controls.hideActions(['analyse', 'playAgainstComputer']);
    const setup = {
      name: 'setup',
      label: translate('Setup board'),
      svgIcon: 'setup-board',
      action: () =>
        openBoardSetup({
          fen: this.board.toFen(),
          isFlipped: this.board.isFlipped(),
          usePositionCallback: (fen) => {
            const { moveList } = this.moveList;
            if (moveList.isEmpty()) this._loaded = this.moveList.toPGN(); // a corrected position needs no offer
            this._show(untitled(new MoveList(fen)));
            this._loaded = undefined; // a position that the user has set up is work, too
          },
          usePgnCallback: (game) => this.initFromGame(game, game.moveList),
        }),
    };
    this.controls.addButtons({ buttons: [setup], after: 'analyse' });
  }

  /**
   * Connects the buttons that copy moves into comments. Only pages on which comments are written have such buttons. The
   * app's own screens have none.
   */
  private async _offerCopies(): Promise<void> {
    if (this._alwaysPlays || !document.querySelector(COPY_BUTTONS)) return;
    const { listenToCopyButtons } = await import('./copy-to-comment.ts');
    listenToCopyButtons(this, this._life.signal);
  }
}

/** A game without names and dates, and without a result below its moves. */
function untitled(moveList: MoveList): PgnGame {
  const tags = PgnGame.makeDefaultTags();
  tags.delete('Result');
  return new PgnGame({ moveList, tags });
}

export interface AnalysisBoard extends AttributeControllerMixin {}
applyMixins(AnalysisBoard, AttributeControllerMixin);
customElements.define('analysis-board', AnalysisBoard);
