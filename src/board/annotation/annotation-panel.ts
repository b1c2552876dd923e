import '../beside-board.css';
import './annotation-panel.css';
import './comment-entry.ts';
import './glyph-entry.ts';
import '../../ui/notices/tooltip.ts';
import type { Move } from '../../chess/move.ts';
import { NagTable } from '../../chess/nags.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import { listen } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { IconButton } from '../../ui/controls/icon.ts';
import { Form } from '../../ui/form/form.ts';
import type { CommentSide } from '../contracts.ts';
import { findBoard } from '../find-board.ts';
import { loadMarkdown } from '../markdown/comment-text.ts';
import { MoveListRenderer } from '../notation/move-list-renderer.ts';
import { destroyEmbedded } from '../notation/move-nodes.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import type { EditedComment, MoveCommentEntry } from './comment-entry.ts';
import type { MoveGlyphEntry } from './glyph-entry.ts';

const log = new Logger('annotation-panel');

/** Edits the symbols and comments of one move, and follows the board from move to move. The owner calls `destroy`. */
export class AnnotationPanel extends HTMLElement {
  private readonly _life = new AbortController();
  private readonly _renderer = new MoveListRenderer();
  private _board: ChessBoard | null = null;
  private _glyphs: MoveGlyphEntry | null = null;
  private _comments: MoveCommentEntry | null = null;
  private _move: Move | undefined;
  private _side: CommentSide | undefined;
  private _isBehindBoard = false;

  connectedCallback(): void {
    if (this._glyphs) return;
    this._board = findBoard(this.dataset.boardId ?? '');
    if (!this._board) log.error(this.dataset.boardId, 'no such board:');
    fill(this, this._markup());
    this._glyphs = this.querySelector('move-glyph-entry');
    this._comments = this.querySelector('move-comment-entry');
    this._listen();
    this._load();
    void loadMarkdown().then(() => this._life.signal.aborted || this._drawHeading());
  }

  /**
   * Chooses the move to edit: with a `side` the given one, else the one before it. At the board's cursor, that is the
   * move played last.
   */
  setCurrentMove(move: Move | undefined, side?: CommentSide): void {
    if (this._life.signal.aborted) return;
    this._comments?.flush();
    this._isBehindBoard = false;
    const chosen = side === undefined ? moveBefore(move) : move;
    // `obscure` marks a move that the user has yet to find. Its comments would give it away.
    this._move = chosen?.obscure ? undefined : chosen;
    this._side = side;
    this._load();
  }

  destroy(): void {
    this._comments?.destroy(); // first, because it may still report a change
    this._glyphs?.destroy();
    this._life.abort();
    destroyEmbedded(this);
  }

  private _markup(): Markup {
    const noFocus = this.hasAttribute('no-auto-focus') && html` no-auto-focus`;
    const tabs = [
      {
        label: translate('Comments'),
        name: 'commentEntryTab',
        html: html`<move-comment-entry${noFocus}></move-comment-entry>`,
        ignoreTab: this.hasAttribute('no-comments'),
      },
      { label: translate('Symbols'), name: 'annotationSymbolsTab', html: html`<move-glyph-entry></move-glyph-entry>` },
    ];
    const button = (iconName: string, className: string, tooltip: string) =>
      IconButton.createHTML({ iconName, tooltip, className: `${className} ov-mobile-tooltip` });
    return html`<div class="ov-annotation-move-output"></div>
      <p class="ov-annotation-no-move">${translate('Play a move to annotate it.')}</p>
      <div class="ov-annotation-tabs">${Form.create({ children: [{ type: 'Tabs', tabs }] })}</div>
      <div class="ov-annotation-actions${this.hasAttribute('no-actions') && ' ov-hidden'}">
        ${button('publish', 'ov-annotation-promote-variation', translate('Promote variation'))}
        ${button('delete_forever', 'ov-annotation-delete-variation', translate('Delete line to end'))}
      </div>`;
  }

