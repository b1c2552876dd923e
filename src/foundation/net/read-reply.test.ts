/*
 * Checks how `readReply` treats null in records and in lists, also in nested ones.
 */
import { expect, test } from 'vitest';
import { readReply } from './read-reply.ts';

test('a field that holds null counts as absent, and a list keeps its places', () => {
  const reply = readReply('{"title":null,"rows":[null,{"id":1,"move":null},[2,null]]}');
  const { title = 'none', rows } = reply as { title?: string; rows: unknown[] };
  expect(title).toBe('none');
  // `toEqual` would not tell an undefined `move` from a missing one.
  expect(rows).toStrictEqual([null, { id: 1, move: undefined }, [2, null]]);
});
