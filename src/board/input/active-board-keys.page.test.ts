/*
 * Presses keys on a page with one board and checks which commands run and which keys the page
 * loses. The commands are replaced or spied on where the calls themselves matter; elsewhere the
 * result of `press` or the page's markup tells the outcome. Synthetic events go to a chosen
 * target, while the focus tests type through the browser, so that the key lands on whatever holds
 * the focus.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keyboardShortcuts } from '../../foundation/input/shortcuts.ts';
import { fill } from '../../foundation/markup.ts';
import { SelectElement } from '../../ui/controls/select.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogConfig } from '../../ui/notices/dialog-config.ts';
import { BoardDriver } from '../test-board.ts';

const GAME = '1. e4 e5 (1... c5) 2. Nf3 *';

/** Presses a key and says whether it was taken away from the page. */
function press(keys: string, target: Element = document.body): boolean {
  // 'Shift+ArrowLeft' becomes the key 'ArrowLeft' with shift held. A capital such as 'E' has no
  // prefix but still counts as shifted, as on a real keyboard, while 'f' doesn't.
  const key = keys.replace('Shift+', '');
  const shiftKey = key !== keys || /^[A-Z]$/.test(key);
  // `dispatchEvent` returns false when a listener prevented the default, so the negation gives
  // true for a key that was taken.
  return !target.dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true }));
}

test('each key gives its one command, without arguments', () => {
  const { board, list } = BoardDriver.withGame(GAME);
  const ofList = {
    ArrowLeft: 'backMove',
    ArrowRight: 'forwardMove',
    ArrowUp: 'variationUp',
    ArrowDown: 'variationDown',
    'Shift+ArrowLeft': 'jumpToStart',
    'Shift+ArrowRight': 'jumpToEnd',
    E: 'addUserEvalToMove',
    f: 'toggleVariationFolding',
    F: 'toggleGlobalFolding',
    p: 'promoteVariation',
    d: 'deleteLineToEnd',
    N: 'makeNullMove',
  };
  const ofBoard = { a: 'launchAnnotatePanel', r: 'flipBoard', s: 'saveBoardAnnotations' };
  const calls: unknown[] = [];
  // The replacements return undefined, never true, so no key is taken from the page. An argument
  // would be pushed after the name and make the list of calls differ from the list of commands.
  const noting = (name: string) => ({ [name]: (...given: unknown[]) => void calls.push(name, ...given) });
  Object.assign(list, ...Object.values(ofList).map(noting));
  Object.assign(board, ...Object.values(ofBoard).map(noting));
  const commands = { ...ofList, ...ofBoard };
  expect(Object.keys(commands).filter((key) => press(key))).toEqual([]);
  expect(calls).toEqual(Object.values(commands));
});

test('the page loses the keys that walk the variations, and an editor those that step', () => {
  const { board } = BoardDriver.withGame(GAME);
  // These presses really move through the game, so their order matters: the step forward comes
  // before the walk down the variations.
  const taken = () => ['ArrowRight', 'ArrowDown', 'ArrowLeft', 'p', 'r'].filter((key) => press(key));
  expect(taken()).toEqual(['ArrowDown']);
  // Commands wrapped in `keptFromEditor` now report true whatever they did, which adds both steps
  // and 'p'. 'r' isn't wrapped and stays with the page.
  board.preventMoveNav = true;
  expect(taken()).toEqual(['ArrowRight', 'ArrowDown', 'ArrowLeft', 'p']);
  board.makeInactive();
  expect(taken()).toEqual([]);
});

test('keys that are typed, used by a control or forbidden do nothing', () => {
  const { board, list, controls } = BoardDriver.withGame(GAME);
  const names = ['deleteLineToEnd', 'promoteVariation', 'makeNullMove', 'forwardMove'] as const;
  const commands = names.map((name) => vi.spyOn(list, name));
  press('d', board.getMoveTextEntryField());
  controls.addEventListener('keydown', (event) => event.preventDefault());
  press('ArrowRight', controls);
  // Only the deletion is suppressed, yet 'p' and 'N' must stop too, because all three ask
  // `mayEditLines` first.
  list.suppress = { deleteLineToEnd: true };
  for (const key of 'dpN') press(key);
  for (const command of commands) expect(command).not.toHaveBeenCalled();
});

/**
 * Returns an opener instead of opening at once: the table below is built before its tests run, and
 * `onTestFinished` needs a running test.
 */
const openDialog = (conf: DialogConfig) => () => {
  const dialog = DialogElement.create(conf);
  onTestFinished(() => dialog.destroy());
};

test.for([
  {
    what: "the board's menu",
    open: ({ controls }: BoardDriver) => userEvent.click(controls.querySelector('.ov-fab-menu-open-button') as Element),
  },
  {
    what: 'a list of choices',
    open: () => {
      const place = document.body.appendChild(document.createElement('div'));
      onTestFinished(() => place.remove());
      fill(place, SelectElement.create({ choices: [{ label: 'One', value: 1 }] }));
      place.querySelector<SelectElement>('ov-select')?.open();
    },
  },
  { what: 'a dialog', open: openDialog({}) },
  { what: 'a dialog that leaves the board in sight', open: openDialog({ dimming: false }) },
  { what: 'the list of shortcuts', open: () => keyboardShortcuts.toggleHelp() },
  { what: 'a dialog for use beside the board', open: openDialog({ modal: false }), isBeside: true },
])('with the focus in $what, typing deletes no moves', async ({ open, isBeside = false }) => {
  const driver = BoardDriver.withGame(GAME);
  const deleteLine = vi.spyOn(driver.list, 'deleteLineToEnd');
  const forward = vi.spyOn(driver.list, 'forwardMove');
  // With the focus back on the body, the poll below can pass only once the opened element has
  // taken it.
  (document.activeElement as HTMLElement).blur();
  await open(driver);
  await expect.poll(() => document.activeElement).not.toBe(document.body);
  await userEvent.keyboard('d{ArrowRight}');
  expect(deleteLine).not.toHaveBeenCalled();
  // A dialog beside the board lets the arrow through, for one step, but 'd' must do nothing even
  // there.
  expect(forward).toHaveBeenCalledTimes(isBeside ? 1 : 0);
});

test('the help lists both arrow keys in one line', () => {
  keyboardShortcuts.toggleHelp();
  const lines = [...document.querySelectorAll('.ov-help-shortcut')].filter((line) =>
    line.textContent?.includes('Move back/forward one move'),
  );
  // Both arrows are bound with the same help text, which the help merges into one line with two
  // keys.
  expect(lines.map((line) => line.querySelectorAll('kbd').length)).toEqual([2]);
});
