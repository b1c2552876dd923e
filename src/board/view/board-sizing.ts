import { ResizeHandles, type Size } from '../../foundation/input/resize-handles.ts';
import type { BoardView } from './board-view.ts';

/** Gives a board the handles that its attributes ask for, and the size to which the player last pulled it. */
export function makeResizable(board: BoardView, store: (size: Size) => void): ResizeHandles {
  const useVmin = Boolean(board.getAttr('use-vmin-resize'));
  const minimum = useVmin ? Number(board.getAttr('minimum-vmin') || 15) : undefined;
  const handles = (board.getAttr('resize-handles') || 'r').split(',');
  const resizer = new ResizeHandles(board, { handles, useVmin, minimumWidth: minimum, minimumHeight: minimum });
  resizer.on('resized', (size) => {
    store(size);
    board.eventHub.fire('resized', size);
  });
  resizer.on('resize', (size) => void board.eventHub.fire('resizing', size));
  const { boardSize } = board.getOptions();
  if (boardSize) {
    const unit = useVmin ? 'vmin' : 'px';
    board.style.width = `${boardSize.width}${unit}`;
    board.style.height = `${boardSize.height}${unit}`;
  }
  return resizer;
}

/** Keeps a board with `auto-height` or `auto-width` square while the window changes, until `life` ends. */
export function keepSquare(board: BoardView, life: AbortSignal): void {
  if (!freeSide(board)) return;
  const follow = () => {
    makeSquare(board); // before the new window is first drawn
    makeSquareSoon(board);
  };
  window.addEventListener('resize', follow, { signal: life });
  makeSquareSoon(board);
}

/** Waits with it until the board's screen has finished its own layout. */
export function makeSquareSoon(board: BoardView): void {
  setTimeout(() => makeSquare(board));
}

/** A hidden board has no size to follow, and keeps the one that it had. */
function makeSquare(board: BoardView): void {
  const side = freeSide(board);
  if (!side) return;
  const size = side === 'height' ? board.clientWidth : board.clientHeight;
  if (size > 0) board.style[side] = `${size}px`;
}

/** The side that follows the other. */
function freeSide(board: BoardView): 'height' | 'width' | undefined {
  return (['height', 'width'] as const).find((side) => board.getAttr(`auto-${side}`) === 'true');
}
