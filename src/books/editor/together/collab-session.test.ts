/*
 * Plays out what becomes of a book when two people change it at the same time. A `SharedBook` has
 * the service's document, and each `Writer` an editor state of his own, so a change is known only
 * to its writer until messages are delivered. `deliver(0)` lets a writer's message reach the
 * service and `deliver(1)` brings him one back: the order of these calls decides whose steps are
 * taken as they are and whose must be rebased. `settle()` delivers the rest, and then the tests
 * compare the service's document, or a writer's, with what should be left of both changes.
 */
import { deleteSelection, lift, setBlockType, toggleMark, wrapIn } from 'prosemirror-commands';
import { closeHistory, redo, undo } from 'prosemirror-history';
import { Fragment, type Node, Slice } from 'prosemirror-model';
import { liftListItem, wrapInList } from 'prosemirror-schema-list';
import { TextSelection } from 'prosemirror-state';
import { ReplaceStep } from 'prosemirror-transform';
import { expect, test, vi } from 'vitest';
import { MAX_KEPT_STEPS } from '../../../../service/books/shared-text.ts';
import { book, game, paragraph, SharedBook, Writer } from '../../../../tools/fuzz/shared-book.ts';
import { seeded } from '../../../chess/test-games.ts';
import { bookSchema, makeBareNode, makeBlock, makeText } from '../../document/book-schema.ts';
import { joinChapters } from '../blocks/block-keys.ts';
import { deleteSelected } from '../blocks/whole-blocks.ts';
import { replaceBook } from './replace-book.ts';

function start(...blocks: Node[]) {
  const shared = new SharedBook(book(...blocks));
  // `map` gives an array of any length; the cast tells the compiler that there are exactly two
  // writers.
  const [ann, bob] = ['ann', 'bob'].map((name) => new Writer(shared, name)) as [Writer, Writer];
  // Finds the first node of a type in the service's document, which lacks what the writers have
  // not sent yet. The beginnings of book and chapter and the title "One" take up 7 positions, so
  // the first block starts at 7, and the text of a paragraph there at 8. Returns 0 if there is no
  // such node.
  const place = (type: string) => {
    let found = 0;
    shared.document.descendants((node, at) => {
      // The walk goes on after a hit, so the check of `found` is what keeps the first one.
      if (found === 0 && node.type.name === type) found = at;
    });
    return found;
  };
  return { shared, ann, bob, place };
}

const { nodes, marks } = bookSchema;

test.each([
  ['deletes', deleteSelection],
  ['makes a heading of', setBlockType(nodes.heading)],
  ['quotes', wrapIn(nodes.blockquote)],
  ['makes a list of', wrapInList(nodes.ordered_list)],
  ['takes out of its list', liftListItem(nodes.list_item)],
  ['emphasises', toggleMark(marks.em)],
])('a letter stays when another author %s any text around it', (_, command) => {
  // The text places are 3 to 6 in the title, 8 and 9 around "a", 13 and 14 around "b". These 8
  // places give 36 selections and, with two orders of arrival, 16 letters: 576 merges for each
  // command.
  const list = makeBareNode(bookSchema, 'bullet_list', makeBareNode(bookSchema, 'list_item', paragraph('b')));
  const before = book(paragraph('a'), list);
  const places = [...Array(before.content.size).keys()].filter((place) => before.resolve(place).parent.isTextblock);
  const selections = places.flatMap((from) => places.filter((to) => to >= from).map((to) => ({ from, to })));
  const letters = places.flatMap((place) => [true, false].map((isFirst) => ({ place, isFirst })));
  for (const { from, to } of selections) {
    for (const { place, isFirst } of letters) {
      const shared = new SharedBook(before);
      const [ann, bob] = [new Writer(shared, 'ann'), new Writer(shared, 'bob')];
      ann.dispatch(ann.state.tr.setSelection(TextSelection.create(ann.state.doc, from, to)));
      ann.edit(command);
      // Taken before anything is merged: the text that the command alone leaves, without the other
      // author's letter.
      const left = ann.state.doc.textContent;
      bob.dispatch(bob.state.tr.insertText('X', place));
      // Whoever reaches the service first has his step taken as it is. The other one's step has to
      // be rebased, so both orders go through different code.
      (isFirst ? bob : ann).deliver(0);
      shared.settle();
      // One X splits the text into two parts, so a rest of length 1 means that the letter was
      // neither lost nor doubled.
      const [start, ...rest] = shared.document.textContent.split('X');
      expect([start + rest.join(''), rest.length], `${from} to ${to}, X at ${place}`).toEqual([left, 1]);
      expect([ann, bob].every(({ state }) => state.doc.eq(shared.document))).toBe(true);
    }
  }
});

// The copy has the same `data-uuid` and the same moves as the original. A merge that took equal
// blocks for one block that came back twice would drop it.
test('a copy of a variation stays when another author is writing', () => {
  const variation = makeBlock(bookSchema, 'repertoire_moves', { 'data-uuid': 'a' }, '', '1.e4 *');
  const { shared, ann, bob, place } = start(variation, paragraph());
  ann.dispatch(ann.state.tr.insert(place('repertoire_moves'), variation));
  bob.dispatch(bob.state.tr.insertText('new', place('paragraph') + 1));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('One1.e4 *1.e4 *new');
});

test('a game that one inserts between two words is not emphasised with them by another one', () => {
  const { shared, ann, bob, place } = start(paragraph('ab'));
  const at = place('paragraph') + 1;
  ann.dispatch(ann.state.tr.addMark(at, at + 2, bookSchema.mark('strong')));
  // Splitting at 9 leaves "a" at 7 to 10 and "b" from 10 on, so the game goes in at 10, between
  // them. Mapped over this, ann's mark would reach from one paragraph into the other, right across
  // the game. `adapt` in apply-step.ts gives up such a step.
  bob.dispatch(bob.state.tr.split(at + 1).insert(at + 2, game('1.e4 *')));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.nodeAt(place('move_list'))?.marks).toEqual([]);
});

