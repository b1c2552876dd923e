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
