/*
 * Imports three versions of one book into the same user's repertoires and checks which moves and
 * marks stay.
 */
import { expect, test } from 'vitest';
import { bookSchema } from '../../src/books/document/book-schema.ts';
import { atOnce } from '../../src/foundation/util/slices.ts';
import type { UserRepertoires } from '../openings/repertoires.ts';
import type { Book } from './book.ts';
import { bookFromPgn } from './book-pgn.ts';
import { importRepertoires } from './book-repertoires.ts';

test("a repertoire of an older version follows its book's corrections once it has been updated", () => {
  const own: UserRepertoires = { last: 0, repertoires: [], positions: {} };
  const moves = () => Object.values(own.positions).flat();
  const update = (pgn: string) => {
    const settings = { title: 'Caro', book_type: 'openings', opening_colour: 'black' };
    const text = bookSchema.nodeFromJSON(atOnce(bookFromPgn(pgn, settings, {})));
    atOnce(importRepertoires(own, { id: 1, settings, read: () => text } as unknown as Book));
    return moves().flatMap(({ lalg, nags = [] }) => (lalg === 'a1a1' ? [] : lalg + nags.map((nag) => `$${nag}`)));
  };
  update('1. e4 $1 c6 2. d4 d5 3. Nc3 *');
  // Without `fromBook` the entries look like those of older data. The next import notes only the
  // moves that it teaches, so Nc3 counts as the user's own from then on.
  for (const { entries } of moves()) for (const entry of entries) delete entry.fromBook;
  expect(update('1. e4 $1 c6 2. d4 d5 3. Nd2 *')).toEqual(['e2e4$1', 'c7c6', 'd2d4', 'd7d5', 'b1c3', 'b1d2']);
  // Nd2 leaves, but d5 stays because it leads to Nc3. The mark of e4 follows the book, as it still
  // equals the one noted at the last import.
  expect(update('1. e4 $2 c6 2. d4 d6 *')).toEqual(['e2e4$2', 'c7c6', 'd2d4', 'd7d5', 'd7d6', 'b1c3']);
});