test('letters that two type into the same empty line at the same time do not mingle', () => {
  for (let seed = 1; seed <= 20; seed++) {
    const dice = seeded(seed);
    const { shared, ann, bob, place } = start(paragraph());
    // Both cursors are put into the empty line, at 8. From here on the letters go in at the
    // selection, so each writer's cursor must also stay with his own letters when the other one's
    // arrive.
    for (const { state, dispatch } of [ann, bob]) {
      dispatch(state.tr.setSelection(TextSelection.create(state.doc, place('paragraph') + 1)));
    }
    for (let i = 0; i < 30; i++) {
      const writer = dice(2) ? ann : bob;
      // Deliveries in both directions are mixed with typing, so that letters are often typed on a
      // text that lacks some of the other writer's.
      if (dice(3)) writer.deliver(dice(2));
      else writer.dispatch(writer.state.tr.insertText(writer === ann ? 'a' : 'b'));
    }
    shared.settle();
    // Either writer may come first, but his letters must stand together: "aabb" and "bbaa" pass,
    // "aba" does not. The seed in the message makes a failing run repeatable.
    expect(shared.document.textContent, `seed ${seed}`).toMatch(/^One(a*b*|b*a*)$/);
  }
});

// Put together as plain text, both changes would read "2.Nf3 Nc6 2.Nc3", which is no line of play.
// One move becomes the main line and the other a variation in brackets behind it. Black's answer
// then needs its number again, hence "2...Nc6".
test('two moves that are made at the same time become a line and its variation', () => {
  const { shared, ann, bob, place } = start(game('1.e4 e5 *'));
  const end = place('move_list') + 1 + '1.e4 e5 '.length;
  ann.dispatch(ann.state.tr.insertText('2.Nf3 Nc6 ', end));
  bob.dispatch(bob.state.tr.insertText('2.Nc3 ', end));
  shared.settle();
  expect(shared.document.textContent).toContain('1.e4 e5 2.Nf3 ( 2.Nc3 ) 2...Nc6 *');
  expect([ann, bob].every(({ state }) => state.doc.eq(shared.document))).toBe(true);
});

// Both make the same move or sign, and in the first two rows the one who takes it back has also
// added "Nc6". His undo must leave what the other one has made, too. The check reads only as far
// as that common part.
test.each([
  ['move', 'ann', '2.Nf3 ', 'Nc6 '],
  ['move', 'bob', '2.Nf3 ', 'Nc6 '],
  ['sign', 'ann', '$5 ', ''],
  ['sign', 'bob', '$5 ', ''],
])('a %s that two make at the same time stays when %s takes it back', (_, name, made, more) => {
  const { shared, ann, bob, place } = start(game('1.e4 e5 *'));
  const end = place('move_list') + 1 + '1.e4 e5 '.length;
  const [writer, other] = name === 'ann' ? [ann, bob] : [bob, ann];
  writer.dispatch(writer.state.tr.insertText(made + more, end));
  other.dispatch(other.state.tr.insertText(made, end));
  shared.settle();
  writer.edit(undo);
  shared.settle();
  expect(shared.document.textContent).toContain(`1.e4 e5 ${made}`);
});

// A variation in brackets is an alternative to the move before it. If the undo took "e5" away, "(
// 1...c5 )" would stand behind 1.e4 and be read as another choice for White's move. In the second
// row, there would be no move at all before the brackets.
test.each([
  ['1.e4 ', 'e5 ', '( 1...c5 ) '],
  ['', '1.e4 ', '( 1.d4 ) '],
])('after "%s", the move %s stays when one takes it back, but another one has added %s', (before, move, variation) => {
  const { shared, ann, bob, place } = start(game(`${before}*`));
  const end = place('move_list') + 1 + before.length;
  ann.dispatch(ann.state.tr.insertText(move, end));
  shared.settle();
  bob.dispatch(bob.state.tr.insertText(variation, end + move.length));
  shared.settle();
  ann.edit(undo);
  // Nothing is delivered after the undo, so this looks at ann's own document.
  expect(ann.state.doc.textContent).toContain(`${before}${move}${variation}*`);
});

test.each(['ann', 'bob'])(
  'only what one writes into a paragraph while another one deletes it stays (%s is first)',
  (first) => {
    const { shared, ann, bob, place } = start(paragraph('old'), paragraph('next'));
    const at = place('paragraph');
    // The paragraph takes up 7 to 12, and "new" goes in at 9, after the "o". Whichever arrives
    // first, the three old letters go and the three new ones stay in a paragraph of their own.
    ann.dispatch(ann.state.tr.delete(at, at + 5));
    bob.dispatch(bob.state.tr.insertText('new', at + 2));
    (first === 'ann' ? ann : bob).deliver(0);
    shared.settle();
    expect(shared.document.textContent).toBe('Onenewnext');
  },
);

test('pictures that one inserts stay when another one deletes the text around them', () => {
  const picture = (type: string) => bookSchema.node(type, null, bookSchema.node('image'));
  const { shared, ann, bob, place } = start(paragraph('a'), paragraph('b'), paragraph('next'));
  const at = place('paragraph');
  ann.dispatch(ann.state.tr.delete(at, at + 6));
  // The block goes in at 10, between the paragraphs, and only then the picture at 8, before the
  // "a". The other way round, the first insertion would have moved the place of the second.
  bob.dispatch(bob.state.tr.insert(at + 3, picture('image_block')).insert(at + 1, bookSchema.node('image')));
  ann.deliver(0);
  shared.settle();
  expect(shared.document.eq(book(picture('paragraph'), picture('image_block'), paragraph('next')))).toBe(true);
});

test('who is writing in a paragraph that another one deletes goes on after the last words', () => {
  const { shared, ann, bob, place } = start(paragraph('before'), paragraph('old'));
  // The second paragraph starts at 15 and its text ends at 19, which is `end`. Ann's deletion from
  // `end - 4` to `end + 1` therefore takes the paragraph as a whole, 15 to 20.
  const end = place('paragraph') + 'before'.length + 2 + 1 + 'old'.length;
  ann.dispatch(ann.state.tr.delete(end - 4, end + 1));
  bob.dispatch(bob.state.tr.setSelection(TextSelection.create(bob.state.doc, end)).insertText('new'));
  shared.settle();
  // Typed at the selection and not at a given position: the cursor must have followed "new" into
  // the paragraph that was made for it.
  bob.dispatch(bob.state.tr.insertText(' words'));
  shared.settle();
  expect(shared.document.eq(book(paragraph('before'), paragraph('new words')))).toBe(true);
});

