import { closeHistory, redo, undo } from 'prosemirror-history';
import type { Transaction } from 'prosemirror-state';
import { AddMarkStep } from 'prosemirror-transform';
import { expect, test } from 'vitest';
import { book, paragraph, SharedBook, Writer } from '../../../../tools/fuzz/shared-book.ts';

type Edit = (writer: Writer) => unknown;

const change =
  (make: (tr: Transaction, placeOf: (letter: string) => number) => Transaction): Edit =>
  ({ state, dispatch }) => {
    const text = state.doc.textContent;
    dispatch(closeHistory(make(state.tr, (letter) => text.indexOf(letter) + START - 'One'.length)));
  };
/** The place before the first letter of the paragraph. */
const START = 8;
const type = change((tr, placeOf) => tr.insertText('tu', placeOf('c')));
const erase = change((tr, placeOf) => tr.delete(placeOf('t'), placeOf('t') + 1));
const cut = change((tr, placeOf) => tr.delete(placeOf('b'), placeOf('c') + 1));
/** Does it twice, as the menu does with the moves of a game. */
const emphasise = change((tr, placeOf) => {
  const mark = new AddMarkStep(placeOf('a'), placeOf('d') + 1, tr.doc.type.schema.mark('em'));
  return tr.step(mark).step(mark);
});
const pasteBack = change((tr, placeOf) => tr.insertText('bc', placeOf('d')));
const u: Edit = (writer) => writer.edit(undo);
const r: Edit = (writer) => writer.edit(redo);

/** Returns the text after each edit. Another author types an "X" before one edit, which arrives before a later one. */
function write(edits: readonly Edit[], place = START, typedAt = -1, heardAt = -1): string[] {
  const shared = new SharedBook(book(paragraph('abcd')));
  const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
  return edits.map((edit, i) => {
    if (i === typedAt || i === heardAt) shared.settle();
    if (i === typedAt) {
      bob.dispatch(bob.state.tr.insertText('X', Math.min(place, bob.state.doc.content.size - 3)));
      bob.deliver(0);
    }
    edit(ann);
    return ann.state.doc.textContent;
  });
}

test.each<[string, Edit[]]>([
  ['types', [type]],
  ['types and deletes', [type, erase]],
  ['cuts', [cut]],
  ['cuts and pastes back', [cut, pasteBack]],
  ['cuts, and emphasises for a moment', [cut, emphasise, u]],
])('undo and redo bring back what one %s, and keep a letter of another one that arrives at any moment', (_, edits) => {
  for (const moves of [[], [u], [u, r], [u, u], [u, u, r], [u, r, u]]) {
    const all = [...edits, ...moves, u, u, u, r, r, r];
    const expected = write(all);
    for (let heardAt = edits.length; heardAt <= edits.length + moves.length; heardAt++) {
      for (let typedAt = 0; typedAt < heardAt; typedAt++) {
        for (let place = START; place <= START + 'abtucd'.length; place++) {
          const texts = write(all, place, typedAt, heardAt);
          const what = `X at ${place}, typed at ${typedAt}, heard at ${heardAt} of ${all.length}`;
          expect(
            texts.map((text) => text.replace('X', '')),
            what,
          ).toEqual(expected);
          expect(texts.at(-1), what).toContain('X');
        }
      }
    }
  }
});

test('undo brings back what a redo has deleted again, also if another author was writing there', () => {
  expect(write([cut, u, r, emphasise, u, u, u], START + 'ab'.length, 0, 4).at(-1)).toBe('OneabXcd');
});
