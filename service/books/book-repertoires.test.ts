import { expect, test } from 'vitest';
import type { StoredRepertoire, UserRepertoires } from '../openings/repertoires.ts';
import type { Book } from './book.ts';
import { hasNewOpenings } from './book-repertoires.ts';
import { chapter, variation } from './writing.ts';

test('who took over the openings of a book before it was noted which also learns of the next change', () => {
  const own = { repertoires: [{ bookId: 1 } as StoredRepertoire] } as UserRepertoires;
  const after = (moves: string) =>
    hasNewOpenings(own, { id: 1, read: () => chapter('One', variation('Main line', 'white', moves)) } as Book);
  expect([after('1. e4 e5'), after('1. e4 e5'), after('1. e4 c5')]).toEqual([false, false, true]);
});
