/*
 * Checks that the undo button of the notice about an added move still works after the repertoires
 * were reloaded, with a simulated device and service in place of real ones.
 */
import { afterEach, expect, test } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { Move } from '../../chess/move.ts';
import { WHITE } from '../../chess/piece.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { TestDevice, TestService } from '../control/test-device.ts';
import { tellOfAddedMove } from './added-notice.ts';

afterEach(() => localStorage.clear());

test('a move can be taken back also after the repertoires were loaded anew', async () => {
  const phone = new TestDevice('phone', new TestService());
  await phone.settle();
  const { controller, data } = phone;
  void controller.createRepertoire('Main', WHITE);
  await phone.settle();
  const move = Move.createFromLalg('e2e4', BoardState.INITIAL_FEN);
  void controller.addMove(move);
  tellOfAddedMove(controller, move);
  // The reload starts with the notice already shown and ends before the click, so the undo has to
  // look the repertoire up anew by its name.
  const reloaded = controller.reload();
  await phone.settle();
  await reloaded;
  snackbar.querySelector('button')?.click();
  const [stored] = data.getCurrentRepertoireContainer()?.getAllRepertoires() ?? [];
  await expect.poll(() => stored?.collectMoves()).toEqual([]);
  // The emptied repertoire must also be the one the controller now works with.
  expect(controller.getCurrentRepertoire()).toBe(stored);
  phone.close();
});
