/*
 * Opens the tooltip of a link that carries a position, with and without a move before it, and
 * measures the board inside.
 */
import '../../styles/app.css';
import { expect, test } from 'vitest';
import { INITIAL_FEN } from '../../chess/board-state.ts';
import { fill, html } from '../../foundation/markup.ts';
import '../index.ts';
import { showPositions } from './position-tooltip.ts';

test.each([
  ['a position', ''],
  ['a move that led to it', 'e2e4'],
])('%s is shown on a small board', (_what, premove) => {
  fill(document.body, html`<a data-position="${INITIAL_FEN}" data-position-premove="${premove}">1</a>`);
  const tooltips = showPositions(document.body);
  tooltips.showTipForElement(document.querySelector('a') as Element, true);
  const squares = document.querySelector('.ov-position-tooltip .ov-board-holder')?.getBoundingClientRect();
  // Both sides are compared, so a board that is absent, not square or squeezed by its tooltip
  // fails.
  expect([squares?.width, squares?.height]).toEqual([150, 150]);
  tooltips.destroy();
});
