/*
 * One change retitles a game and also inserts a copy of it behind; the plugin must then replace
 * only the id of the copy.
 */
import { EditorState } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { bookSchema, makeBareNode, makeBlock } from '../../document/book-schema.ts';
import { UniqueUuidPlugin } from './unique-uuids.ts';

test('a copy of a game gets a new id, and not the original, although its title changes at the same time', () => {
  const game = makeBlock(bookSchema, 'chess_game', { 'data-uuid': 'original' }, 'Name', '1. e4 *');
  const chapter = makeBareNode(bookSchema, 'chapter', makeBareNode(bookSchema, 'chapter_title'), game);
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  const state = EditorState.create({ doc, plugins: [UniqueUuidPlugin] });
  // Behind the game only the chapter and the book end, hence the 2. The text of its title begins
  // at `start + 2`, and 'New ' moves the game's end on by 4.
  const start = doc.content.size - 2 - game.nodeSize;
  const change = state.tr.insertText('New ', start + 2).insert(start + 'New '.length + game.nodeSize, game);
  const games = state.apply(change).doc.firstChild?.firstChild?.children.slice(1) ?? [];
  const [first, copy] = games.map((node) => node.attrs['data-uuid']);
  expect(first).toBe('original');
  expect(copy).toMatch(/^(?!original)./);
});
