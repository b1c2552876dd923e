/*
 * Drives the set-up dialog through the page as a user would: a test opens it, taps or drags on its
 * board, presses buttons or types, and then compares the FEN, the fault line and the titles of the
 * open dialogs. The helpers query the live document at each call, so they see the present state
 * and not that of the opening. The document is shared by the tests, so each one has to leave it
 * without dialogs. Edits of the board show at once and are checked directly, while drawing, focus,
 * parsing and spoken text are waited for.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BoardState, INITIAL_FEN } from '../../chess/board-state.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { DeviceInfo } from '../../foundation/page/device.ts';
import { nextFrame } from '../../foundation/page/test-frame.ts';
import { choose, part } from '../../ui/form/test-form.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { BoardDriver, BoardFinger } from '../test-board.ts';
import { BoardSetupPanel } from './board-setup-panel.ts';
import type { SetupOptions } from './setup-dialog.ts';

/**
 * Just the placement field of a FEN, with the kings on e1 and e8; the tests append the side to
 * move and the rest.
 */
const KINGS = '4k3/8/8/8/8/8/8/4K3';
const FIELD = '.ov-board-setup-fen-output';

/**
 * Includes closed dialogs that are still in the document, so callers have to check `closed`.
 */
const dialogs = () => [...document.querySelectorAll<DialogElement>('ov-dialog')];
const openTitles = () =>
  dialogs().flatMap((one) => (one.closed ? [] : one.querySelector('.ov-card__title--text')?.textContent?.trim()));
/**
 * The text of the field, which differs from the position on the board while it holds an invalid
 * FEN.
 */
const fen = () => part<HTMLInputElement>(FIELD).value;
/**
 * Without a fault the panel writes a no-break space, which `trim` removes, so '' means that the
 * position is legal.
 */
const message = () => part('.ov-setup-illegal-board-error').textContent.trim();
const pick = (value: string) => part(`board-setup-panel input[value="${value}"]`).click();
const act = (name: string) => part(`.ov-setup-${name}-button`).click();
const checked = () => [...document.querySelectorAll<HTMLInputElement>('ov-dialog :checked')].map(({ value }) => value);

/** Presses a button of the uppermost dialog. */
async function press(label: string): Promise<void> {
  await nextFrame(); // a new dialog listens only when it is drawn
  // A label that no button has is passed over silently; the test then fails at its next
  // expectation.
  const buttons = dialogs()
    .findLast((one) => !one.closed)
    ?.querySelectorAll<HTMLElement>('.ov-dialog-buttons button');
  [...(buttons ?? [])].find((button) => button.textContent.trim() === label)?.click();
}

function open(options: SetupOptions = {}): BoardFinger {
  return new BoardFinger(BoardSetupPanel.createDialog(options).querySelector('chess-board') as BoardFinger['board']);
}

afterEach(() => {
  // Closing comes before the removal, because the set-up dialog destroys its panel in its close
  // callback.
  DialogElement.closeAllOpen();
  for (const dialog of dialogs()) dialog.remove();
});

// Without a FEN the dialog falls back to the initial position, whatever the parent shows. An empty
// FEN means "take the parent's position", except that a parent at the initial position gives an
// empty board.
test.each([
  [undefined, `${KINGS} b - - 0 1`, INITIAL_FEN],
  [`${KINGS} w - - 3 9`, INITIAL_FEN, `${KINGS} w - - 3 9`],
  ['', `${KINGS} b - - 0 1`, `${KINGS} b - - 0 1`],
  ['', INITIAL_FEN, BoardState.EMPTY_BOARD_FEN],
])('given "%s" and a board at %s, it starts from %s', (given, parent, start) => {
  // Spreading `false` adds no key, so the first case really omits `fen`, while '' is passed on.
  const { board } = open({ parentBoard: new BoardDriver(parent).board, ...(given !== undefined && { fen: given }) });
  expect([board.toFen(), fen()]).toEqual([start, start]);
});

test('the set-up shows the board from the side that its caller names', () => {
  expect([true, false].map((isFlipped) => open({ isFlipped }).board.isFlipped())).toEqual([true, false]);
});

test('pieces are placed, replaced and taken away, and the message follows', () => {
  const finger = open();
  expect([checked(), message()]).toEqual([['O-O', 'O-O-O', 'O-O', 'O-O-O', 'move'], '']);
  act('clear-board');
  expect([checked(), message(), part(FIELD).ariaInvalid]).toEqual([['move'], 'No kings on board', 'true']);
  pick('white-king');
  // The second tap on a1 finds the same piece there and takes it away, which leaves white kings on
  // e1 and e8.
  for (const square of ['e1', 'e8', 'a1', 'a1']) finger.tap(square);
  expect(message()).toBe('No black king on board');
  pick('black-king');
  // On e8 the black king replaces the white one; on h5 it is one too many.
  for (const square of ['e8', 'h5']) finger.tap(square);
  expect([checked(), message()]).toEqual([['black-king'], 'Too many black kings on board']);
  pick('delete');
  // h4 is empty: deleting there must change nothing.
  for (const square of ['h5', 'h4']) finger.tap(square);
  expect([checked(), message(), part(FIELD).ariaInvalid]).toEqual([['delete'], '', 'false']);
  expect([finger.seen(), fen()]).toEqual([KINGS, `${KINGS} w - - 0 1`]);
  act('initial-position');
  expect(fen()).toBe(INITIAL_FEN);
});