test.each([
  ['a heading', setBlockType(nodes.heading)],
  ['a quote', wrapIn(nodes.blockquote)],
  ['a list', wrapInList(nodes.bullet_list)],
])('paragraphs that one deletes while another one makes %s of some leave nothing empty', (_, command) => {
  // The places before "a", "b" and "c". All nine pairs are tried, so some selections run backwards
  // and some are only a cursor.
  const places = [8, 11, 14];
  for (const [from, to] of places.flatMap((start) => places.map((end) => [start, end] as const))) {
    for (const isFirst of [true, false]) {
      const { shared, ann, bob } = start(paragraph('a'), paragraph('b'), paragraph('c'), paragraph('next'));
      // Takes away the three paragraphs, 7 to 16, and with them all that the other one's command
      // has changed. An empty heading, quote or list that was left over would make the comparison
      // fail.
      ann.dispatch(ann.state.tr.delete(7, 16));
      bob.dispatch(bob.state.tr.setSelection(TextSelection.create(bob.state.doc, from, to)));
      bob.edit(command);
      (isFirst ? ann : bob).deliver(0);
      shared.settle();
      expect(shared.document.eq(book(paragraph('next'))), `${from} to ${to}`).toBe(true);
    }
  }
});

test('what one writes into a paragraph stays in its place when another one deletes the paragraph and gets it back', () => {
  const { shared, ann, bob, place } = start(paragraph('old'), paragraph('next'));
  const at = place('paragraph');
  ann.cut();
  ann.dispatch(ann.state.tr.delete(at, at + 5));
  ann.edit(undo);
  // Position 9 is inside "old". The deletion alone maps it to 7, and when the undo puts the
  // paragraph back there, plain mapping no longer knows that one letter stood before it. The
  // expected "onewld" needs the deletion and its undo to be seen as a pair.
  bob.dispatch(bob.state.tr.insertText('new', at + 2));
  ann.reconnect();
  for (const kind of [0, 2, 0]) ann.deliver(kind); // both steps reach the service before the other's text
  shared.settle();
  expect(shared.document.textContent).toBe('Oneonewldnext');
});

test('a paragraph stands once when its deletion is undone after others have changed the text around it', () => {
  const { shared, ann, bob, place } = start(paragraph('a'), paragraph('old'), paragraph('next'));
  const at = place('paragraph');
  ann.dispatch(ann.state.tr.insertText('b', at + 1));
  // `closeHistory` begins a new undo step, so that the undo below brings back the paragraph but
  // leaves the "b". With "b" typed, "old" stands at 11 to 16.
  ann.dispatch(closeHistory(ann.state.tr).delete(at + 4, at + 9));
  bob.dispatch(bob.state.tr.delete(at, at + 3));
  bob.deliver(0);
  ann.deliver(1);
  ann.edit(undo);
  // Bob has deleted the first paragraph, so for him "old" begins at 7 and 9 is the place after its
  // "o". His word must find the same place in the paragraph that ann has got back.
  bob.dispatch(bob.state.tr.insertText('new', at + 2));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('Onebonewldnext');
});

test('a game that one changes and deletes while another one plays a move in it stays as the other one has it', () => {
  const { shared, ann, bob, place } = start(game('1.e4 *'), paragraph('next'));
  const at = place('chess_game');
  const moves = place('move_list') + 1;
  ann.dispatch(ann.state.tr.insertText('e5 ', moves + '1.e4 '.length));
  // The moves begin at 10, so this turns the "e" of 1.e4 into a "d". The deletion then brings a
  // conflict with ann's move, and the game must return as she has it, with 1.e4: a change by the
  // one who deleted the game does not survive in it.
  bob.dispatch(bob.state.tr.insertText('d', moves + 2, moves + 3));
  bob.dispatch(bob.state.tr.delete(at, at + (bob.state.doc.nodeAt(at)?.nodeSize ?? 0)));
  shared.settle();
  expect(shared.document.textContent).toMatch(/1.e4 e5 \*next$/);
});

function titled(title: string, pgn: string): Node {
  const { type, attrs, content } = game(pgn);
  // The title becomes the game's first child, in front of its moves. For a game at 7 its text
  // begins at 9.
  return type.create(attrs, content.addToStart(makeBareNode(bookSchema, 'game_title', makeText(bookSchema, title))));
}

// Unlike a paragraph, where only the new words stay, a game comes back with all its parts when
// somebody has written in it. The title alone would be of no use without the moves.
test.each(['ann', 'bob'])(
  'a game stays whole when one deletes it while another one writes its title (%s is first)',
  (name) => {
    const { shared, ann, bob, place } = start(titled('Old', '1.e4 *'), paragraph('next'));
    const at = place('chess_game');
    ann.dispatch(ann.state.tr.delete(at, at + (ann.state.doc.nodeAt(at)?.nodeSize ?? 0)));
    bob.dispatch(bob.state.tr.insertText(' title', place('game_title') + 1 + 'Old'.length));
    (name === 'ann' ? ann : bob).deliver(0);
    shared.settle();
    expect(shared.document.textContent).toMatch(/^OneOld title.*1.e4 \*next$/s);
  },
);

test('a game stays whole when one plays a move in it while another one deletes it, and before it a paragraph of a list', () => {
  const item = makeBareNode(bookSchema, 'list_item', paragraph('a'), paragraph('b'));
  const { shared, ann, bob, place } = start(makeBareNode(bookSchema, 'bullet_list', item), game('1.e4 *'));
  // The list begins at 7, the paragraph "b" at 12 and the game at 17. The 5 between them is "b"
  // itself with 3, and the ends of the item and the list.
  const [last, at] = [place('chess_game') - 5, place('chess_game')];
  bob.dispatch(bob.state.tr.setSelection(TextSelection.create(bob.state.doc, last + 1)));
  bob.edit(lift);
  // The lift puts the ends of item and list before "b" instead of after it. The size stays the
  // same, so the game is still at 17, and its text begins 3 further on.
  bob.dispatch(bob.state.tr.insertText('e5 ', at + 3 + '1.e4 '.length));
  ann.dispatch(ann.state.tr.delete(last, last + 3));
  ann.deliver(0);
  bob.deliver(1);
  ann.deliver(1);
  // Ann's own deletion of "b" has moved the game from 17 to 14.
  ann.dispatch(ann.state.tr.delete(at - 3, at - 3 + (ann.state.doc.nodeAt(at - 3)?.nodeSize ?? 0)));
  ann.deliver(0);
  shared.settle();
  expect(shared.document.toString()).toContain('chess_game(move_list_block(move_list("1.e4 e5 *")))');
});

