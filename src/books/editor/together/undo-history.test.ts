/*
 * Runs undo and redo on a small book that two writers, Ann and Bob, change at the same time, and
 * checks the step log on its own. An edit is a function that changes one writer's state. `write`
 * runs a row of them for Ann, lets Bob type an "X" in between and returns her text after each one.
 * Several tests compare these texts, with the "X" taken out, to a run in which Bob types nothing.
 * Edits find their places by letter in the current text, so a letter must not occur twice.
 */
import { closeHistory, redo, undo } from 'prosemirror-history';
import { Fragment, Slice } from 'prosemirror-model';
import { TextSelection, type Transaction } from 'prosemirror-state';
import { AddMarkStep, ReplaceStep } from 'prosemirror-transform';
import { expect, test } from 'vitest';
import { book, game, paragraph, SharedBook, Writer } from '../../../../tools/fuzz/shared-book.ts';
import { type Dice, oneOf, seeded } from '../../../chess/test-games.ts';
import { bookSchema, makeBareNode } from '../../document/book-schema.ts';
import { deleteSelected } from '../blocks/whole-blocks.ts';
import { insertWhole } from '../insert/insert-whole.ts';
import { readCut, pasteBack as takeBack } from '../insert/paste-back.ts';
import { copySelected } from '../insert/slices.ts';
import { StepLog } from './step-log.ts';

type Edit = (writer: Writer) => unknown;

const change =
  (make: (tr: Transaction, placeOf: (letter: string) => number) => Transaction): Edit =>
  ({ state, dispatch }) => {
    // A place is counted from `START`, less the three letters of the title that the text begins
    // with. In "Oneabcd", "c" has index 5, which gives place 10. This only works within the first
    // paragraph, because the text doesn't show the borders between paragraphs. A letter that is
    // missing gives 4, a place in the title.
    const text = state.doc.textContent;
    // Without `closeHistory`, the library could join quick edits at neighbouring places into one
    // change, and a single undo would revert several.
    dispatch(closeHistory(make(state.tr, (letter) => text.indexOf(letter) + START - 'One'.length)));
  };
