/*
 * Checks in a real page that the castling badge shows the remaining rights in short form, spells
 * them out in a tooltip when tapped, and hides once none are left.
 */
import { expect, test } from 'vitest';
import { BoardState } from '../../chess/board-state.ts';
import { CastlingInfo } from './castling-info.ts';

test.each([
  ['k', 'K↔R: O-O', 'Black can still castle king side.'],
  ['KQq', 'K↔R: O-OO-O-OO-O-O', 'White can still castle on both sides. Black can still castle queen side.'],
])('the badge of the rights %s says %s, and after a tap: %s', async (rights, text, words) => {
  const badge = new CastlingInfo();
  document.body.replaceChildren(badge);
  badge.setCastlingInfo(new BoardState(`r3k2r/8/8/8/8/8/8/R3K2R w ${rights} - 0 1`));
  // Text content joins the parts without spaces: KQq gives O-O and O-O-O for White, then O-O-O for
  // Black.
  expect(badge.textContent).toBe(text);
  badge.click();
  expect(document.querySelector('.ov-tooltip.is-active')?.textContent).toBe(words);
  // Reuses the filled badge, so that old text left behind would show.
  badge.setCastlingInfo(new BoardState('4k3/8/8/8/8/8/8/4K3 w - - 0 1'));
  expect([badge.textContent, badge.matches('.ov-hidden')]).toEqual(['', true]);
});
