import type { Node } from 'prosemirror-model';
import { expect, test } from 'vitest';
import { atOnce } from '../../src/foundation/util/slices.ts';
import { GuessedGames } from '../masters/guessed-games.ts';
import { Store } from '../storage/store.ts';
import type { Book } from './book.ts';
import { BookGames } from './book-games.ts';
import { shortGames } from './texts/short-games.ts';
import { bind, chapter, p } from './writing.ts';

test('whoever has asked before the author changed a book does not bring its old games back', () => {
  const store = new Store();
  let text: Node = bind(shortGames);
  const book = { id: 1001, read: () => text } as Book;
  const games = new BookGames(store, new GuessedGames(store), [], () => [book]);
  const early = games.renew(1, book.id);
  early.next();
  text = chapter('One', p('No games.'));
  atOnce(games.renew(2, book.id))();
  atOnce(early)();
  expect(games.ofBook(book.id, 1)).toEqual([]);
});
