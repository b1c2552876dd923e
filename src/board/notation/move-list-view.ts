import type { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { isInTree } from '../../chess/move-list-search.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { AttributeParentMixin } from '../../foundation/component/attribute-parent.ts';
import { applyMixins, EventAggregator } from '../../foundation/events.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { fill, html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { loadMarkdown, markdownArrived } from '../markdown/comment-text.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { MoveListRenderer } from './move-list-renderer.ts';
import { MoveScroller } from './move-list-scroll.ts';
import { MoveNodes } from './move-nodes.ts';

/** What the element itself tells. */
interface MoveListEvents {
  moveListMoveClicked: { move: Move };
  forwardAtEnd: { isMainLine: boolean };
  backwardAtStart: undefined;
  /** A comment was tapped; false keeps the annotation panel closed. */
  commentClicked: {
    comment: string;
    move: Move;
    beforeMove: boolean;
    commentInd: string;
    commentElem: Element;
    e: Event;
  };
  /** The game has other content than before. */
  moveListChanged: Record<string, never>;
  /** Before every change and step; only with the attribute `mutation-events`. */
  moveListMutation: { ml: MoveListView };
  figurineNotationChanged: { useFigurineNotation: boolean };
}

/** The lowest layer of a move list: it shows a game, marks the move played last and keeps that move in sight. */
export abstract class MoveListView extends HTMLElement {
  moveList = new MoveList();
  /** The board with the same `data-id`; it sets this itself. */
  board: ChessBoard | undefined;
  /** Ends with `destroy`. */
  protected readonly _life = new AbortController();
  /** Main-line moves before this ply are hidden. */
  protected _startPly = 1;
  protected _renderer!: MoveListRenderer;
  protected _nodes!: MoveNodes;
  private _game: PgnGame | undefined;
  private _container!: HTMLElement;
  private _scroller!: MoveScroller;
  private _tellsMutations = false;

  constructor() {
    super();
    this.initAggregator();
  }

  protected _startView(): void {
    this._startPly = Number.parseInt(this.getAttribute('start-ply') ?? '', 10) || 1;
    this._renderer = new MoveListRenderer({
      ignoreComments: Boolean(this.getAttribute('ignore-comments')),
      markCommentMoves: Boolean(this.getAttribute('mark-comment-moves')),
      useTickForTruncateNag: Boolean(this.getAttribute('use-tick-for-truncate-nag')),
      startPly: this._startPly,
    });
    fill(this, html`<div class="ov-move-list-container"></div>`);
    this.setAttribute('aria-live', 'polite');
    this._container = this.firstElementChild as HTMLElement;
    this._nodes = new MoveNodes(this, this._container, this._renderer);
    const box = this._isResizable() ? this._container : this;
    box.tabIndex = 0; // or the keyboard couldn't scroll a long game
    this._scroller = new MoveScroller(box, {
      intoView: this.getAttr('scroll-mode') === 'into-view',
      atOnce: this.getAttr('dont-debounce-scroll') === 'true',
    });
    this._tellsMutations = this.getAttr('mutation-events') === 'true';
    onEnd(this._life.signal, () => {
      this._scroller.destroy();
      this._nodes.destroy();
    });
    void markdownArrived.then(() => {
      if (this._life.signal.aborted || !this.querySelector('.ov-comment-unformatted')) return;
      this._nodes.renewUnformatted(this.moveList);
      this.scrollToMove(); // the comments above it have other heights now
    });
  }

  protected _isResizable(): boolean {
    return this.getAttr('resizable') === 'true' && this.getAttribute('dont-resize') !== 'true';
  }

  /** Shows a whole game. The list keeps its cursor; the board stays as it is. */
  setFromMoveList(list: MoveList): void {
    // Fetched with the first game, the parser is as a rule there before the first comment.
    if (!list.isEmpty()) void loadMarkdown();
    this.moveList = list;
    this.classList.remove('ov-move-list-annotated');
    this._nodes.show(list);
    this._drawStartAnnotations();
  }

  /** Shows a copy of a game; `keepTimes` copies the clocks too. */
  setFromGame(game: PgnGame, keepTimes = false): void {
    this._game = game;
    const list = game.moveList;
    this.setFromMoveList(list.clone(new MoveList(list.fen), list.getFirstMove(), false, keepTimes));
    this.addResult(game.tags.get('Result'));
  }

  reset(): void {
    this.setFromMoveList(new MoveList());
  }

  getGame(): PgnGame | undefined {
    return this._game;
  }

  setPGNGame(game: PgnGame): void {
    this._game = game;
  }

  /** Shows a result below the moves, after a comment that our own code wrote. */
  addResult(result = '', comment: MarkupText = ''): void {
    this._game?.tags.set('Result', result || '*');
    const line = this._container.querySelector(':scope > .ov-move-list-result');
    const [commentPlace, resultPlace] = line?.children ?? [];
    if (!commentPlace || !resultPlace) return;
    fill(commentPlace, trusted(comment));
    fill(resultPlace, resultText(result));
  }

  getContainer(): HTMLElement {
    return this._container;
  }

  atStart(): boolean {
    const last = this.moveList.getCurrentMove().prev;
    return !last || Boolean(last.atStart);
  }

  atEnd(): boolean {
    return this.moveList.atEnd();
  }

  scrollToMove(move: Move | undefined = this.moveList.getCurrentMove().prev): void {
    if (!move) return;
    const shown = this.moveList;
    // By the time of the scroll another game may be shown, in which the id names another move.
    this._scroller.request(() => (shown === this.moveList ? this._nodes.findText(move) : undefined));
  }

  /** Marks the move played last and brings it into sight. */
  showCurrentMove(): void {
    this._highlight();
    this.scrollToMove();
  }

  showMoveTooltip(move: Move, text: string): void {
    const node = this._nodes.find(move);
    if (node) node.title = text;
  }

  /** The platform hides it by itself. */
  hideMoveTooltip(_move: Move): void {}

  protected _highlight(): void {
    this._nodes.highlight(this.moveList.getCurrentMove().prev ?? this.moveList.getListStart());
  }

  /** The move that a command means when it names none: the one played last, or before any the one to come. */
  protected _moveInFocus(): Move {
    const cursor = this.moveList.getCurrentMove();
    return cursor.prev && !cursor.prev.atStart ? cursor.prev : cursor;
  }

  protected _holds(node: Move): boolean {
    return isInTree(node, this.moveList.getListStart());
  }

  /** Draws the arrows and marked squares of a game without moves. */
  protected _drawStartAnnotations(): void {
    const start = this.moveList.getListStart();
    if (this.moveList.isEmpty() && start.hasBoardAnnotations(true)) this.board?.drawMoveAnnotations(start, true);
  }

  protected _announceMutation(): void {
    if (this._tellsMutations && this.board) this.fire('moveListMutation', { ml: this });
  }

  /** Call it before the game's tree changes, or before all its nodes on the page do. */
  protected _prepareChange(): void {
    this._announceMutation();
    this._nodes.finish();
  }
}

export interface MoveListView extends EventAggregator<MoveListEvents>, AttributeParentMixin {}
applyMixins(MoveListView, EventAggregator, AttributeParentMixin);

/** A result as readers know it. It comes from a file, so it is text and nothing else. */
function resultText(result: string): Markup {
  if (result === '*') return html`<span class="ov-resultstring-unfinished">*</span>`;
  return html`${result === '1/2-1/2' ? '½-½' : result}`;
}