test('a game that one moves while another one changes its title and its moves keeps both changes', () => {
  const { shared, ann, bob, place } = start(titled('Old', '1.e4 *'), paragraph('next'));
  const at = place('chess_game');
  ann.dispatch(ann.state.tr.insert(at + 2, makeBareNode(bookSchema, 'image')));
  // Read only after the picture went into the title, so that the moved copy has it as well.
  const moved = ann.state.doc.nodeAt(at) as Node;
  // Inserts the copy first, behind "next" with its size of 6, and then deletes the original. The
  // original stands before the copy, so its positions still hold.
  ann.dispatch(ann.state.tr.insert(at + moved.nodeSize + 6, moved).delete(at, at + moved.nodeSize));
  bob.dispatch(bob.state.tr.insertText('e5 ', place('move_list') + 1 + '1.e4 '.length));
  // The title comes before the moves, so the move that was inserted first has not shifted it.
  bob.dispatch(bob.state.tr.insertText(' title', place('game_title') + 1 + 'Old'.length));
  shared.settle();
  expect(shared.document.textContent).toMatch(/^OnenextOld title.*1.e4 e5 \*$/s);
  expect(shared.document.toString()).toContain('game_title(image, "Old title")');
  ann.edit(undo);
  expect(ann.state.doc.textContent).toMatch(/^OneOld title.*1.e4 e5 \*next$/s);
});

test('undo brings back the title that one has deleted with the line above, also if another one was writing there', () => {
  const { shared, ann, bob, place } = start(paragraph('line'), titled('Title', '1.e4 *'));
  // From 8, before "line", to 20, after "Title". The deletion thus begins in a paragraph and ends
  // within a game, and the undo has to put each text back into its own block.
  const [from, to] = [place('paragraph') + 1, place('game_title') + 1 + 'Title'.length];
  ann.dispatch(deleteSelected(ann.state.tr.setSelection(TextSelection.create(ann.state.doc, from, to))));
  bob.dispatch(bob.state.tr.insertText('X', from));
  bob.deliver(0);
  shared.settle();
  ann.edit(undo);
  expect(ann.state.doc.textContent).toBe('OneXlineTitle1.e4 *');
});

test('a game that one moves stays when another one writes in the text that is deleted with its old place', () => {
  const { shared, ann, bob, place } = start(game('[Result "*"]\n\n1.e4 *'), paragraph('old'), paragraph('next'));
  const at = place('chess_game');
  const moved = ann.state.doc.nodeAt(at) as Node;
  // The end of "old", which follows the game with a size of 5. The deletion below takes the game's
  // old place and this paragraph in one range.
  const end = at + moved.nodeSize + 5;
  ann.dispatch(ann.state.tr.insert(end + 6, moved).delete(at, end));
  bob.dispatch(bob.state.tr.insertText('new', end - 1));
  bob.deliver(0);
  shared.settle();
  // The order does not matter here, only the number: a second "1.e4" would mean that the words
  // written in the paragraph had also brought the game back to its old place.
  expect(shared.document.textContent.match(/1.e4|new|next/g)?.sort()).toEqual(['1.e4', 'new', 'next']);
});

test('a paragraph that one deletes and gets back stands once, also where another one has moved it', () => {
  const { shared, ann, bob, place } = start(paragraph('a'), paragraph('b'));
  const at = place('paragraph') + 3;
  ann.dispatch(ann.state.tr.delete(at, at + 3));
  ann.edit(undo);
  // The join removes the border at 10 between the paragraphs, just where ann's deletion starts and
  // where her undo puts "b" back. Putting it in there once more would give "Oneabb".
  bob.dispatch(bob.state.tr.join(at));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('Oneab');
});

test('a game that comes back with an undo can be read, also when its last change goes', () => {
  const { ann, place } = start(game('[Result "*"]\n\n1.e4 good } *'));
  const at = place('chess_game');
  const { tr, doc } = ann.state;
  ann.dispatch(tr.insertText('{ ', place('move_list') + 1 + '[Result "*"]\n\n1.e4 '.length));
  // `doc` is from before the "{ " was typed, hence the 2 more. The meta value tells the history
  // that this belongs to the typing, so one undo takes back both. The game would then return with
  // a comment that ends but does not begin, so the bracket must be there all the same.
  ann.dispatch(ann.state.tr.delete(at, at + (doc.nodeAt(at)?.nodeSize ?? 0) + 2).setMeta('appendedTransaction', tr));
  ann.edit(undo);
  expect(ann.state.doc.textContent).toContain('1.e4 { good } *');
});

test('what is changed in a new game stands only there, also when the place of the game goes meanwhile', () => {
  const { shared, ann, bob, place } = start(paragraph('a'), paragraph('b'));
  const between = place('paragraph') + 3;
  bob.dispatch(bob.state.tr.insert(between, game('{ c } *')));
  const comment = between + '{ '.length + 3; // 3 for the beginnings of the block, of its moves and of their text
  bob.dispatch(bob.state.tr.insertText('d', comment, comment + 1));
  // Removes the border at 10, where the new game stands for bob. The game must go behind "ab", and
  // the change of "c" to "d" must follow it there instead of hitting a letter at its old position.
  ann.dispatch(ann.state.tr.join(between));
  ann.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('Oneab{ d } *');
});

test('what two write in the place of a paragraph stays of both', () => {
  const { shared, ann, bob, place } = start(paragraph('old'), paragraph('next'));
  const at = place('paragraph');
  // Both replace the same range, 7 to 12. What the second one finds there is no longer the old
  // paragraph but the first one's text, which his step must not delete.
  ann.dispatch(ann.state.tr.replaceWith(at, at + 5, paragraph('a')));
  bob.dispatch(bob.state.tr.replaceWith(at, at + 5, paragraph('b')));
  shared.settle();
  expect(shared.document.textContent).toBe('Oneabnext');
});

