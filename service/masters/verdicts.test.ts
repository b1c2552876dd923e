/*
 * Sends each pair through `readJudged` first, so its reading of mates and signs is tested along
 * with the score.
 */
import { expect, test } from 'vitest';
import { readJudged, scoreGuess } from './verdicts.ts';

// 82 is worth about 81.3 and 30 about 30, a gain above 50; 79 gains only 48.4.
test.each([
  ['30', '30', 1],
  ['79', '30', 1],
  ['82', '30', 1.1],
  ['-120', '30', 0.37],
  ['440', '640', 0.61],
  ['1400', '1100', 1],
  ['#2', '900', 1.1],
  ['#3', '#1', 0.94],
  ['900', '#1', 0.44],
  ['#-1', '#-4', 0.9],
  ['#-8', '-300', 0.14],
  ['-300', '#-8', 1.1],
])('a move that brings %s where the master’s brings %s scores %d', (guess, master, score) => {
  const [first, second] = readJudged(`${guess} a2a3,${master} a2a4`, 12).map(({ verdict }) => verdict);
  expect(first && second && scoreGuess(first, second)).toBe(score);
});
