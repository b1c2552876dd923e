/*
 * Checks the cell that names a wrong move, with translated piece letters and without any move.
 */
import { expect, test } from 'vitest';
import { ENGLISH } from '../../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../../foundation/i18n/translate.ts';
import { wrongMoveCell } from './attempt-cells.ts';

const attempt = { prob_id: 1, problem_type: 0, correct: false, rating_change: 0, position: '', wrong_move_num: 23 };

test('a wrong move has the letters of the user, as everywhere else', () => {
  // Only the letter N is replaced, so Nf6 becomes Sf6.
  setLocaleData({ ...ENGLISH, locale_data: { messages: { ...ENGLISH.locale_data.messages, N: ['S'] } } });
  // Move 23 of Black is written with three dots.
  expect(wrongMoveCell('g8f6|Nf6', { ...attempt, tomove: 'b' })).toBe('23...Sf6');
  expect(wrongMoveCell(undefined, { ...attempt, tomove: 'w' })).toBe('-');
});
