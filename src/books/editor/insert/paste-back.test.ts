/*
 * Plays a cut and its paste back by one author against typing by another, at one place after
 * another, and checks that no text is lost or reordered.
 */
import { TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { book, paragraph, SharedBook, Writer } from '../../../../tools/fuzz/shared-book.ts';
import { bookSchema, makeBlock } from '../../document/book-schema.ts';
import { deleteSelected } from '../blocks/whole-blocks.ts';
import { pasteBack, readCut } from './paste-back.ts';
import { copySelected } from './slices.ts';

test('a passage that one cuts and pastes back keeps its order and what another author types there meanwhile', () => {
  const game = (title: string, pgn: string) =>
    makeBlock(bookSchema, 'chess_game', { 'data-uuid': title }, title, `[Result "*"]\n\n${pgn}`);
  const before = book(paragraph('a'), game('b', '1.e4 *'), game('cd', '1.d4 *'));
  const places = [...Array(before.content.size).keys()].filter((place) => {
    const { parent } = before.resolve(place);
    return parent.isTextblock && !parent.isAtom;
  });
  for (const place of places) {
    const shared = new SharedBook(before);
    const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
    // One of the places stays outside the selection at either end.
    const selection = TextSelection.create(ann.state.doc, places[1] as number, places.at(-2));
    const cut = deleteSelected(ann.state.tr.setSelection(selection));
    ann.dispatch(cut);
    const back = pasteBack(ann.state.tr, readCut(cut, selection, copySelected(selection, selection.content())));
    if (back) ann.dispatch(back);
    // The place counts in the book as it was before the cut, so Bob has to type before Ann's steps
    // are delivered to him.
    bob.dispatch(bob.state.tr.insertText('X', place));
    bob.deliver(0);
    shared.settle();
    // This removes only the first X, which is enough because the titles and moves above contain
    // none.
    expect(shared.document.textContent.replace('X', ''), `X at ${place}`).toBe(before.textContent);
  }
});
