/*
 * Checks where `cutText` divides a text and how `foldText` shortens a long quotation above a
 * reply.
 */
import { expect, test } from 'vitest';
import { cutText, foldText } from './comment-parts.ts';

/**
 * Counts as 8 rows despite its length, so with `a` and a line break, 1 + 1 + 8 just fills the 10
 * rows of its case.
 */
const GAME = '[pgn]\n[FEN "8/8/8/8/8/8/8/K1k5 w - - 0 1"]\n\n1. Ka2 (1. Kb2)\n[/pgn]';

test.each([
  ['between lines', 'a\nb\n\nc', 2, ['a\nb', '\n\nc']],
  ['before a line that has no room', `a\n${'word '.repeat(60)}\n${'b '.repeat(300)}`, 16, [/word $/, /^\n(b )+$/]],
  ['between words where a line is long', `${'word '.repeat(80)}end`, 8, [/^(word ?)+$/, /^ (word )+end$/]],
  ['anywhere in a word without an end', 'a'.repeat(500), 8, [/^a+$/, /^a+$/]],
  ['but not in a game', `a\n${GAME}\nb [moves]1. e4[/moves] c`, 10, [`a\n${GAME}`, '\nb [moves]1. e4[/moves] c']],
  ['unless nobody can play it', `[pgn]${'(1. d4) '.repeat(500)}[/pgn]`, 80, [/^\[\u200Bpgn]/, /\[\/pgn]$/]],
])('a text is cut %s', (_, text, rows, parts) => {
  const cut = [...cutText(text, rows)];
  expect(cut).toEqual(parts.map((part) => (typeof part === 'string' ? part : expect.stringMatching(part))));
  // Apart from the invisible blank put into a tangled game, the parts must add up to the text.
  expect(cut.join('').replace('\u200B', '')).toBe(text);
});

test('of a reply to a long comment the answer is shown too', () => {
  const quoted = `@berta:\n${'> A line of many words\n'.repeat(40)}`;
  const [beginning, rest] = foldText(`${quoted}\nMy answer`);
  // The name and 7 quoted lines fill the 8 rows of a quotation, which leaves 33 of the 40 lines
  // for the rest.
  expect(beginning).toMatch(/^@berta:\n(> A line of many words\n){6}> A line of many words …\s+My answer$/);
  expect(rest.match(/> A line/g)).toHaveLength(33);
  // About 16 rows in all, below the limit of 24, so even a quotation of more than 8 rows stays
  // whole.
  const short = `${quoted.slice(0, 300)}\n\nMy answer`;
  expect(foldText(short)).toEqual([short, '']);
});
