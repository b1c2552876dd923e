/*
 * Checks how mergePgn joins two people's changes to one game, passing the text before the changes,
 * then theirs, then ours. The table compares the merged moves with their comments, glyphs and
 * arrows, and the last test looks at tags and start positions.
 */
import { expect, test } from 'vitest';
import { mergePgn } from './merge-pgn.ts';

/**
 * Takes the last line only, which leaves out the tags, and turns each run of whitespace into one
 * space.
 */
const moves = (text: string) => text.split('\n').at(-1)?.replace(/\s+/g, ' ').trim();

test.each([
  ['moves', '1.e4 e5 *', '1.e4 e5 2.Nf3 *', '1.e4 c5 *', '1.e4 e5 ( 1...c5 ) 2.Nf3 *'],
  ['letters of one comment', '1.e4 { good } *', '1.e4 { very good } *', '1.e4 { good! } *', '1.e4 { very good! } *'],
  ['a comment and a glyph', '1.e4 *', '1.e4 { best } *', '1.e4 $1 *', '1.e4 $1 { best } *'],
  [
    'comments of which one is the same',
    undefined,
    '1.e4 { a } { b } *',
    '1.e4 { c } { a } *',
    '1.e4 { a } { b } { c } *',
  ],
  ['the first comments', '1.e4 *', '1.e4 { They } *', '1.e4 { We } *', '1.e4 { We They } *'],
  ['a number and a word', '1.e4 *', '1.e4 { 4 } *', '1.e4 { Four } *', '1.e4 { Four 4 } *'],
  ['a comment that was two', '1.e4 { a } { b } *', '1.e4 { a b. } *', '1.e4 { An a b } *', '1.e4 { An a b. } *'],
  [
    'further arrows',
    '1.e4 {[%cal Gd2d4]} *',
    '1.e4 {[%cal Gd2d4,Ga2a4]} *',
    '1.e4 {[%cal Gd2d4,Gb2b4]} *',
    '1.e4 {[%cal Gd2d4,Ga2a4,Gb2b4]} *',
  ],
  [
    'a glyph, which leaves the comments',
    '1.e4 { a } { b } *',
    '1.e4 $1 { a } { b } *',
    '1.e4 $5 { a } { b } *',
    '1.e4 $1 $5 { a } { b } *',
  ],
  ['arrows', '1.e4 *', '1.e4 {[%cal Gd2d4]} *', '1.e4 {[%csl Re5]} *', '1.e4 {[%cal Gd2d4][%csl Re5]} *'],
  ['a deletion and a move elsewhere', '1.e4 ( 1.d4 ) e5 *', '1.e4 ( 1.d4 ) e5 2.Nf3 *', '1.e4 e5 *', '1.e4 e5 2.Nf3 *'],
  ['a deleted line that goes on', '1.e4 e5 *', '1.e4 e5 2.Nf3 *', '1.e4 *', '1.e4 e5 2.Nf3 *'],
])('%s of two people', (_name, base, theirs, ours, both) => {
  // A merge that gives undefined becomes an empty text, so the row fails with a plain comparison.
  expect(moves(mergePgn(base, theirs, ours) ?? '')).toBe(both);
});

test('tags are merged, and games from different positions are not', () => {
  const head = (white: string) => `[White "${white}"]\n\n1.e4 *`;
  expect(mergePgn(head('Anna'), head('Anna B.'), head('Dr Anna'))).toContain('[White "Dr Anna B."]');
  // A result has no letters, so it isn't mixed: ours differs from the base and replaces 1-0.
  expect(mergePgn('*', '1-0', '1/2-1/2')).toContain('[Result "1/2-1/2"]');
  // Both sides play 1.e4, but the start positions differ.
  expect(mergePgn('*', '1.e4 *', '[SetUp "1"]\n[FEN "4k3/8/8/8/8/8/4P3/4K3 w - - 0 1"]\n\n1.e4 *')).toBeUndefined();
});
