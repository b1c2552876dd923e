import type { Move } from '../../chess/move.ts';
import type { MoveList } from '../../chess/move-list.ts';
import { movesOf } from '../../chess/move-list-search.ts';
import { html, htmlToFragment, type Markup } from '../../foundation/markup.ts';
import type { MoveListRenderer, Room } from './move-list-renderer.ts';

/** Enough for 250 bare moves, or some 60 short variations. */
export const ELEMENTS_PER_SLICE = 1000;
/** The most slices that are drawn without a tap: about 4,000 annotated moves. */
const MAX_SLICES = 30;
/** The same for a game within a text, which may have many games: about 600 moves. */
const MAX_SLICES_IN_TEXT = 5;
const TEXT_GAME = 'book-move-list, pgn-viewer';

/** A button that stands for all moves, or variations, between its neighbours. */
export const MORE = '.ov-move-list-more';
/** The buttons whose moves are drawn without a tap. Not after 50 variations of one move, which no ordinary game has. */
const DUE = `${MORE}:not(.ov-move-variations > :nth-child(n + 51))`;

/** The part of `MoveNodes` that is needed here. */
interface DrawnMoves {
  findDrawn(move: Move): Element | undefined;
  owns(node: Element): boolean;
  idOf(node: Element): number;
}

/**
 * The parts of a long game that aren't on the page yet. Most are drawn without a tap, and the rest when a button is
 * tapped.
 */
export class UndrawnMoves {
  private readonly _container: Element;
  private readonly _renderer: MoveListRenderer;
  private readonly _drawn: DrawnMoves;
  private _slicesLeft = 0;

  constructor(container: Element, renderer: MoveListRenderer, drawn: DrawnMoves) {
    this._container = container;
    this._renderer = renderer;
    this._drawn = drawn;
  }

  /** Whether more slices will follow by themselves. */
  get isDrawing(): boolean {
    return this._slicesLeft > 0;
  }

  /** Draws the beginning of a game. */
  start(list: MoveList): Markup {
    const room = { left: ELEMENTS_PER_SLICE };
    const variations = this._renderer.getVariationsHTML(list.getListStart(), room);
    const moves = this._renderer.drawMoves(movesOf(list.getFirstMove()), room);
    const maxSlices = this._container.closest(TEXT_GAME) ? MAX_SLICES_IN_TEXT : MAX_SLICES;
    this._slicesLeft = room.left > 0 ? 0 : maxSlices;
    return html`${variations}${moves}`;
  }

  stop(): void {
    this._slicesLeft = 0;
  }

  /** Draws the next slice of those that follow by themselves. */
  drawSlice(list: MoveList): void {
    this._slicesLeft--;
    for (const room = { left: ELEMENTS_PER_SLICE }; room.left > 0; ) {
      const button = this._buttons(DUE)[0];
      if (!button) {
        this.stop();
        return;
      }
      this.draw(list, button, room);
    }
  }

  /**
   * Draws the moves that a button stands for, as far as there is room. With `first`, begins with that move, and the
   * button stays for those before it.
   */
  draw(
    list: MoveList,
    button: HTMLElement,
    room: Room = { left: ELEMENTS_PER_SLICE },
    first = firstBehind(list, button),
  ): void {
    if (!first) return;
    const row = rowOf(first);
    const next = button.nextElementSibling;
    const nextId = next && (next.matches(MORE) ? firstIdOf(next) : this._drawn.idOf(next));
    const end = row.findIndex(({ id }) => id === nextId);
    const part = row.slice(row.indexOf(first), end < 0 ? row.length : end);
    button.after(htmlToFragment(this._renderer.drawRow(part, room)));
    if (first.id === firstIdOf(button)) button.remove();
  }

  /** Draws a move that waits behind a button, and the moves that its line branches off. */
  reach(list: MoveList, move: Move): void {
    for (const node of wayTo(move)) {
      if (this._drawn.findDrawn(node)) continue;
      const button = this._buttonBefore(node);
      if (!button) return; // it is nested too deep to be shown
      this.draw(list, button, undefined, node);
    }
  }

  private _buttonBefore(move: Move): HTMLElement | undefined {
    const buttons = new Map(this._buttons(MORE).map((button) => [firstIdOf(button), button]));
    const row = rowOf(move);
    const before = row.slice(0, row.indexOf(move) + 1).findLast(({ id }) => buttons.has(id));
    return before && buttons.get(before.id);
  }

  private _buttons(selector: string): HTMLElement[] {
    return [...this._container.querySelectorAll<HTMLElement>(selector)].filter((button) => this._drawn.owns(button));
  }
}

const firstIdOf = (button: Element) => Number((button as HTMLElement).dataset.firstId);
const firstBehind = (list: MoveList, button: Element) => list.getMoveFromId(firstIdOf(button));

/** All nodes that are in a row with this one on the page: the variations of a move, or the moves of a line. */
function rowOf(node: Move): Move[] {
  if (node.isVariationHead) return node.variationParent?.variations ?? [];
  let first = node;
  while (first.prev && !first.prev.atStart && !first.isVariationHead) first = first.prev;
  return movesOf(first);
}

/** The moves that a move's line branches off, the outermost first, and then the move itself. */
function wayTo(move: Move): Move[] {
  const way = [move];
  for (let node: Move | undefined = move; node; node = node.isVariationHead ? node.variationParent : node.prev) {
    if (node.isVariationHead) way.push(node, node.variationParent as Move);
  }
  return way.filter((node) => !node.atStart).reverse();
}
