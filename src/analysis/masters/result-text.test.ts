/*
 * Checks the texts that a scored guess produces: grade and score, the comparison with master and
 * engine, and the rating changes. Each case changes a few fields of the sample guess, renders it
 * and cuts the markup into plain lines. The expected strings therefore depend on the defaults of
 * that sample too.
 */
import { expect, test } from 'vitest';
import { BLACK } from '../../chess/piece.ts';
import type { Markup } from '../../foundation/markup.ts';
import { guessOutcome, guessRatings } from './result-text.ts';
import { guess, VIEW, verdict } from './test-samples.ts';

/** The text of each line; of the first one also the class that colours it. */
const lines = (markup: Markup) =>
  String(markup)
    .replace(/<div class="ov-gtm-score-header ov-gtm-score-(\w+)">/, '$1: ')
    .replace(/<[^>]*>/g, '|')
    .split(/[|\s]*\|[|\s]*/)
    .filter(Boolean);

// Most scores here sit on a limit between two grades. 1, 0.6, 0.4 and 0.3 fall into the lower
// grade, while 0.85 still belongs to the higher one. The number shown is ten times the score, so
// 0.6 becomes 6.00 and 0.87 becomes 8.7.
test.each([
  [1.01, 'good: Great Move - Score: 10.1'],
  [1, 'good: Good Move - Score: 10.00'],
  [0.87, 'good: Good Move - Score: 8.7'],
  [0.85, 'good: Good Move - Score: 8.5'],
  [0.61, 'good: Ok Move - Score: 6.1'],
  [0.6, 'medium: Average Move - Score: 6.00'],
  [0.4, 'bad: Poor Move - Score: 4.00'],
  [0.3, 'bad: Bad Move - Score: 3.00'],
])('a score of %d reads "%s"', (score, header) => {
  expect(lines(guessOutcome(guess({ score }), VIEW))[0]).toBe(header);
});

/**
 * A guess that differs from the master's 1.e4, with a worse verdict of its own.
 */
const OTHER = { move_pgn: '1.Nf3', played_eval: verdict(-95) };
/**
 * A mate in 3 equals neither the master's nor the user's verdict, so the engine's line has to
 * appear.
 */
const BEATEN = { best_eval: verdict(3, true) };

// 0.65 and 0.64 lie on both sides of the limit between a suboptimal move and a blunder. In the
// last case the best verdict equals the user's, and that equality alone gives him the credit.
test.each([
  ['', {}, 'Played Master Move: 1.e4 (+0.31)', 'You played the best engine move'],
  ['', BEATEN, 'Played Master Move: 1.e4 (+0.31)', 'Engine Move Eval: mate 3'],
  ['', { ...BEATEN, score: 0.65 }, 'Played Suboptimal Master Move: 1.e4 (+0.31)', 'Engine Move Eval: mate 3'],
  ['', { ...BEATEN, score: 0.64 }, 'Played Master Blunder: 1.e4 (+0.31)', 'Engine Move Eval: mate 3'],
  ['other ', OTHER, '1.Nf3 -0.95 Master: 1.e4 +0.31', 'Master played the best engine move'],
  ['other ', { ...OTHER, ...BEATEN }, '1.Nf3 -0.95 Master: 1.e4 +0.31', 'Engine Move Eval: mate 3'],
  [
    'other ',
    { ...OTHER, best_eval: verdict(-95) },
    '1.Nf3 -0.95 Master: 1.e4 +0.31',
    'You played the best engine move',
  ],
])('compares the %smove with the master and the engine: %j', (_, fields, first, second) => {
  expect(lines(guessOutcome(guess(fields), VIEW)).slice(1)).toEqual([first, second]);
});

// The sample's +0.31 is from the mover's point of view, here Black's, so it turns into -0.31.
test('shows verdicts from White’s side to a user who plays Black, if he wants that', () => {
  expect(lines(guessOutcome(guess(), { colour: BLACK, whiteView: true }))[1]).toContain('-0.31');
});

// Only the exact figurine span passes unchanged. An extra tag behind it, or another attribute
// within it, makes the whole text go through escaping.
test('a move brings no markup along but figurines', () => {
  const figurine = '1.<span class="ov-move-figure">N</span>f3';
  const shown = (move_pgn: string) => String(guessOutcome(guess({ move_pgn }), VIEW));
  expect(shown(figurine)).toContain(figurine);
  expect(shown(`${figurine}<img src=x>`)).not.toContain('<img');
  expect(shown('<span class="ov-move-figure" onclick="x">N</span>')).not.toContain('onclick="x"');
});

// 1523.04 and 3.02 keep two decimals because they are just above a whole number, while 3.25 is
// rounded to 3.3. The fall of 1.9 reads -1.90, since negative numbers get two decimals as well.
test.each([
  [{}, 'User: 1523.7 (+3.2)'],
  [{ new_user_rating: 1523.04, rating_change: 0 }, 'User: 1523.04 (0.00)'],
  [{ unrated: true, theoretical_rating_change: 3.02 }, 'User: 1523.7 (0 [+3.02])'],
  [{ unrated: true, theoretical_rating_change: 3.25 }, 'User: 1523.7 (0 [+3.3])'],
])('shows what the guess %j did to the ratings', (fields, user) => {
  expect(lines(guessRatings(guess(fields)))).toEqual([user, 'Position: 1498.1 (-1.90)']);
});
