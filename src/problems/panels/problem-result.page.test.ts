/*
 * Checks the line that tells how an attempt ended: its text and class for right and wrong answers,
 * the extra lines of an endgame, and the notices that replace one another. Each test mounts a
 * fresh element and calls its methods directly, without a server. The import without names makes
 * sure that the module runs, as type imports are erased.
 */
import './problem-result.ts';
import { expect, test } from 'vitest';
import { html } from '../../foundation/markup.ts';
import type { ProblemResult } from './problem-result.ts';
import { PanelDriver } from './test-panel.ts';

const OUTPUT = '.ov-problem-result-output';

// A change under one point keeps two decimals (-0.35, 0.00), a larger one keeps one (12.34 gives
// 12.3). The problem's rating is cut, not rounded: 1483.9 gives 1483. Guests see neither their
// rating nor its change, and a loss of 3 leaves their class at plain correct.
test.each<[Record<string, string>, Parameters<ProblemResult['setResult']>, string, string]>([
  [{ mobile: 'true' }, [true, '', 1507.4, 12.34, 1483.9], 'check 1507.4 (+ 12.3) 1483', 'ov-correct'],
  [{}, [true, '', 1507, -0.35, 1483.9], 'check 1507 (- 0.35)', 'ov-correct-lost-rating'],
  [{}, [false, '32.Qxb7', 1500, 0, 1483, undefined, true], 'close 32.Qxb7 1500 (0.00) 1483', 'ov-wrong'],
  [{ guest: 'true', mobile: 'true' }, [true, '', 1507, -3, 1483], 'check 1483', 'ov-correct'],
  [{ mobile: 'true' }, [false, 'Qxb7'], 'close Qxb7', 'ov-wrong'],
])('with %j the result %j reads "%s"', (attributes, result, text, outcome) => {
  const driver = new PanelDriver<ProblemResult>('problem-result', attributes);
  driver.panel.setResult(...result);
  expect(driver.texts(`${OUTPUT}.${outcome}`)).toEqual([text]);
});

// The score may be a number or text: 0.87315 gives 87.32% and '1' gives 100%. A score of 0 leaves
// out both the percentage and the praise, and no moves at all leave out everything.
test.each([
  [{ total_moves: 14, userResult: 0.87315 }, ['Moves:14 (Perfect!)', '87.32%']],
  [
    { total_moves: 14, userResult: '1', ratingType: 128803, av_num_moves: 17 },
    ['Moves:14 (Perfect!)', '100% (17 av moves)'],
  ],
  [
    { total_moves: 9, userResult: 0.7, suboptimal_moves_total: 2, suboptimal_total: 3 },
    ['Moves: 9 (+2)', '70% (3 extra)'],
  ],
  [{ total_moves: 3, userResult: 0 }, ['Moves:3']],
  [{ total_moves: 0, userResult: 1 }, []],
])('the endgame %j adds %j', (endgame, lines) => {
  const driver = new PanelDriver<ProblemResult>('problem-result');
  driver.panel.setResult(true, '', 1500, 1, 1500, endgame);
  expect(driver.texts('.ov-problem-result-endgame > *')).toEqual(lines);
});

test('each notice takes the place of the one before, until the line is cleared', () => {
  const driver = new PanelDriver<ProblemResult>('problem-result');
  const { panel } = driver;
  panel.showTryAgain('Nf7+', html`Faster`);
  expect(driver.texts('.ov-try-again-with-alt-text')).toEqual(['Nf7+: Try again: Faster']);
  panel.showAltOptionalShowBest('Nf7+');
  expect(driver.texts(OUTPUT)).toEqual(['Nf7+: Good move Show']);
  expect(driver.texts('.ov-problem-alt-show-best-button')).toEqual(['Show']);
  panel.clearResult();
  expect(panel.checkVisibility()).toBe(false);
});
