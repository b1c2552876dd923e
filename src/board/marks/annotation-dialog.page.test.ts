/*
 * Follows the annotation panel from absent code, through loading, to its use in a dialog and on
 * the screen. `Panel` stands in for the real element, and its mocks show which move arrived and
 * when the panel was destroyed. The last test can construct a `Panel` only because the second has
 * defined the element.
 */
import { expect, test, vi } from 'vitest';
import { chunks } from '../../ui/chunks.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { BoardDriver } from '../test-board.ts';

class Panel extends HTMLElement {
  setCurrentMove = vi.fn();
  destroy = vi.fn();
}
/**
 * Looks the panel up afresh on each call. A closed dialog's panel loses its id, so this finds the
 * new one even while the old one fades.
 */
const panel = () => document.getElementById('anno-board-main') as Panel;

// An element stays defined, so the tests without the panel come first.
test('without the code of the panel no dialog opens; a load that fails is told', async () => {
  const { board } = new BoardDriver();
  const toast = vi.spyOn(snackbar, 'showSnackBar');
  board.launchAnnotatePanel();
  // The launch before this had no code to load and must stay silent, so the single toast belongs
  // to the failed load.
  chunks.set('annotation-panel', () => Promise.reject(new Error('offline')));
  board.launchAnnotatePanel();
  await expect.poll(() => toast).toHaveBeenCalledOnce();
  expect(document.querySelector('ov-dialog')).toBeNull();
});

test('the dialog waits for the code, gives way to the next one and ends with its board', async () => {
  const { board, list } = BoardDriver.withGame('1. e4 e5 *');
  const e4 = list.moveList.getFirstMove();
  chunks.set('annotation-panel', async () => customElements.define('annotation-panel', Panel));
  board.launchAnnotatePanel();
  await expect.poll(panel).not.toBeNull();
  const first = panel();
  expect(first.setCurrentMove).toHaveBeenCalledExactlyOnceWith(e4, undefined);
  expect(first.getAttributeNames()).toEqual(['id', 'data-board-id']);

  board.setAttribute('no-annotation-comments', '');
  // The code is there by now, so the new dialog replaces the first within this call and nothing
  // needs polling.
  board.launchAnnotatePanel(e4.next, 1);
  expect(first.destroy).toHaveBeenCalledOnce();
  expect(panel().setCurrentMove).toHaveBeenCalledExactlyOnceWith(e4.next, 1);
  expect(panel().getAttribute('no-comments')).toBe('true');

  DialogElement.closeAllOpen();
  board.launchAnnotatePanel();
  expect(panel().destroy).not.toHaveBeenCalled();
  // Hiding the board must close the dialog too, though not at once, hence the poll.
  board.style.display = 'none';
  await expect.poll(panel).toBeNull();

  board.style.display = '';
  board.launchAnnotatePanel();
  board.destroy();
  // False means that no dialog was left to close: the end of the board had closed it.
  expect(DialogElement.closeAllOpen()).toBe(false);
});

test('a panel that the screen has placed gets the move instead', () => {
  const { board, list } = BoardDriver.withGame('1. e4 *');
  // The id matches the one that `_show` looks for, so it uses this panel and opens no dialog.
  board.after(Object.assign(new Panel(), { id: 'anno-board-main' }));
  board.launchAnnotatePanel(list.moveList.getFirstMove(), 0);
  expect(panel().setCurrentMove).toHaveBeenCalledExactlyOnceWith(list.moveList.getFirstMove(), 0);
  expect(DialogElement.closeAllOpen()).toBe(false);
});