test.each(['ann', 'bob'])('who types while another one replaces the book keeps his words (%s is first)', (first) => {
  const { shared, ann, bob, place } = start(paragraph('old'), game('1.e4 *'));
  const type = (text: string) => bob.dispatch(bob.state.tr.insertText(text));
  const { tr } = bob.state;
  bob.dispatch(tr.setSelection(TextSelection.create(tr.doc, place('paragraph') + 2)));
  // The first half of "late" is typed at the cursor, after the "o" of "old", before the book is
  // replaced. The second half follows when all is delivered, so it shows where the cursor has
  // gone.
  type('la');
  const { content } = book(game('1.d4 *'), game('1.c4 *'));
  ann.dispatch(replaceBook(ann.state, { content, seen: ann.state.doc }));
  (first === 'ann' ? ann : bob).deliver(0);
  shared.settle();
  type('te');
  shared.settle();
  // The old words are gone, the new games come first, and "late" has a paragraph of its own behind
  // them.
  expect(shared.document.toString()).toMatch(
    /^doc\(book\(chapter\(chapter_title\("One"\), chess_game.*1.d4.*1.c4 \*"\)\)\), paragraph\("late"\)\)\)\)$/,
  );
});

test('what one writes after deleting the whole book stays when another one has replaced it meanwhile', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  ann.cut();
  ann.dispatch(replaceBook(ann.state, { content: book(paragraph('import')).content, seen: ann.state.doc }));
  // "import" takes up 8 to 14 in ann's new paragraph, so "ed" goes to its end. This second step
  // rests on the replacement and must still find its word after the rebase.
  ann.dispatch(ann.state.tr.insertText('ed', place('paragraph') + 'import'.length + 1));
  bob.dispatch(replaceBook(bob.state, { content: book(paragraph()).content, seen: bob.state.doc }));
  bob.dispatch(bob.state.tr.insertText('new', place('paragraph') + 1));
  // Goes on until there is nothing more to deliver in either direction, so that bob's version is
  // complete before ann's line is back.
  while (bob.deliver(0) || bob.deliver(1));
  shared.settle();
  expect(shared.document.textContent).toBe('Onenewimported');
});

test('what one writes while another one chooses the file that replaces the book stays, and what was there before goes', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  // The document at the time when the file is chosen. What it holds is replaced; what was added
  // later, here "new", is somebody's work that the import has not seen, and stays.
  const seen = ann.state.doc;
  bob.dispatch(bob.state.tr.insertText('new', place('paragraph') + 2));
  shared.settle();
  ann.dispatch(replaceBook(ann.state, { content: book(game('1.d4 *')).content, seen }));
  shared.settle();
  expect(shared.document.textContent).toBe('One1.d4 *new');
  expect(bob.state.doc.eq(shared.document)).toBe(true);
});

test('who corrects his sentence while an import waits for a slow line finds it whole, and goes on at its end', () => {
  const { shared, ann, bob, place } = start(paragraph('old'), paragraph('next'));
  const { tr } = bob.state;
  bob.dispatch(tr.setSelection(TextSelection.create(tr.doc, place('paragraph') + 4)));
  // The import begins with the same paragraph "old" that bob is writing in, so his sentence should
  // stay behind that word and not move into a paragraph of its own.
  const content = book(paragraph('old'), paragraph('last')).content;
  ann.dispatch(replaceBook(ann.state, { content, seen: ann.state.doc }));
  // The "\b" deletes the letter before the cursor: " sem" becomes " se", and with "nten" it is "
  // senten". The "ce" further down completes the word.
  for (const letter of ' sem\bnten') {
    const { head } = bob.state.selection;
    bob.dispatch(letter === '\b' ? bob.state.tr.delete(head - 1, head) : bob.state.tr.insertText(letter));
    // Each letter goes to the service before ann's messages do, so bob types on between the rounds
    // of her merging.
    bob.deliver(0);
    while (ann.deliver(0) || ann.deliver(1));
    while (bob.deliver(1));
  }
  shared.settle();
  bob.dispatch(bob.state.tr.insertText('ce'));
  shared.settle();
  expect(shared.document.textContent).toBe('Oneold sentencelast');
});

test('a sentence that is being written stays whole when its chapter is joined to the one before', () => {
  const { shared, ann, bob } = start(paragraph('first'));
  const chapter = makeBareNode(
    bookSchema,
    'chapter',
    makeBareNode(bookSchema, 'chapter_title'),
    paragraph('a sentence'),
  );
  // The position between the end of the chapter and the end of the book, 15 here. A new chapter
  // inserted there has its empty title at 16 and its paragraph at 18.
  const end = shared.document.content.size - 1;
  ann.dispatch(ann.state.tr.insert(end, chapter));
  shared.settle();
  const { tr } = ann.state;
  // Puts the cursor into the empty title, at 17, from where `joinChapters` is called.
  ann.dispatch(tr.setSelection(TextSelection.create(tr.doc, end + 2)));
  ann.edit(joinChapters);
  // The paragraph's text begins at 19, so 21 is after "a ". Bob writes in the chapter as it was
  // before it was joined.
  bob.dispatch(bob.state.tr.insertText('whole ', end + 6));
  shared.settle();
  expect(shared.document.toString()).toContain('paragraph("first"), paragraph("a whole sentence"))))');
});

test('a step that was taken before its echo got lost is not taken twice, also by a service that was killed', () => {
  const { shared, ann, place } = start(paragraph('b'));
  ann.dispatch(ann.state.tr.insertText('a', place('paragraph') + 1));
  // The service has taken the "a", but ann does not hear of it before the restart. She must offer
  // the step again, and it must be recognised: otherwise the text would be "Oneaabc".
  ann.deliver(0);
  shared.restart();
  ann.dispatch(ann.state.tr.insertText('c', place('paragraph') + 3));
  shared.settle();
  expect(shared.document.textContent).toBe('Oneabc');
});

test.each([false, true])('all that was written while a line was down is merged (by a new page: %s)', (isNewPage) => {
  // The right text alone would not show that a step of the merge had failed on the way, so errors
  // are watched, too. `mockClear` forgets any earlier calls.
  const errors = vi.spyOn(console, 'error').mockClear();
  const { shared, ann, bob, place } = start(paragraph('b'), paragraph('c'));
  bob.cut();
  const [first, second] = [place('paragraph') + 1, place('paragraph') + 4];
  for (let i = 0; i < 300; i++) ann.dispatch(ann.state.tr.insertText('a', first + i));
  // Bob's positions count from his own document, which has none of the 300 letters that ann has
  // typed before them.
  for (let i = 0; i < 3000; i++) bob.dispatch(bob.state.tr.insertText('d', second + i));
  if (isNewPage) bob.renewPage();
  shared.settle();
  expect(shared.document.textContent).toBe(`One${'a'.repeat(300)}b${'d'.repeat(3000)}c`);
  expect(errors).not.toHaveBeenCalled();
});

test('text that arrives before an older copy of the whole book stays, also if a word ends in between', () => {
  const { shared, ann, bob, place } = start(paragraph());
  const write = (text: string) => {
    // Each text goes to the start of the paragraph, so "b" and then "a" make "ab".
    bob.dispatch(bob.state.tr.insertText(text, place('paragraph') + 1));
    bob.deliver(0);
    bob.deliver(1);
  };
  // With no missed steps allowed, a writer who comes back gets the whole book instead of the steps
  // that he lacks.
  shared.maxMissedSteps = 0;
  ann.cut();
  ann.reconnect();
  write('b');
  ann.deliver(0); // the service answers with the whole book
  ann.deliver(1);
  ann.session.goOn();
  // The copy that was asked for has only the "b". This letter is newer, so taking over the copy as
  // it is would lose it.
  write('a');
  ann.deliver(1);
  ann.deliver(2);
  expect(ann.state.doc.textContent).toBe('Oneab');
});

test('what one sent before a line broke is there once, also after more changes than the service keeps', () => {
  const { shared, ann, bob, place } = start(paragraph('x'), paragraph('y'));
  const [first, second] = [place('paragraph') + 1, place('paragraph') + 4];
  bob.dispatch(bob.state.tr.insertText('b', second));
  // The service has the "b", but the line goes before bob gets an answer. The "c" that follows is
  // written on top of a step of which he does not know whether it arrived.
  bob.deliver(0);
  bob.cut();
  bob.dispatch(bob.state.tr.insertText('c', second + 1));
  const { tr } = ann.state;
  // One step more than the service keeps, so that it can't go back by its steps to the version on
  // which bob wrote. The "b" must still be recognised and not be added again.
  for (let i = 0; i <= MAX_KEPT_STEPS; i++) tr.insertText('a', first);
  ann.dispatch(tr);
  while (ann.deliver(0) || ann.deliver(1));
  shared.settle();
  expect(shared.document.textContent).toBe(`One${'a'.repeat(MAX_KEPT_STEPS + 1)}xbcy`);
});

test('what somebody wrote before his page went is in the book once, also when the service had taken it', () => {
  const { shared, ann, bob, place } = start(paragraph('b'), paragraph('d'));
  const [first, second] = [place('paragraph') + 1, place('paragraph') + 4];
  ann.cut();
  // Written without a line, so the new page must bring it to the service. Bob's "c" arrives before
  // that.
  ann.dispatch(ann.state.tr.insertText('a', first));
  bob.dispatch(bob.state.tr.insertText('c', second));
  bob.deliver(0);
  ann.renewPage();
  shared.settle();
  expect(shared.document.textContent).toBe('Oneabcd');

  // The "a" has moved the second paragraph on by one. Therefore, `second + 1` is now 12, the place
  // before the "c".
  bob.dispatch(bob.state.tr.insertText('x', second + 1));
  bob.deliver(0);
  ann.dispatch(ann.state.tr.insertText('y', first));
  ann.keepsText = false;
  ann.deliver(1);
  while (ann.deliver(0)); // the service refuses steps from before the "x"
  expect(shared.document.textContent).toBe('Oneyabxcd');
  // The service already has the "y" when this page begins. The text must stay as it was in the
  // check above, with one "y".
  ann.renewPage();
  shared.settle();
  expect(shared.document.textContent).toBe('Oneyabxcd');
  expect(ann.state.doc.eq(shared.document)).toBe(true);
});

test('what one writes in a tab that took over the text of another one stays after a thousand changes in that one', () => {
  const { shared, ann, place } = start(paragraph('x'));
  const first = place('paragraph') + 1;
  const tab = new Writer(shared, 'second tab');
  ann.dispatch(ann.state.tr.insertText('a', first));
  // The second tab begins with ann's text, including the "a" that she has not sent. Both now have
  // the same change, and it must get into the book once.
  tab.renewPage(ann);
  shared.settle();
  tab.cut();
  // After "ax", which takes up 8 to 10. The tab has no line here, so the letter must later be
  // merged over all that ann writes between "a" and "x".
  tab.dispatch(tab.state.tr.insertText('c', first + 2));
  const { tr } = ann.state;
  for (let i = 0; i <= MAX_KEPT_STEPS; i++) tr.insertText('b', first + 1);
  ann.dispatch(tr);
  while (ann.deliver(0) || ann.deliver(1));
  shared.settle();
  expect(shared.document.textContent).toBe(`Onea${'b'.repeat(MAX_KEPT_STEPS + 1)}xc`);
});

test('what one has just written stays when he deletes an empty line above, and others have changed the one between', () => {
  const { shared, ann, bob, place } = start(paragraph('b'), paragraph('next'));
  const at = place('paragraph');
  // Splits after the "b", at 9, and puts "new" into the line below. The split at 8 then makes an
  // empty line above "b", and the deletion of 7 to 9 removes it. The "b" thus ends up in the
  // second half of a split paragraph, and ann's "a", written in its place, must not go with the
  // empty first half.
  bob.dispatch(bob.state.tr.split(at + 2));
  bob.dispatch(bob.state.tr.insertText('new', at + 4));
  bob.dispatch(bob.state.tr.split(at + 1));
  bob.dispatch(bob.state.tr.delete(at, at + 2));
  ann.dispatch(ann.state.tr.delete(at + 1, at + 2).insertText('a', at + 1));
  shared.settle();
  expect(shared.document.textContent).toBe('Oneanewnext');
});

test('an undo leaves what another one has written, also when more of him has come since', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  // Ann writes into the service's text, inside "old", while bob's replacement of the book is still
  // unsent. Each call makes him rebase it once more.
  const receive = (text: string) => {
    ann.dispatch(ann.state.tr.insertText(text, place('paragraph') + 2));
    ann.deliver(0);
    ann.deliver(1);
    bob.deliver(1);
  };
  const { content } = book(paragraph('b'));
  bob.dispatch(replaceBook(bob.state, { content, seen: bob.state.doc }));
  const chapter = makeBareNode(bookSchema, 'chapter', makeBareNode(bookSchema, 'chapter_title'), paragraph('c'));
  bob.dispatch(bob.state.tr.insert(bob.state.doc.content.size - 1, chapter));
  receive('new');
  receive('more');
  // Takes back only the chapter with the "c". The "b" of the replacement stays, and so do ann's
  // words, which came in after the change that is undone.
  bob.edit(undo);
  shared.settle();
  expect(shared.document.textContent).toBe('Onebmorenew');
});

