import { expect, test } from 'vitest';
import type { ExplorerRow } from '../../openings/explorer/explorer-rows.ts';
import { headToHead, scoreLines } from './head-to-head.ts';

test('two players see their score, or that they have not met before', () => {
  const text = (...rows: object[]) => {
    const lines = scoreLines(headToHead(rows as ExplorerRow[], []));
    return String(lines)
      .replace(/<[^>]*>/g, ' ')
      .replace(/\s+/g, ' ')
      .trim();
  };
  expect(text()).toBe('No games played yet.');
  expect(text({ whiteWin: 2, blackWin: 1, draw: 0, avg_eloblack: 1500 })).toMatch(/^\+2 -1 =0 Perf: 1\d+ As white:/);
});
