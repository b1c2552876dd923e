/*
 * Drives the preferences dialog through the DOM and checks what reaches the board and
 * localStorage. Each test begins with an empty store, a new board and an open dialog, which the
 * helpers look up again at each call. Most changes are made with clicks and events, so a value
 * takes the whole path from its form field to the stored JSON.
 */
import './board-preferences.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { html, htmlToFragment } from '../../foundation/markup.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import { choose, part } from '../../ui/form/test-form.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import { BoardDriver } from '../test-board.ts';
import type { ChessBoard } from '../view/chess-board.ts';
import { openBoardSettings } from './settings-dialog.ts';

let player: BoardDriver;
const dialog = () => part<DialogElement>('ov-dialog');
/**
 * Gives an empty object when nothing is stored yet, so a missing option reads as undefined.
 */
const stored = (owner: string) => JSON.parse(localStorage.getItem(`${owner}-kept:options`) ?? '{}');
const entry = (style: string) => part(`.ov-selectable-item[value="${style}"]`);
/**
 * A click flips the present state, so the expected result depends on the default. The value picks
 * one box from a group whose boxes share a name.
 */
const tick = (name: string, value?: string) => part(`input[name=${name}]${value ? `[value=${value}]` : ''}`).click();
const select = (name: string, value: string) => choose(`ov-select:has([name=${name}])`, value);
const point = (type: string, style: string, pointerType = 'mouse') =>
  entry(style).dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType }));

/**
 * Setting a value from script fires no event, so the change event is sent by hand.
 */
function slide(name: string, value: string): void {
  Object.assign(part(`input[name=${name}]`), { value }).dispatchEvent(new Event('change', { bubbles: true }));
}

/** Makes the board anew, as a start of the app does, and opens its preferences. */
function start(): void {
  player = new BoardDriver(undefined, { persistId: 'kept' }, { persistId: 'kept' });
  openBoardSettings(player.board);
}

function close(): void {
  dialog().close();
  dialog().destroy();
}

beforeEach(() => {
  // Must come before the board is made, or it would start with the options of the previous test.
  localStorage.clear();
  start();
});
afterEach(close);

test('every field is stored at once, and shown again after a restart', () => {
  for (const style of ['green', 'alpha']) entry(style).click();
  const chosen = { coordsStyle: 'none', coordsSize: 'large', autoPromote: 'premove' };
  const chosenForList = { moveListStyle: 'twocolumn', notationStyle: 'nato' };
  for (const [name, value] of Object.entries({ ...chosen, ...chosenForList })) select(name, value);
  for (const name of ['dragAndDrop', 'clickAndClick', 'confirmMoves', 'figurineNotation', 'boardSounds']) tick(name);
  for (const name of ['moveHighlighting', 'preMoveHighlighting']) {
    for (const kind of ['square-colour', 'arrow']) tick(name, kind);
  }
  slide('pieceMovementSpeed', '500');
  slide('autoplaySpeed', '2500');
  slide('moveListFontSize', '20');

  // Sliders send text, but numbers are stored: '500' becomes 500. The toggles were flipped once,
  // so `dragAndDrop` started on and `confirmMoves` started off.
  expect(stored('board')).toMatchObject({
    ...chosen,
    boardStyle: 'green',
    pieceStyle: 'alpha',
    dragAndDrop: false,
    clickAndClick: false,
    confirmMoves: true,
    pieceMovementSpeed: 500,
    'highlight-move-square-colour': 'false',
    'highlight-move-arrow': 'true',
    'highlight-pre-move-square-colour': 'true',
    'highlight-pre-move-arrow': 'false',
    'disable-sound': false,
  });
  expect(stored('move-list')).toMatchObject({
    ...chosenForList,
    useFigurineNotation: true,
    autoplaySpeed: 2500,
    fontSize: 20,
  });
  const shown = () => [dialog().getFormJSON(), ...['green', 'alpha'].map((style) => entry(style).ariaPressed)];
  // Nothing clears the store between here and the restart, so the new dialog can show the changed
  // values only if the new board has read them.
  const before = shown();
  close();
  start();
  expect(shown()).toEqual(before);
});

test('a mouse previews a style until it leaves or the dialog closes; a finger that passes does not', () => {
  const styles = () => [player.board.getBoardStyle(), stored('board').boardStyle];
  entry('green').click();
  // The second click would deselect the entry in its list, but the preferences select it again.
  entry('green').click();
  expect(entry('green').ariaPressed).toBe('true');
  point('pointerover', 'brown');
  expect(player.board.classList).toContain('ov-board-style-brown');
  point('pointerout', 'brown');
  expect(styles()).toEqual(['green', 'green']);
  point('pointerover', 'brown', 'touch');
  expect(styles()).toEqual(['green', 'green']);
  point('pointerover', 'brown');
  // No pointerout comes before this. The preview ends because closing the dialog destroys the
  // preferences.
  dialog().close();
  expect(styles()).toEqual(['green', 'green']);
});

test('a board with the same store follows, and changes only its own options in it', () => {
  const boards = ['kept', 'other'].map((id) => html`<chess-board persistId="${id}"></chess-board>`);
  player.list.after(htmlToFragment(html`${boards}`));
  const [twin, other] = [1, 2].map((i) => part<ChessBoard>('chess-board', i));
  entry('green').click();
  // This bypasses the form, so the twin isn't told. Its own change on the next line must still
  // leave `confirmMoves` in the store.
  player.board.changeConfirmMoves(true);
  twin?.changeCoordsSize('tiny');
  // Exact equality also shows that no defaults are written along with the changes.
  expect(stored('board')).toEqual({ boardStyle: 'green', confirmMoves: true, coordsSize: 'tiny' });
  expect([twin, other].map((board) => board?.getBoardStyle())).toEqual(['green', 'blue-gradient']);
  for (const board of [twin, other]) board?.destroy();
});

test('the dialog closes when its board is no longer shown', async () => {
  await nextFrame();
  player.board.classList.add('ov-hidden');
  await expect.poll(() => dialog().closed).toBe(true);
});