test('one undo brings back all that one has deleted while another one was writing in a part of it', () => {
  const { shared, ann, bob, place } = start(paragraph('old'), paragraph('text'), paragraph('next'));
  const at = place('paragraph');
  // The later paragraph goes first, so that the positions of the earlier one still hold. Both
  // deletions are in one transaction and so make one undo step.
  ann.dispatch(ann.state.tr.delete(at + 5, at + 11).delete(at, at + 5));
  // Position 15 is between "te" and "xt". After the undo the word must stand there again, and not
  // before or behind the restored paragraph.
  bob.dispatch(bob.state.tr.insertText('new', at + 8));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('Onenewnext');
  ann.edit(undo);
  expect(ann.state.doc.textContent).toBe('Oneoldtenewxtnext');
});

test('what a redo has deleted again comes back with the next undo, also if others have written meanwhile', () => {
  const { shared, ann, bob, place } = start(paragraph('old'), paragraph('next'));
  const at = place('paragraph');
  ann.dispatch(ann.state.tr.delete(at, at + 5));
  ann.edit(undo);
  ann.edit(redo);
  // The start of "next" in the book that bob has, where "old" still stands before it. The redo's
  // deletion reaches him only later.
  bob.dispatch(bob.state.tr.insertText('new', at + 6));
  shared.settle();
  ann.edit(undo);
  expect(ann.state.doc.textContent).toBe('Oneoldnewnext');
});

