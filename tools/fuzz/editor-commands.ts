import { type Dice, oneOf, weighted } from '../../src/chess/test-games.ts';
import type { Key, Keyboard } from '../../test/e2e/keyboards.ts';
import { addPicture, copyAndPaste, cut, cutAndPasteBack, drop, pasteFromOutside } from './editor-clipboard.ts';
import { type EditorPage, PICTURE } from './editor-page.ts';
import type { Mark } from './lost-marks.ts';

/** Something that an author does, and what it may change. Everything else has to stay in the book. */
export interface Command {
  name: string;
  run(): unknown;
  /** Whether the selected content may be replaced or deleted. */
  replaces?: boolean;
  /** Whether letters beside the cursor may be deleted. */
  erases?: boolean;
  /** The text that it types where the selection begins. */
  types?: string;
  /** The marks that the command adds. */
  adds?: readonly string[];
  /** The marks that it adds a second time. */
  copies?: readonly Mark[];
  /** The part of the book that it moves. */
  moved?: { from: number; to: number };
  /** Whether it leaves the book as it was. */
  isTakenBack?: boolean;
}

/** Prepares a command for the selected place of a book. */
export type Preparation = (page: EditorPage, dice: Dice, keyboard: Keyboard) => Command;

const EDITING_KEYS = ['Enter', 'Backspace', 'Delete'];
const OTHER_KEYS = [
  ...['Escape', 'Tab', 'ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'],
  ...'abcdefghijklmnopqrstuvwxyz0123456789[]\\`_>.,-=;/',
];
const MODIFIERS = ['shift', 'ctrl', 'alt', 'meta'];
/** The keys that replace or delete what is selected, in all their variants. On a Mac, some letters do so, too. */
const REPLACES = /Enter|Backspace|Delete|_|-[dhk]$/;

/** A key that the editor handles itself. Looks for one among all keys with all modifiers. */
const pressKey: Preparation = ({ view }, dice) => {
  const keys = dice(2) ? EDITING_KEYS : OTHER_KEYS;
  const count = keys.length << MODIFIERS.length;
  const first = dice(count);
  const command: Command = {
    name: 'no key',
    run() {
      for (let i = first; i < first + count; i++) {
        const held = MODIFIERS.filter((_, bit) => (i >> bit) & 1);
        const key = keys[(i >> MODIFIERS.length) % keys.length] as string;
        const event = new KeyboardEvent('keydown', {
          key,
          ...Object.fromEntries(held.map((name) => [`${name}Key`, true])),
        });
        command.name = [...held, key].join('-');
        command.replaces = command.erases = REPLACES.test(command.name);
        if (view.someProp('handleKeyDown', (handle) => handle(view, event))) return;
      }
    },
  };
  return command;
};

/** A letter, as the editor reads it from a browser. */
const typeLetter: Preparation = ({ view }) => ({
  name: 'type a letter',
  replaces: true,
  types: 'X',
  adds: ['X'],
  run() {
    const event = new KeyboardEvent('keypress', { charCode: 'X'.charCodeAt(0), bubbles: true, cancelable: true });
    if (!view.dom.dispatchEvent(event)) return;
    const { from, to } = view.state.selection;
    const insert = () => view.state.tr.insertText('X', from, to);
    if (!view.someProp('handleTextInput', (handle) => handle(view, from, to, 'X', insert))) view.dispatch(insert());
  },
});

const DEVICE_KEYS: Key[] = ['Enter', 'Backspace', 'delete word', 'delete rest'];

/** A key or a word from the device's own keyboard, which leaves some changes to the browser. */
const useKeyboard: Preparation = (page, dice, keyboard) => {
  page.attach();
  void page.settle(); // nobody presses a key within the few milliseconds in which the editor gets the focus
  const key = oneOf(DEVICE_KEYS, dice);
  return dice(2)
    ? { name: 'type on the device', replaces: true, types: 'XYZ', adds: [...'XYZ'], run: () => keyboard.type('XYZ') }
    : { name: `${key} on the device`, replaces: true, erases: true, run: () => keyboard.press(key) };
};

/** An item of the menu bar. If it asks for a game or a picture, it gets one. */
const clickMenu: Preparation = (page, dice) => {
  const items = page.menu.filter(({ button }) => {
    return !button.matches('.ProseMirror-menu-disabled') && button.style.display !== 'none';
  });
  const { name, menu, button } = oneOf(items, dice);
  if (name === 'Insert image') page.attach(); // the app looks for its file chooser in the page
  const adds: string[] = [];
  const run = async () => {
    page.answers.length = 0;
    button.click();
    if (name === 'Add or remove link') page.answerPrompt();
    adds.push(...page.answers);
    if (adds.includes(PICTURE)) await page.receivePicture();
  };
  return { name, replaces: menu === 'Insert', adds, run };
};

/** The device's own keyboard takes a hundred times as long as the others. */
const PREPARATIONS = weighted([
  [25, pressKey],
  [8, typeLetter],
  [1, useKeyboard],
  [25, clickMenu],
  [4, cut],
  [4, cutAndPasteBack],
  [16, copyAndPaste],
  [8, pasteFromOutside],
  [2, addPicture],
  [16, drop],
]);

export const someCommand: Preparation = (page, dice, keyboard) => oneOf(PREPARATIONS, dice)(page, dice, keyboard);
