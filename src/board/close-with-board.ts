import type { DialogElement } from '../ui/notices/dialog.ts';

export const isShown = (board: HTMLElement) => board.offsetWidth > 0;

/** Closes a dialog as soon as its board is no longer shown. Returns the watcher, to be disconnected with the dialog. */
export function closeWithBoard(dialog: DialogElement, board: HTMLElement): ResizeObserver {
  const watcher = new ResizeObserver(() => isShown(board) || dialog.close());
  watcher.observe(board);
  return watcher;
}