  private _listen(): void {
    const { signal } = this._life;
    if (this._board) {
      customElements.upgrade(this._board);
      listen(this._board.eventHub, 'toMoveUpdated', () => this._followBoard(), signal);
      listen(this._board.eventHub, 'gameRenewed', () => this._followGame(), signal);
    }
    if (this._glyphs) listen(this._glyphs, 'glyphsChanged', ({ glyphs }) => this._storeGlyphs(glyphs), signal);
    if (this._comments) listen(this._comments, 'commentChanged', ({ comment }) => this._storeComment(comment), signal);
    const taps = new EventDelegator(signal);
    taps.delegate(this, 'tap', '.ov-annotation-promote-variation', this._promote, this);
    taps.delegate(this, 'tap', '.ov-annotation-delete-variation', this._delete, this);
  }

  /**
   * Follows the board's cursor, but only after the running code: the board fires `toMoveUpdated` before its move list
   * has a new game, and twice for a jump.
   */
  private _followBoard(): void {
    this._comments?.flush();
    this._isBehindBoard = true;
    queueMicrotask(() => {
      const cursor = this._board?.getCurrentMove();
      if (cursor && this._isBehindBoard) this.setCurrentMove(cursor);
    });
  }

  /** Called when the game was changed elsewhere. Keeps the chosen move, and doesn't disturb a user who is typing. */
  private _followGame(): void {
    const move = this._move && this._board?.moveList?.moveList.findSame(this._move);
    if (!move) {
      this._followBoard();
      return;
    }
    this._move = move;
    this._glyphs?.setGlyphs(move.nags);
    this._comments?.renewComment(move.preCommentArray ?? [], move.postCommentArray ?? []);
    this._drawHeading();
  }

  private _load(): void {
    const move = this._move;
    // The start and the end of a game can have comments, but no symbols, and no second side to choose.
    const isEnd = Boolean(move?.atEnd || move?.atStart);
    this.classList.toggle('ov-annotation-without-move', !move);
    this.classList.toggle('ov-annotation-of-game', isEnd);
    this._glyphs?.setGlyphs(move?.nags);
    this._comments?.setComment(move?.preCommentArray ?? [], move?.postCommentArray ?? [], isEnd, this._side);
    this._drawHeading();
  }

  private _drawHeading(): void {
    const heading = this.querySelector('.ov-annotation-move-output');
    const move = this._move;
    if (!heading) return;
    destroyEmbedded(heading);
    fill(heading, move ? this._drawMove(move) : html``);
  }

  private _drawMove(move: Move): Markup {
    if (move.atStart || move.atEnd) return this._renderer.getEmptyMoveListCommentHtml(move);
    const { forceDots } = move;
    move.forceDots = true;
    const markup = this._renderer.getMoveHTML(move, true);
    move.forceDots = forceDots;
    return markup;
  }

  private _storeGlyphs(glyphs: number[]): void {
    const move = this._move;
    if (!move) return;
    // Drawing a move adds the CSS classes of its symbols, but never removes them.
    for (const nag of move.nags ?? []) move.removeClass(NagTable.getNag(nag).moveClass ?? '');
    move.setNags([...glyphs]);
    this._redraw(move);
    this._board?.eventHub.fire('glyphsChanged', { glyphs, move });
  }

  private _storeComment({ comment, preComment }: EditedComment): void {
    const move = this._move;
    if (!move) return;
    const comments = comment ? [comment] : [];
    if (preComment) move.setPreCommentArray(comments);
    else move.setPostCommentArray(comments);
    this._redraw(move);
  }

  private _redraw(move: Move): void {
    this._board?.moveList?.refreshMoveNode(move);
    this._drawHeading();
  }

  // The next two act on the move in the heading. It need not be the one on the board: the user may have chosen it by
  // its menu or its comment.

  private _promote(): void {
    const list = this._board?.moveList;
    if (this._move && list?.mayEditLines()) list.promoteVariation(this._move);
  }

  private _delete(): void {
    const list = this._board?.moveList;
    if (this._move && list?.mayDelete(this._move)) list.deleteLineToEnd(this._move);
  }
}

/** The move before a node. At the start of a game, the first move. */
function moveBefore(node: Move | undefined): Move | undefined {
  const move = node?.prev?.atStart ? node : node?.prev;
  return move?.atEnd ? undefined : move;
}

customElements.define('annotation-panel', AnnotationPanel);
