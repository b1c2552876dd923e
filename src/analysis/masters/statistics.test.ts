/*
 * Counts sample guesses and reads the totals back from the rendered list, so the sums and their
 * formatting are checked together. The samples start as a master move at 31 centipawns, and each
 * test changes only the fields it needs.
 */
import { expect, test } from 'vitest';
import { GuessStatistics } from './statistics.ts';
import { guess, LIMITS, verdict } from './test-samples.ts';

const MATED = verdict(-2, true);

function statistics(guesses: Parameters<typeof guess>[0][] = []) {
  const counted = new GuessStatistics(LIMITS);
  // A guess counts as the master's move unless the sample names a different one.
  for (const fields of guesses) counted.count({ ...guess(fields), matchesMaster: !fields?.move_lalg });
  return counted;
}

/**
 * Maps each label to its value. The slash in shares appears in its escaped form.
 */
const rows = (counted: GuessStatistics) =>
  Object.fromEntries(
    [...String(counted.markup()).matchAll(/<dt>(.*?): <\/dt><dd>(.*?)<\/dd>/g)].map(([, ...row]) => row),
  );

test('sums up a game, and keeps only the rating for the next one', () => {
  const game = statistics([
    { score: 1.1, rating_change: 4, seconds: 60 },
    { score: 0.3, rating_change: -1.5, seconds: 30, move_lalg: 'd2d4', played_eval: verdict(28) },
    { score: 0.4, rating_change: 0, seconds: 5, new_user_rating: 1526.2 },
  ]);
  // The scores add up to 1.8, so the average is 1.8 / 3 * 10 = 6.00. The rating changes give 4 -
  // 1.5 + 0 = 2.50.
  expect(rows(game)).toEqual({
    Rating: '1526.2 (2.50)',
    'Master Matches': '2&#x2F;3 (66.7%)',
    'Engine Matches': '2&#x2F;3 (66.7%)',
    'Bonus Moves': '1',
    'Moves Played': '3',
    'Turned Win To Loss': '0&#x2F;0 (-%)',
    'Turned Win To Even': '0&#x2F;0 (-%)',
    'Turned Even To Loss': '0&#x2F;3 (0.0%)',
    'Total Time': '01:35',
    'Average Score': '6.00',
  });
  game.reset();
  expect(rows(game)).toMatchObject({
    Rating: '1526.2 (0.00)',
    'Master Matches': '0&#x2F;0 (-%)',
    'Average Score': '0',
  });
  expect(rows(statistics()).Rating).toBe('? (0.00)');
});

// At exactly 180 a position is both won and even: the best move counts it as won, and playing 180
// still turns it to even.
test.each([
  [verdict(180), verdict(180), ['0/1', '1/1', '0/0']],
  [verdict(181), verdict(181), ['0/1', '0/1', '0/0']],
  [verdict(0, true), MATED, ['1/1', '0/1', '0/0']],
  [verdict(179), verdict(-180), ['0/0', '0/0', '1/1']],
  [verdict(179), verdict(-179), ['0/0', '0/0', '0/1']],
  [verdict(-181), MATED, ['0/0', '0/0', '0/0']],
])('after %j, %j turned the game so often', (best_eval, played_eval, turns) => {
  const shown = rows(statistics([{ best_eval, played_eval }]));
  const found = ['Win To Loss', 'Win To Even', 'Even To Loss'].map((turn) => shown[`Turned ${turn}`]);
  expect(found.map((text) => text?.replace('&#x2F;', '/').split(' ')[0])).toEqual(turns);
});