test('after an undo that left what another one had written, the next one takes back its own words and no others', () => {
  const { shared, ann, bob, place } = start(paragraph('first second'));
  const type = (writer: Writer, text: string, offset: number) => {
    writer.dispatch(writer.state.tr.insertText(text, place('paragraph') + 1 + offset));
    shared.settle();
  };
  type(ann, 'XY', 'first sec'.length);
  type(ann, 'abc', 'fi'.length);
  // Goes between ann's "a" and "bc", so the text reads "fiaZZZbcrst secXYond". The first undo must
  // take out two separate pieces, and the second one "XY" rather than as many letters at a place
  // that has shifted.
  type(bob, 'ZZZ', 'fia'.length);
  ann.edit(undo);
  ann.edit(undo);
  expect(ann.state.doc.textContent).toBe('OnefiZZZrst second');
  // Redo has to put "a" and "bc" back on both sides of "ZZZ", not as one piece.
  ann.edit(redo);
  ann.edit(redo);
  expect(ann.state.doc.textContent).toBe('OnefiaZZZbcrst secXYond');
});

test('what somebody deletes and gets back while another one replaces the book does not come into the new one', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  const at = place('paragraph') + 1;
  ann.cut();
  ann.dispatch(ann.state.tr.delete(at, at + 3));
  // For ann's document, deletion and undo cancel each other. The undo is a step that inserts
  // "old", though, and merged like new text it would bring the old word into the replaced book.
  ann.edit(undo);
  bob.dispatch(replaceBook(bob.state, { content: book(paragraph('new')).content, seen: bob.state.doc }));
  shared.settle();
  expect(shared.document.textContent).toBe('Onenew');
});

test('who writes in a paragraph that another one deletes goes on in a paragraph of his own, not in the next one', () => {
  const { shared, ann, bob, place } = start(paragraph('before'), paragraph('old'), paragraph('after'));
  const at = place('paragraph') + 'before'.length + 2;
  const type = (text: string) => {
    bob.dispatch(bob.state.tr.insertText(text));
    shared.settle();
  };
  // After "old", at 19. All that bob types in this test goes in at his cursor.
  bob.dispatch(bob.state.tr.setSelection(TextSelection.create(bob.state.doc, at + 4)));
  type(' words');
  ann.dispatch(ann.state.tr.delete(at, at + 'old words'.length + 2));
  shared.settle();
  ann.dispatch(ann.state.tr.insertText('long ', place('paragraph') + 1));
  shared.settle();
  // The emptied paragraph is not kept for bob: nothing is put into the book before he types. Ann's
  // "long " has also moved the place of his cursor in the meantime.
  expect(shared.document.eq(book(paragraph('long before'), paragraph('after')))).toBe(true);
  // The first letter makes the new paragraph between the two others, and the next ones must go on
  // in it instead of making one more.
  type('n');
  type('ew');
  expect(shared.document.eq(book(paragraph('long before'), paragraph('new'), paragraph('after')))).toBe(true);
});

test('a cursor in an empty line stays there when another one makes the line a heading', () => {
  const { shared, ann, bob, place } = start(paragraph(), paragraph('next'));
  const at = place('paragraph') + 1;
  // The empty line takes up 7 to 9, with the cursor at 8. There is no letter in it that could show
  // where the cursor belongs.
  bob.dispatch(bob.state.tr.setSelection(TextSelection.create(bob.state.doc, at)));
  ann.dispatch(ann.state.tr.setBlockType(at, at, bookSchema.nodes.heading));
  // Goes into the next paragraph and arrives first, so ann's heading has to be rebased before bob
  // gets it.
  bob.dispatch(bob.state.tr.insertText('the ', at + 2));
  bob.deliver(0);
  shared.settle();
  bob.dispatch(bob.state.tr.insertText('new'));
  expect(bob.state.doc.toString()).toContain('heading("new"), paragraph("the next")');
});

test('long edits are sent one by one, and one that is too long holds up the others only until it is undone', () => {
  const { shared, ann, bob, place } = start(paragraph(), paragraph());
  shared.maxMessageLength = 1000;
  const first = place('paragraph') + 1;
  const write = (length: number, at: number) => ann.dispatch(ann.state.tr.insertText('x'.repeat(length), at));
  // Three times 400 letters are more than the 1000 that one message may have, so they can't go
  // together. That the book grows beyond 1200 shows that all three have arrived.
  for (let i = 0; i < 3; i++) write(400, first);
  shared.settle();
  const { size } = bob.state.doc.content;
  expect(size).toBeGreaterThan(1200);

  // These 1000 letters are too long for a message even on their own. The single letter after them
  // has to wait, since it comes later in the order of steps, and so bob's book keeps its size.
  write(1000, size - 4);
  write(1, first);
  shared.settle();
  expect([ann.session.isTooLong, bob.state.doc.content.size]).toEqual([true, size]);
  // Two undos take back the single letter and the long text. Nothing is then left to hold up the
  // two letters that follow.
  ann.edit(undo);
  ann.edit(undo);
  write(2, first);
  shared.settle();
  expect([ann.session.hasUnconfirmed, bob.state.doc.content.size]).toEqual([false, size + 2]);
});

