import type { Node } from 'prosemirror-model';
import { NodeSelection, Plugin, Selection } from 'prosemirror-state';
import type { EditorView, NodeView } from 'prosemirror-view';
import type { Move } from '../../../chess/move.ts';
import { PgnParser } from '../../../chess/pgn/pgn-parser.ts';
import { listen } from '../../../foundation/lifetime.ts';
import { BLOCK_NAMES } from '../../document/block-kinds.ts';
import { movesText } from '../../document/move-list-node.ts';
import type { BookMoveList } from '../../moves/book-move-list.ts';
import { goBehind } from '../insert/go-to.ts';
import { readInput } from '../together/prosemirror-internals.ts';
import { rewriteText } from '../together/rewrite-text.ts';
import { BlockView } from './block-view.ts';
import { blockDepth } from './whole-blocks.ts';

type Jump = 'start' | 'end' | 'default';

/** The settings of a list. If they change, it is drawn anew. */
const SETTINGS = ['data-type', 'data-startply', 'data-colouronbottom'];

/** For an editor that is about to select a list of moves, the move that the board should show. */
const entries = new WeakMap<EditorView, Jump>();

/** For an editor that is drawing its selected list of moves anew, the last move on the board. */
const lastMoves = new WeakMap<EditorView, Move>();

/**
 * Selects the list of moves at a place. Its board then shows the first or the last move, or by default the list's
 * current one.
 */
export function enterMoves(view: EditorView, place: number, jump: Jump = 'default'): void {
  entries.set(view, jump);
  view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, place)).scrollIntoView());
}

/** Shows lists of moves in a form that the user can play through and change. */
export const MoveListPlugin = new Plugin({
  props: {
    nodeViews: {
      move_list: (node, view, getPos) => new MoveListNodeView(node, view, getPos),
      ...Object.fromEntries(BLOCK_NAMES.map((name) => [name, (node: Node) => new BlockView(node)])),
      move_list_block: drawClosed,
      image_block: drawClosed,
    },
  },
});

/** Draws moves or a picture on a line of their own. The browser's cursor can't enter there. */
function drawClosed(node: Node): NodeView {
  const { dom } = new BlockView(node);
  dom.contentEditable = 'false';
  return { dom, contentDOM: dom };
}

/** A list of moves in an editor: keeps the text of the document and the moves on the board in step, both ways. */
class MoveListNodeView implements NodeView {
  readonly dom: BookMoveList;
  private readonly _life = new AbortController();
  private readonly _view: EditorView;
  private readonly _getPos: () => number | undefined;
  private _node: Node;
  /** The PGN that the move list was last filled from, or written to. */
  private _text: string;
  private _isFromClick = false;
  private _isFilling = false;