test('pieces can be placed by typing squares', async () => {
  const { board } = open({ fen: BoardState.EMPTY_BOARD_FEN });
  const type = (square: string) => {
    board.getMoveTextEntryField().focus();
    return userEvent.keyboard(`${square}{Enter}`);
  };
  await expect.poll(() => document.activeElement?.localName).toBe('ov-dialog'); // it takes the focus when it is drawn
  // "G8" shows that the case of a typed square doesn't matter.
  for (const [piece, square] of [
    ['white-king', 'g1'],
    ['black-king', 'G8'],
    ['white-pawn', 'f2'],
  ] as const) {
    pick(piece);
    await type(square);
  }
  expect(fen()).toBe('6k1/8/8/8/8/8/5P2/6K1 w - - 0 1');
  // With the move tool the same field expects a move, so a lone square is too short.
  pick('move');
  await type('g1');
  expect(board.getMoveEntryErrorField().textContent).toBe('Move must be 4 or 5 characters long');
});

test.each(['move', 'delete', 'white-pawn'])('with "%s" chosen, a dragged piece goes anywhere or off', async (tool) => {
  const finger = open({ fen: 'q3k3/8/8/8/8/8/1P6/N3K2R w - - 0 1' });
  pick(tool);
  act('flip-board');
  // The drag begins while the FEN field has the focus. Its pointerdown makes the panel read the
  // field, and the unchanged text must not set up the board anew under the piece being picked up.
  part(FIELD).focus();
  // Neither drag is a legal move: the knight takes the queen on a8, and the rook then replaces the
  // pawn of its own side on b2.
  await finger.drag('a1', 'a8');
  await finger.drag('h1', 'b2');
  expect(finger.seen()).toBe('N3k3/8/8/8/8/8/1R6/4K3');
  await finger.drag('b2', 'off');
  expect([finger.seen(), fen()]).toEqual(['N3k3/8/8/8/8/8/8/4K3', 'N3k3/8/8/8/8/8/8/4K3 w - - 0 1']);
});

test('two taps move a king, and the castling boxes say what is left of his rights', () => {
  const finger = open({ fen: 'r3k3/8/8/8/8/8/8/4K2R w K - 0 1' });
  // Moving the king leaves the castling right "K" in the position, hence the fault.
  for (const square of ['e1', 'c4']) finger.tap(square);
  expect(message()).toBe('Impossible king side castling for White');
  // This click unticks White's box and the next one ticks Black's, so "K" becomes "q", which fits
  // the king on e8 and the rook on a8.
  part('[name=white-castling][value="O-O"]').click();
  part('[name=black-castling][value="O-O-O"]').click();
  expect([fen(), message()]).toEqual(['r3k3/8/8/8/2K5/8/8/7R w q - 0 1', '']);
});

test('a screen reader hears only the piece that was placed or removed, and not all the others again', async () => {
  const finger = open();
  // The fault line has the role "status" as well, so this relies on the board's region coming
  // first in the dialog.
  const region = () => document.querySelector('ov-dialog [role=status]') as Element;
  // Waits until the whole position has been announced; otherwise that text could still arrive
  // after the queen's.
  await expect.poll(() => region().textContent, { timeout: 9000 }).toContain('White pieces');
  pick('white-queen');
  finger.tap('d4');
  await expect.poll(() => region().firstElementChild?.textContent, { timeout: 9000 }).toMatch(/^Queen.*4$/);
  finger.tap('d4');
  await expect.poll(() => region().firstElementChild?.textContent, { timeout: 9000 }).toMatch(/^−Queen.*4$/);
});

test('a typed FEN is tidied, and a text that is none leaves the board alone and is not used', async () => {
  const usePositionCallback = vi.fn();
  const finger = open({ usePositionCallback });
  // The spaces are collapsed, and the missing fields are filled in as "- - 0 1".
  await userEvent.fill(part(FIELD), `  ${KINGS}   b `);
  await userEvent.keyboard('{Enter}');
  expect([finger.seen(), fen()]).toEqual([KINGS, `${KINGS} b - - 0 1`]);
  // In turn: nothing, a move, too few ranks, a wrong castling field, and a last rank of nine
  // squares (4+1+3+1).
  for (const text of ['', '1. e4', '8/8/8', `${KINGS} w X`, `${KINGS}K w`]) {
    await userEvent.fill(part(FIELD), text);
    // The press is a scripted click, which doesn't take the focus from the field, so `usePosition`
    // itself has to read the text.
    await press('Use Position');
    expect([finger.seen(), fen(), message()]).toEqual([KINGS, text, 'This text is not a FEN']);
  }
  await userEvent.fill(part(FIELD), INITIAL_FEN);
  await press('Use Position');
  // A single call proves that none of the rejected texts reached the callback.
  expect([usePositionCallback.mock.calls, openTitles()]).toEqual([[[INITIAL_FEN]], []]);
});

