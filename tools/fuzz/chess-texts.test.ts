/*
 * Bounds how many broken texts can still be read; improper results make `fuzzChessTexts` itself
 * throw.
 */
import { expect, test } from 'vitest';
import { fuzzChessTexts } from './chess-texts.ts';

test('broken texts get a result or an error text', () => {
  // With 150 games there are 1500 texts of each kind, so more than 75 must be readable and at
  // least one must not.
  for (const { tried, read } of Object.values(fuzzChessTexts(1, 150))) {
    expect(read).toBeGreaterThan(tried / 20);
    expect(read).toBeLessThan(tried);
  }
});