test('what one adds to a paragraph stays when both make it a heading, also if the other one was long away', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  const at = place('paragraph') + 1;
  bob.cut();
  bob.dispatch(bob.state.tr.setBlockType(at, at, bookSchema.nodes.heading, { level: 2 }));
  ann.dispatch(ann.state.tr.insertText('er', at + 3).setBlockType(at, at, bookSchema.nodes.heading));
  ann.deliver(0);
  // Bob gets only a document and its version, without the steps that led there, so the merge has
  // to work out itself what others have changed. His heading must not put back the text without
  // "er".
  bob.session.merge(shared.document, shared.version);
  expect(bob.state.doc.textContent).toBe('Oneolder');
});

test('a move in a game that another one has replaced does not get into the new game, also after a long absence', () => {
  const { shared, ann, bob, place } = start(game('1.e4 e5 *'));
  bob.cut();
  // The old and the new game have equally many letters, so at the same position "2.Nf3" would also
  // fit behind 1.d4 d5. The move must instead keep its own game, which returns before the new one.
  bob.dispatch(bob.state.tr.insertText('2.Nf3 ', place('move_list') + 1 + '1.e4 e5 '.length));
  ann.dispatch(replaceBook(ann.state, { content: book(game('1.d4 d5 *')).content, seen: ann.state.doc }));
  ann.deliver(0);
  bob.session.merge(shared.document, shared.version);
  expect(bob.state.doc.textContent).toBe('One1.e4 e5 2.Nf3 *1.d4 d5 *');
});

test('what one deletes and gets back while another one replaces the book and goes on writing stands once', () => {
  const { shared, ann, bob, place } = start(paragraph('old'));
  const at = place('paragraph') + 1;
  // Delivers bob's message and the answers to both, but leaves out `ann.deliver(0)`. Her import
  // thus stays unsent and is rebased over each of his three changes.
  const send = () => {
    bob.deliver(0);
    bob.deliver(1);
    ann.deliver(1);
  };
  ann.dispatch(replaceBook(ann.state, { content: book(paragraph('import')).content, seen: ann.state.doc }));
  ann.dispatch(ann.state.tr.insertText('ed', place('paragraph') + 'import'.length + 1));
  bob.dispatch(bob.state.tr.insertText('new', at));
  send();
  // A new undo step, so that the undo brings back "new" but does not go on to take back its
  // typing.
  bob.dispatch(closeHistory(bob.state.tr).delete(at, at + 'new'.length));
  send();
  bob.edit(undo);
  send();
  shared.settle();
  // "old" was there before the import and must be gone; "new" and "imported" must each be found
  // once.
  expect(shared.document.textContent.match(/new|old|imported/g)?.sort()).toEqual(['imported', 'new']);
});

test('what one writes arrives, also when another one has made a change that can not be reverted', () => {
  // An error is expected in this test, so it is kept out of the output.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const { shared, ann, bob, place } = start(paragraph('a'), paragraph('b'));
  const end = place('paragraph') + 2;
  const step = new ReplaceStep(end, end, new Slice(Fragment.from(bookSchema.text('new')), 0, 0));
  // Position 0 is outside the book and 1 inside it, so this step can't be applied. A rebase that
  // reverts ann's step gets a failure here, and must nevertheless bring both texts into the book.
  step.invert = () => new ReplaceStep(0, 1, Slice.empty);
  ann.dispatch(ann.state.tr.step(step));
  bob.dispatch(bob.state.tr.insertText('words', end + 2));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent).toBe('Oneanewwordsb');
  expect([ann, bob].every(({ state }) => state.doc.eq(shared.document))).toBe(true);
});

test('a deleted game that another one gets back by playing a move in it stands once after an undo', () => {
  const { shared, ann, bob, place } = start(game('[Result "*"]\n\n1.e4 *'), paragraph('next'));
  const at = place('chess_game');
  ann.dispatch(ann.state.tr.delete(at, at + (ann.state.doc.nodeAt(at)?.nodeSize ?? 0)));
  // A move in a deleted game brings the game back, as ann's deletion is taken first. Her undo then
  // wants to restore a game that is there already, now with "e5".
  bob.dispatch(bob.state.tr.insertText('e5 ', place('move_list') + 1 + '[Result "*"]\n\n1.e4 '.length));
  ann.deliver(0);
  shared.settle();
  ann.edit(undo);
  shared.settle();
  // The brackets are optional in the pattern, so a second copy without "e5" would be found, too.
  expect(shared.document.textContent.match(/1.e4( e5)?/g)).toEqual(['1.e4 e5']);
});

test('a deleted game that two get back stands once, also when the line in its place is quoted', () => {
  const { shared, ann, bob, place } = start(game('1.e4 *'));
  const at = place('chess_game');
  bob.dispatch(bob.state.tr.insertText('e5 ', place('move_list') + 1 + '1.e4 '.length));
  ann.dispatch(ann.state.tr.delete(at, at + (ann.state.doc.nodeAt(at)?.nodeSize ?? 0)));
  // Ann's deletion reaches the service before bob's move does. The turns are given one by one,
  // because ann's undo must come before everything is settled.
  for (const writer of [ann, bob, bob, ann]) for (const kind of [0, 1]) writer.deliver(kind);
  ann.edit(undo);
  ann.deliver(1);
  bob.dispatch(bob.state.tr.setSelection(TextSelection.atEnd(bob.state.doc)));
  // Changes the blocks around the last line while ann's undo is unsent. Her game must not be
  // restored a second time because its place looks different now.
  bob.edit(wrapIn(nodes.blockquote));
  bob.deliver(0);
  shared.settle();
  expect(shared.document.textContent.match(/1.e4( e5)?/g)).toEqual(['1.e4 e5']);
});
