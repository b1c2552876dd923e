/*
 * Checks that comments survive the trip from Markdown to an editor document and back, and that
 * typed addresses are completed, encoded or refused. The round trips compare exact strings, so a
 * changed escape fails as surely as a lost word.
 */
import { expect, test } from 'vitest';
import { readComment, writeComment } from './comment-markdown.ts';
import { webAddress } from './web-address.ts';

// Each text must already be in the writer's own form. "12. Nf3" is first written as "12\. Nf3" and
// then loses the backslash as chess prose, while "1\. is no list" keeps it.
test.each([
  '**Strong** and *slanted*, [a link](https://example.org/a_\\(b\\) "its \\"title\\"")',
  '[https://example.org](https://example.org)',
  '[%cal Ge2e4] A diagram: # or [#]',
  'Only \\Qd7 holds; a \\\\ and a \\* stay',
  '12. Nf3 was better.\n\n15. Bg5 too.',
  '1\\. is no list',
  '-+ is clear\n\n-- passes\n\n\\- no item\n\n\\---',
  '1. first\n2. second',
  '[moves]1. e4 e5[/moves] &amp; <b>',
  'Compare:\n\n[pgn]\n[White "A"]\n\n1. e4 *\n[/pgn]\n\n```\ncode\n```',
  '[moves]1. e4 e5 *[/moves] is ~~bad~~ good',
  'Move | Score\n--|--\ne4 | 54',
  '> one\n> two\\\n> three',
  '[1]: https://example.org',
  'See https://example.org/Pin_(chess)/_a/*b* and example.org/Fork_(chess)',
  'A `C\\_(x)` and \\_\\_init__',
])('%j is written as it was read', (comment) => {
  expect(writeComment(readComment(comment))).toBe(comment);
});

test('a line break after a web address stays out of it', () => {
  // Without the added space, the backslash of the hard break would be read as part of the address.
  expect(writeComment(readComment('https://example.org/  \nthen'))).toBe('https://example.org/ \\\nthen');
});

test('a heading of two lines keeps its words', () => {
  expect(writeComment(readComment('one\ntwo\n---'))).toBe('## one\ntwo');
});

// The tab must come out as %09, because browsers drop raw tabs from an address, which would leave
// a working "javascript:" link.
test.each([
  [' example.org/a b ', 'https://example.org/a%20b'],
  ['http://example.org/"x"', 'http://example.org/%22x%22'],
  ['/chess-tactics', '/chess-tactics'],
  ['java\tscript:alert(1)', 'java%09script:alert(1)'],
  [' JavaScript:alert(1)', undefined],
  ['tel:123', undefined],
  [' ', undefined],
])('the address %j becomes %j', (text, address) => {
  expect(webAddress(text)).toBe(address);
});
