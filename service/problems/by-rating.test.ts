/*
 * Expects problems in the order of their distance from a wanted rating, and a large set to be
 * spread over four turns without repeats.
 */
import { expect, test } from 'vitest';
import { ProblemsByRating } from './by-rating.ts';

test('the nearest problems come first, also after a rating has changed', () => {
  const problems = new ProblemsByRating<string>();
  // Ratings are rounded to tens: 1480.4 counts as 1480, which is 20 away from 1500.
  for (const [name, rating] of Object.entries({ easy: 900, medium: 1480.4, hard: 2100 })) problems.place(name, rating);
  const from = (rating: number) => [...problems.from(rating, 0)];
  expect(from(1500)).toEqual([
    ['medium', 20],
    ['easy', 600],
    ['hard', 600],
  ]);
  // Placing a known problem again takes it out of its old group; 1499.6 rounds to 1500.
  problems.place('hard', 1499.6);
  expect(from(1500)).toEqual([
    ['hard', 0],
    ['medium', 20],
    ['easy', 600],
  ]);
});

test('of very many problems an equal part is looked through each time, and in the end all', () => {
  const problems = new ProblemsByRating<number>();
  for (let i = 0; i < 4001; i++) problems.place(i, 1000 + (i % 700));
  const parts = [0, 1, 2, 3].map((turn) => Array.from(problems.from(1500, turn), ([problem]) => problem));
  expect(parts.map(({ length }) => length)).toEqual([1001, 1000, 1000, 1000]);
  expect(new Set(parts.flat()).size).toBe(4001);
});
