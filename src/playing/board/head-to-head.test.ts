/*
 * Checks the score between two players as plain text, with tags replaced by spaces.
 */
import { expect, test } from 'vitest';
import type { ExplorerRow } from '../../openings/explorer/explorer-rows.ts';
import { headToHead, scoreLines } from './head-to-head.ts';

test('two players see their score, also before their first game', () => {
  const text = (...rows: object[]) => {
    const lines = scoreLines(headToHead(rows as ExplorerRow[], []));
    return String(lines)
      .replace(/<[^>]*>/g, ' ')
      .replace(/\s+/g, ' ')
      .trim();
  };
  // Without games there is nothing to compute a performance from, hence the question mark.
  expect(text()).toBe('+0 -0 =0 Perf: ?');
  // Fixes just the first digit of the performance.
  expect(text({ whiteWin: 2, blackWin: 1, draw: 0, avg_eloblack: 1500 })).toMatch(/^\+2 -1 =0 Perf: 1\d+ As white:/);
});