test('an illegal position is handed over too: to the board, its listeners and the caller', async () => {
  const parent = new BoardDriver();
  const told: string[] = [];
  parent.board.eventHub.on('setupBoard', ({ fen }) => void told.push(fen));
  open({ parentBoard: parent.board, usePositionCallback: (fen) => told.push(fen) });
  act('clear-board');
  await press('Use Position');
  // One FEN comes from the parent board, one from its listener and one from the callback.
  expect([parent.board.toFen(), ...told]).toEqual(Array(3).fill(BoardState.EMPTY_BOARD_FEN));
});

// Empty fields give the defaults 1, 0 and "-". In the third case "x" and "-1" aren't numbers, so
// move 20 and clock 5 stay, while the malformed square is dropped. In the last one, move 0 is
// raised to 1.
test.each([
  ['white', '12', '3', 'E6 ', 'w - e6 3 12', ''],
  ['black', '', '', '', 'b - - 0 1', ''],
  ['white', 'x', '-1', 'e66', 'w - - 5 20', ''],
  ['black', '1', '0', 'e6', 'b - e6 0 1', 'En-passant square does not match colour to move'],
  ['white', '0', '0', 'e4', 'w - e4 0 1', 'Impossible en-passant square'],
])('the details %s, "%s", "%s", "%s" give "%s"', async (side, move, clock, enpassant, fields, fault) => {
  // These values differ from the defaults, so a kept value can be told from a reset one.
  open({ fen: `${KINGS} b - d3 5 20` });
  act('board-details');
  const inputs = ['full-move', 'half-move', 'enpassant'].map((name) =>
    part<HTMLInputElement>(`.ov-setup-${name} input`),
  );
  expect(inputs.map(({ value }) => value)).toEqual(['20', '5', 'd3']);
  for (const [i, input] of inputs.entries()) input.value = [move, clock, enpassant][i] ?? '';
  choose('.ov-setup-to-move', side);
  await press('Ok');
  expect([fen(), message(), openTitles()]).toEqual([`${KINGS} ${fields}`, fault, ['Setup Board']]);
});

test('cancelled details change nothing, and open ones close with the set-up', async () => {
  open();
  act('board-details');
  choose('.ov-setup-to-move', 'black');
  await press('Cancel');
  expect([fen(), openTitles()]).toEqual([INITIAL_FEN, ['Setup Board']]);
  act('board-details');
  // The first dialog in the document is the set-up; closing it destroys the panel, which closes
  // the details.
  dialogs()[0]?.close();
  expect(openTitles()).toEqual([]);
});

test('an iPhone offers all files for a game, because it would let the user choose none of the right type', async () => {
  const device = vi.spyOn(DeviceInfo, 'isSafari').mockReturnValue(true);
  // Restores the spy even if the test fails, so that later tests see the real device.
  onTestFinished(() => device.mockRestore());
  open({ usePgnCallback: () => {} });
  await press('Load PGN');
  await expect.poll(() => part<HTMLInputElement>('ov-dialog input[type=file]').accept).toBe('*');
});

test('a broken PGN is reported as plain text, and of several games the first is used, once, whatever follows', async () => {
  const parent = new BoardDriver();
  const games: PgnGame[] = [];
  open({ parentBoard: parent.board, usePgnCallback: (game) => games.push(game) });
  await press('Load PGN');
  const field = part<HTMLTextAreaElement>('.ov-setup-load-pgn-field textarea');
  field.value = '1. e4 <img src=x onerror=alert(1)>';
  await press('Load');
  // The load dialog stays open beneath the error, so the text can be corrected.
  await expect.poll(openTitles).toEqual(['Setup Board', 'Load PGN', 'Error loading PGN']);
  expect(part('.ov-dialog-error-message').textContent).toContain('<img');
  expect(document.querySelector('ov-dialog img')).toBeNull();
  await press('Ok');

  const first = `[FEN "${KINGS} w - - 0 1"]\n\n1. Kd2 *\n`;
  // About 130,000 characters, well over the 50,000 from which the field gets just the first game.
  // The leading line break is dropped, too.
  const content = `\n${first}${'\n[Event "Other"]\n\n1. e4 *\n'.repeat(5000)}`;
  part('file-input').dispatchEvent(new CustomEvent('file-uploaded', { bubbles: true, detail: { content } }));
  expect(field.value).toBe(first);
  // Typed text with two games must lead to the same notice as a file.
  field.value = `${first}\n[Event "Second"]\n\n1. e5 *`;
  // Both presses may start a parse, but `load` looks at `dialog.closed` afterwards, so the slower
  // one doesn't hand over a second game.
  await Promise.all([press('Load'), press('Load')]);
  await expect.poll(openTitles).toEqual([]);
  expect([games.length, parent.seen()]).toEqual([1, KINGS]);
  expect(part('ov-snackbar').textContent).toContain('the first of several games');
  // The board was put at the beginning of the game; one step forward shows that its moves came
  // along.
  parent.list.forwardMove();
  expect(parent.placement()).toBe('4k3/8/8/8/8/8/3K4/8');
});
