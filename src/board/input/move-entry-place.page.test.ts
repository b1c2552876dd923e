/*
 * Measures where the form for typed moves appears around the board and checks which clicks close
 * it. Each test begins with `openForm`, whose focus on the field triggers the placement. The app's
 * styles are loaded because the expectations compare real boxes.
 */
import '../../styles/app.css';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BoardDriver } from '../test-board.ts';

/** A board with its controls below it, and the focus in its form for typed moves. */
function openForm(width: number) {
  const { board, controls } = BoardDriver.withGame('1. e4 *');
  // The width must be set before the focus, since the room beside the board is measured when the
  // field gets it.
  board.style.cssText = `--ov-board-size: ${width}px`;
  board.getMoveTextEntryField().focus();
  return { board, controls, form: board.getMoveTextMakeMoveForm() };
}

test.for([
  { width: 400, place: 'below' },
  { width: 200, place: 'beside' },
])('on a phone, the form for typed moves is $place a board of $width pixels', ({ width, place }) => {
  const { board, form } = openForm(width);
  const squares = board.getSquaresContainer().getBoundingClientRect();
  const { top, left, right } = form.getBoundingClientRect();
  // Each entry is a place or false, so the expected place is found only if its comparison holds.
  expect([top >= squares.bottom && 'below', left >= squares.right && 'beside']).toContain(place);
  expect(right).toBeLessThanOrEqual(innerWidth);
});

test('a click below the form, which it closes, still reaches its button', async () => {
  const { board, controls, form } = openForm(400);
  const before = board.toFen();
  // The button is held for 100 ms, less than the 300 ms after which the form goes, so it hasn't
  // moved when the press ends.
  await userEvent.click(controls.querySelector('.ov-board-action-forward') as Element, { delay: 100 });
  expect(board.toFen()).not.toBe(before);
  await expect.poll(() => form.parentElement?.offsetHeight).toBeLessThan(5);
});

test('a click on "Make move" leaves the focus in the field', async () => {
  const { board } = openForm(400);
  await userEvent.click(board.getMoveTextMakeMoveButton());
  expect(document.activeElement).toBe(board.getMoveTextEntryField());
});

test('a click on a piece closes the form', async () => {
  const { board } = openForm(400);
  await userEvent.click(board.querySelector('.ov-piece-blackrook') as Element);
  expect(document.activeElement).toBe(document.body);
});
