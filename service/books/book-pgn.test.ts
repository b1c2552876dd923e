/*
 * Takes books through export to PGN and import from it, and compares what the result holds:
 * chapters, titles, evaluations and the kind of each block. `atOnce` runs the stepwise readers and
 * writers to their end.
 */
import { expect, test } from 'vitest';
import { bookSchema, makeBareNode } from '../../src/books/document/book-schema.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';
import { readBlocks } from './book-blocks.ts';
import { bookFromPgn, bookToPgn } from './book-pgn.ts';
import { chapter, game, problem } from './writing.ts';

test('a book that was exported and is imported again has its chapters and titles', () => {
  const mate = problem('Back rank', '6k1/5ppp/8/8/8/8/8/R6K w - - 0 1', '1. Ra8#');
  const pages = [chapter('Mates', mate, problem('Again', '6k1/5ppp/8/8/8/8/8/1R5K w - - 0 1', '1. Rb8#'))];
  // The title Named gives way to Anna, the White player in the game's own headers.
  const games = chapter('Games', game('Short', '1. e4 e5 *'), game('Named', '[White "Anna"]\n\n1. d4 d5 *'));
  const book = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', ...pages, games));
  const doc = atOnce(bookFromPgn(atOnce(bookToPgn(book)), { title: 'Both', book_type: 'tactics' }, {}));
  // The book's first child isn't one of the chapters written above, so it is skipped.
  const [, ...chapters] = bookSchema.nodeFromJSON(doc).firstChild?.children ?? [];
  const content = chapters.map((page) => [
    page.firstChild?.textContent,
    ...atOnce(readBlocks(page)).map(({ title }) => title),
  ]);
  expect(content).toEqual([
    ['Mates', 'Back rank', 'Again'],
    ['Games', 'Short', 'Anna'],
  ]);
});

test('an exported book has its evaluations in pawns, as other programs read them', () => {
  // The 30 in the book is a hundred times what the file gets, 0.30.
  const book = makeBareNode(bookSchema, 'book', chapter('Games', game('Short', '1. e4 {[%eval 30]} *')));
  expect(atOnce(bookToPgn(makeBareNode(bookSchema, 'doc', book)))).toContain('[%eval 0.30]');
});

test.each([
  ['openings, strategy', 'repertoire_moves', 'repertoire_moves'],
  ['tactics,openings', 'repertoire_moves', 'chess_problem'],
])('in a book of the kinds %s, a game becomes a %s, and with its own start position a %s', (book_type, ...kinds) => {
  // Two games in one file: the first starts from the usual position, the second from its own.
  // `kinds` lists what they become in that order.
  const pgn = '1. e4 e5 *\n\n[SetUp "1"]\n[FEN "6k1/5ppp/8/8/8/8/8/R6K w - - 0 1"]\n\n1. Ra8# *';
  const document = bookSchema.nodeFromJSON(atOnce(bookFromPgn(pgn, { book_type }, {})));
  expect(atOnce(readBlocks(document)).map(({ kind }) => kind)).toEqual(kinds);
});