  constructor(node: Node, view: EditorView, getPos: () => number | undefined) {
    this._node = node;
    this._view = view;
    this._getPos = getPos;
    this._text = movesText(node);
    this.dom = document.createElement('book-move-list') as BookMoveList;
    this.dom.setAttribute('ov-editor-mode', 'true');
    this.dom.setAttribute('lazy-load', 'true');
    for (const name of SETTINGS) {
      const value = node.attrs[name];
      if (value !== null) this.dom.setAttribute(name, String(value));
    }
    this.dom.textContent = this._text;
    // Otherwise the browser would also put the cursor beside the list, and the board would disappear again.
    this.dom.addEventListener('touchend', (event) => event.preventDefault(), { signal: this._life.signal });
    const pressed = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || event.target !== this.dom) return;
      event.preventDefault(); // the text would get a second line
      this._leave(1);
    };
    this.dom.addEventListener('keydown', pressed, { signal: this._life.signal });
    listen(this.dom, 'lazyLoaded', () => this._connect(), this._life.signal);
  }

  private _connect(): void {
    const { signal } = this._life;
    const inner = this.dom.getMoveListDisplay();
    listen(this.dom, 'visited', ({ fromClick }) => this._visited(fromClick), signal);
    listen(this.dom, 'leavingBackward', () => this._leave(-1), signal);
    listen(this.dom, 'leavingForward', () => this._leave(1), signal);
    if (inner) listen(inner, 'moveListChanged', () => this._write(), signal);
  }

  private _visited(fromClick: boolean): void {
    const place = this._getPos();
    if (place === undefined) return;
    if (fromClick) readInput(this._view);
    this._isFromClick = fromClick;
    const { selection } = this._view.state;
    // A list that is already selected may have lost the board to another one.
    if (selection instanceof NodeSelection && selection.from === place) this.selectNode();
    else enterMoves(this._view, place);
  }

  private _leave(direction: 1 | -1): void {
    const place = this._getPos();
    if (place === undefined) return;
    const { doc, tr } = this._view.state;
    const $list = doc.resolve(place);
    const isInLine = !$list.parent.isAtom;
    this._view.focus();
    if (direction > 0) goBehind(tr, isInLine ? place + this._node.nodeSize : $list.after(blockDepth($list)));
    else tr.setSelection(Selection.near(isInLine ? $list : doc.resolve($list.before()), -1));
    this._view.dispatch(tr.scrollIntoView());
    this._view.focus();
  }

  /** Writes what was changed on the board into the document. */
  private _write(): void {
    if (this._isFilling) {
      // A text that was still being typed. The editor can take it once it has finished the update.
      queueMicrotask(() => this._write());
      return;
    }
    const place = this._getPos();
    if (place === undefined || this._life.signal.aborted) return;
    const next = this.dom.toPGN();
    if (next === movesText(this._node)) return;
    this._text = next;
    this.dom.classList.remove('ov-unreadable-moves');
    const { tr } = this._view.state;
    rewriteText(tr, place, next);
    if (this._node.attrs['data-ob'] !== null) tr.setNodeAttribute(place, 'data-ob', null);
    this._view.dispatch(tr);
  }

  update(node: Node): boolean {
    if (node.type !== this._node.type || !isShownAlike(node, this._node)) return false;
    this._node = node;
    const text = movesText(node);
    if (text === this._text) return true;
    this._text = text;
    if (!this.dom.getMoveListDisplay()) {
      this.dom.textContent = text;
      return true;
    }
    // Two authors of one list can produce an invalid PGN. The list keeps its old moves until somebody corrects it.
    const isReadable = new PgnParser().parsePGN(text).pgnGames.length > 0;
    this.dom.classList.toggle('ov-unreadable-moves', !isReadable);
    this._isFilling = true;
    if (isReadable) this.dom.setFromPgn(text);
    this._isFilling = false;
    return true;
  }

  selectNode(): void {
    const jump = entries.get(this._view);
    entries.delete(this._view);
    this._takeOverPlace();
    this.dom.select(jump, this._isFromClick);
    this._isFromClick = false;
    this.dom.classList.add('ProseMirror-selectednode');
  }

  /** Begins at the move that the board showed before the list was drawn anew. */
  private _takeOverPlace(): void {
    const last = lastMoves.get(this._view);
    lastMoves.delete(this._view);
    if (!last) return;
    this.dom.lazyLoaded();
    const moves = this.dom.getMoveListDisplay()?.moveList;
    const next = moves?.findSame(last)?.next;
    if (next) moves?.setCurrentMove(next);
  }

  deselectNode(): void {
    this._leavePlace();
    this.dom.deselect();
    this.dom.classList.remove('ProseMirror-selectednode');
  }

  /** Called when the cursor is inside the text of the moves, for instance after an undo. Selects the whole list. */
  setSelection(anchor: number): void {
    setTimeout(() => {
      const place = this._getPos();
      const { selection } = this._view.state;
      if (place === undefined || selection instanceof NodeSelection || selection.$from.parent !== this._node) return;
      enterMoves(this._view, place, anchor === 0 ? 'start' : 'end');
    });
  }

  ignoreMutation(): boolean {
    return true;
  }

  /**
   * Leaves only dragging, dropping, cutting, copying and pasting to the editor. Returns true for all other events,
   * which are for the moves.
   */
  stopEvent({ type }: Event): boolean {
    return !/drag|drop|cut|copy|paste/.test(type);
  }

  /**
   * Keeps the board's move if the list is only drawn anew. The library may do that to an unchanged list, for instance when
   * another author adds an empty line above it and there is one below.
   */
  private _leavePlace(): void {
    const { selection } = this._view.state;
    const last = this.dom.getMoveListDisplay()?.moveList.getCurrentMove().prev;
    if (last && selection instanceof NodeSelection && selection.node.eq(this._node)) lastMoves.set(this._view, last);
  }

  destroy(): void {
    this._life.abort();
    if (this.dom.hasBoard()) this.deselectNode();
    this.dom.destroy();
  }
}

function isShownAlike(a: Node, b: Node): boolean {
  return SETTINGS.every((name) => a.attrs[name] === b.attrs[name]);
}