/** The place before the first letter of the paragraph. */
const START = 8;
const type = change((tr, placeOf) => tr.insertText('tu', placeOf('c')));
const erase = change((tr, placeOf) => tr.delete(placeOf('t'), placeOf('t') + 1));
/**
 * Takes all from "b" to "c", so it also removes a "tu" that was typed between them.
 */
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
function write(
  edits: readonly Edit[],
  place = START,
  typedAt = -1,
  heardAt = -1,
  old = book(paragraph('abcd')),
): string[] {
  const shared = new SharedBook(old);
  const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
  return edits.map((edit, i) => {
    // The first call gives Bob what Ann has done so far, so that both type in the same text. The
    // second brings his "X" to Ann. With the default of -1, no edit matches and Bob types nothing.
    if (i === typedAt || i === heardAt) shared.settle();
    if (i === typedAt) {
      // Ann may have shortened the text, so the place is limited to the end of the last paragraph,
      // before the three borders that close the paragraph, the chapter and the book.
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
  // The moves leave the history in different states before three undos and three redos, which are
  // enough to go back to the beginning and forward again.
  for (const moves of [[], [u], [u, r], [u, u], [u, u, r], [u, r, u]]) {
    const all = [...edits, ...moves, u, u, u, r, r, r];
    const expected = write(all);
    // The "X" arrives at the latest just before the first of the three closing undos. For two
    // edits and the moves `[u, r]`, `heardAt` runs from 2 to 4.
    for (let heardAt = edits.length; heardAt <= edits.length + moves.length; heardAt++) {
      for (let typedAt = 0; typedAt < heardAt; typedAt++) {
        for (let place = START; place <= START + 'abtucd'.length; place++) {
          const texts = write(all, place, typedAt, heardAt);
          const what = `X at ${place}, typed at ${typedAt}, heard at ${heardAt} of ${all.length}`;
          expect(
            texts.map((text) => text.replace('X', '')),
            what,
          ).toEqual(expected);
          // Only the last text must have the "X": Ann's earlier ones may come from before its
          // arrival.
          expect(texts.at(-1), what).toContain('X');
        }
      }
    }
  }
});

test('undo brings back what a redo has deleted again, also if another author was writing there', () => {
  // Bob types between "b" and "c" before the cut, and Ann hears of it just after `emphasise`. The
  // first undo then takes back the emphasis, the second the repeated cut, and the third finds
  // nothing more to revert.
  expect(write([cut, u, r, emphasise, u, u, u], START + 'ab'.length, 0, 4).at(-1)).toBe('OneabXcd');
});

test('redo repeats what one has typed after a cut was pasted back, also if another author writes in between', () => {
  expect(write([cut, pasteBack, type, u, u, u, r, r, r], START, 3, 6).at(-1)).toBe('OneXabtucd');
});

test('undo takes back only the latest change, also if another author has deleted the places of several', () => {
  const shared = new SharedBook(book(paragraph('ab'), paragraph('cd'), paragraph()));
  const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
  const typeAt = (place: number, letter: string) => change((tr) => tr.insertText(letter, place));
  // The later place comes first, so that the "x" typed before it doesn't shift it.
  for (const next of [typeAt(START + 'ab'.length + 3, 'y'), typeAt(START + 1, 'x')]) next(ann);
  // Removes both lines with their borders, from place 7 to 15. Bob hasn't received Ann's letters
  // yet, so the places are those of the old text.
  change((tr) => tr.delete(START - 1, START + 'abcd'.length + 3))(bob);
  bob.deliver(0);
  shared.settle();
  const texts = [u, u, r, r].map((edit) => {
    edit(ann);
    return ann.state.doc.textContent;
  });
  expect(texts).toEqual(['Oney', 'One', 'Oney', 'Onexy']);
});

const eraseFirstLine = change((tr, placeOf) => tr.delete(placeOf('a') - 1, placeOf('b') + 2));
const splitFirstLine = change((tr, placeOf) => tr.split(placeOf('b')));

test.each<[string, Edit, string]>([
  ['deletes', eraseFirstLine, 'Onecd'],
  ['splits', splitFirstLine, 'Onebcd'],
])(
  'undo keeps text that an earlier undo has restored, if one then %s a line that another one deletes',
  (_, edit, text) => {
    const shared = new SharedBook(book(paragraph('ab'), paragraph('cd')));
    const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
    const eraseFromB = change((tr, placeOf) => tr.delete(placeOf('b'), tr.doc.content.size - 3));
    // The first edit deletes "b" and "cd", and the undo restores them. The last undo must only
    // revert the edit after that, and leave "cd" in the text.
    for (const next of [eraseFromB, u, edit]) next(ann);
    eraseFirstLine(bob);
    shared.settle();
    u(ann);
    expect(ann.state.doc.textContent).toBe(text);
  },
);

test('undo reverts the changes of its own state, after another state has continued the same history', () => {
  const writer = new Writer(new SharedBook(book(paragraph('abcd'))), 'ann');
  for (const edit of [type, erase, u]) edit(writer);
  const { state } = writer;
  const texts = [cut, emphasise, r].map((edit) => {
    // All three rows start from the same state. The first adds its steps to the arrays that the
    // log of this state shares. The others must then ignore what stands beyond the log's `length`,
    // and go on with a copy.
    writer.state = state;
    return [edit, u, u, r, r].map((next) => {
      next(writer);
      return writer.state.doc.textContent;
    });
  });
  expect(texts).toEqual([
    ['Onead', 'Oneabtucd', 'Oneabcd', 'Oneabtucd', 'Onead'],
    ['Oneabtucd', 'Oneabtucd', 'Oneabcd', 'Oneabtucd', 'Oneabtucd'],
    ['Oneabucd', 'Oneabtucd', 'Oneabcd', 'Oneabtucd', 'Oneabucd'],
  ]);
});

test('steps that were reverted do not slow down the undo of earlier ones', () => {
  const doc = book(paragraph('abcd'));
  const steps = [0, 1, 2].map((n) => new ReplaceStep(START + n, START + n + 1, Slice.empty));
  const log = new StepLog();
  for (const step of steps) log.add(step, []);
  // The latest step is reverted first, so the pairs are nested: 2 with 3, and around them 1 with
  // 4. The outer pair can only be closed because the inner one already is.
  for (const i of [2, 1]) log.add((steps[i] as ReplaceStep).invert(doc), [i]);
  const lengthFrom = (index: number) => log.wayFrom(index).to - log.wayFrom(index).from;
  // Step 0 isn't reverted, so its way has all five maps. From 1, the closed pair leads past step
  // 4, to the end. From 2, the pair ends at 3 and only step 4 remains.
  expect([0, 1, 2].map(lengthFrom)).toEqual([5, 0, 1]);
});

test('the log finds a place behind text that two steps have restored in turn', () => {
  const log = new StepLog();
  // The first step replaces two letters by "c". The second brings back "ab", and the third removes
  // the "c", so it takes both to revert the first.
  const steps = [
    [START, START + 2, 'c'],
    [START, START, 'ab'],
    [START + 2, START + 3, ''],
  ] as const;
  for (const [i, [from, to, text]] of steps.entries()) {
    const slice = text ? new Slice(Fragment.from(bookSchema.text(text)), 0, 0) : Slice.empty;
    log.add(new ReplaceStep(from, to, slice), i > 0 ? [0] : []);
  }
  // Place 18 becomes 17, then 19, then 18 again.
  expect(log.wayFrom(0).map(START + 10)).toBe(START + 10);
});

/** Returns a random edit of a few letters. */
function someEdit(dice: Dice, typed: string): Edit {
  const [start, length] = [dice(9), 1 + dice(3)];
  const at = (make: (tr: Transaction, from: number, to: number) => Transaction) =>
    change((tr, placeOf) => {
      // The "X" is left out, so that the same dice choose the same letters with and without Bob.
      // Otherwise the two runs couldn't be compared.
      const letters = tr.doc.textContent.slice('One'.length).replace('X', '');
      const first = start % Math.max(letters.length, 1);
      const [from, to] = [letters[first], letters.slice(first, first + length).at(-1)];
      // If no letters are left, there is nothing to choose from, and the edit types at the start
      // of the paragraph instead.
      return from && to ? make(tr, placeOf(from), placeOf(to) + 1) : tr.insertText(typed, START);
    });
  const edits = [
    at((tr, from) => tr.insertText(typed, from)),
    at((tr, from, to) => tr.delete(from, to)),
    at((tr, from, to) => tr.insertText(typed, from, to)),
    u,
    u,
    r,
  ];
  return oneOf(edits, dice);
}

test('undo and redo revert and repeat any edits of one, whatever another one types meanwhile', () => {
  for (let seed = 1; seed <= 500; seed++) {
    const dice = seeded(seed);
    // Each edit has two letters of its own. They leave out those of "abcd" and the "n" and "e" of
    // the title, which `placeOf` would find first.
    const edits = Array.from({ length: 2 + dice(5) }, (_, i) => someEdit(dice, 'fghijklmpqrs'.slice(2 * i, 2 * i + 2)));
    const all = [...edits, ...edits.map(() => u), ...edits.map(() => r)];
    const typedAt = dice(edits.length);
    const heardAt = typedAt + 1 + dice(edits.length - typedAt);
    const texts = write(all, START + dice(6), typedAt, heardAt);
    expect(
      texts.map((text) => text.replace('X', '')),
      `seed ${seed}`,
    ).toEqual(write(all));
    // Looks at the text after the last undo, not the last redo: an edit that Ann made after the
    // "X" had arrived may have deleted it, and a redo would rightly do so again.
    expect(texts[2 * edits.length - 1], `seed ${seed}`).toContain('X');
  }
});

test('redo repeats what one has cut and pasted across chapters in which another one has written since', () => {
  const titlePage = makeBareNode(bookSchema, 'title_page', makeBareNode(bookSchema, 'book_title'), paragraph());
  const chapters = [[game('1.e4 *')], [paragraph('a'), paragraph('b'), paragraph()]].map((blocks) =>
    makeBareNode(bookSchema, 'chapter', makeBareNode(bookSchema, 'chapter_title'), ...blocks),
  );
  const old = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', titlePage, ...chapters));
  const places = [...Array(old.content.size).keys()].filter((place) => {
    const { parent } = old.resolve(place);
    return parent.isTextblock && !parent.isAtom;
  });
  const all = places.flatMap((a) =>
    places.flatMap((b) => places.flatMap((c) => [0, 1].map((d) => [a, b, c, d] as const))),
  );
  for (const [from, to, place, isTakenBack] of all) {
    if (from >= to) continue;
    const shared = new SharedBook(old);
    const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
    const selection = TextSelection.create(ann.state.doc, from, to);
    const copied = copySelected(selection, selection.content());
    const deletion = deleteSelected(ann.state.tr.setSelection(selection));
    ann.dispatch(deletion);
    const texts = [ann.state.doc.textContent];
    const pasted = isTakenBack && takeBack(ann.state.tr, readCut(deletion, selection, copied));
    // Where the cut can't be taken back, or isn't meant to be, the copied content is inserted as a
    // usual paste. `closeHistory` keeps it apart from the deletion, so that the two undos below
    // revert one each.
    ann.dispatch(closeHistory(pasted || insertWhole(ann.state.tr, copied)));
    texts.push(ann.state.doc.textContent);
    for (const edit of [u, u]) edit(ann);
    shared.settle();
    // Both changes are undone by now, so a place in the old document fits here too.
    bob.dispatch(bob.state.tr.insertText('X', place));
    shared.settle();
    for (const text of texts) {
      r(ann);
      const [start, ...rest] = ann.state.doc.textContent.split('X');
      // Splitting at the "X" must give exactly two parts, so a redo may neither lose nor double
      // it. Joined, they must equal the text from when Ann first made the change.
      expect([start + rest.join(''), rest.length], `${from} to ${to}, X at ${place}`).toEqual([text, 1]);
    }
  }
});

test('undo and redo take back and repeat a whole paste over items of a list, wherever another one writes meanwhile', () => {
  const list = (...texts: string[]) => {
    const items = texts.map((text) => makeBareNode(bookSchema, 'list_item', paragraph(text)));
    return makeBareNode(bookSchema, 'bullet_list', ...items);
  };
  const old = book(list('ab', 'cd', ''));
  const pasted = new Slice(Fragment.from([paragraph('ef'), list('gh', 'ij')]), 0, 0);
  // Beside another author's text, the pasted lines may stand behind the list.
  const partsOf = (text: string) => text.replace('X', '').replace(/(efghij)(.*)/, '$2 $1');
  // Leaves out the title of the chapter, which lies before `START`.
  const places = [...Array(old.content.size).keys()].filter((at) => at > START && old.resolve(at).parent.isTextblock);
  for (const [from, to] of places.flatMap((start) => places.map((end) => [start, end] as const))) {
    if (from >= to) continue;
    const paste: Edit = ({ state, dispatch }) =>
      dispatch(insertWhole(state.tr.setSelection(TextSelection.create(state.doc, from, to)), pasted));
    // The edit that does nothing gives the "X" time to arrive between undo and redo: it can be
    // typed before it and heard after it, as in the pair 2 and 3.
    const edits = [paste, u, () => {}, r, u, r];
    const expected = write(edits, 0, -1, -1, old).map(partsOf);
    for (const place of places) {
      for (const [typedAt = 0, heardAt = 0] of [
        [0, 1],
        [0, 2],
        [2, 3],
      ]) {
        const texts = write(edits, place, typedAt, heardAt, old);
        const what = `${from} to ${to}, X at ${place}, typed at ${typedAt}, heard at ${heardAt}`;
        // `partsOf` puts the pasted letters last in both texts: "Oneaefghijd" and "Oneadefghij"
        // both become "Onead efghij". The order of the other letters still counts.
        expect(texts.map(partsOf), what).toEqual(expected);
        expect(texts.at(-1), what).toContain('X');
      }
    }
  }
});
