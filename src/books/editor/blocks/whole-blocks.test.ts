/*
 * Tries the rules that keep pages and blocks whole, on small books built from bare nodes.
 * `stateOf` makes a state, `find` looks up a place in it, and a change by the library or a command
 * then goes to `keepWhole`, whose result is compared with the expected text, structure or
 * selection. These states have no plugins, so a change is judged only where a test calls
 * `keepWhole` itself. Places follow from the sizes of nodes: the sample game takes 20, which are 8
 * for its title, 10 for its block of moves and 2 for its own ends.
 */
import { lift, selectParentNode, setBlockType } from 'prosemirror-commands';
import { history, redo, undo } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { type Command, EditorState, NodeSelection, TextSelection, type Transaction } from 'prosemirror-state';
import type { Step, StepMap } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';
import { expect, test } from 'vitest';
import { type BookNodeName, bookSchema, makeBareNode, makeNode, makeText } from '../../document/book-schema.ts';
import { beginParagraph, joinChapters, selectBlock } from './block-keys.ts';
import { deleteSelected, keepWhole } from './whole-blocks.ts';

const text = (value: string) => makeText(bookSchema, value);
const moves = (pgn: string) =>
  makeBareNode(bookSchema, 'move_list_block', makeNode(bookSchema, 'move_list', { 'data-type': 'game' }, text(pgn)));
const game = makeBareNode(
  bookSchema,
  'chess_game',
  makeBareNode(bookSchema, 'game_title', text('A game')),
  moves('1.e4 *'),
);
/**
 * The library allows no empty text nodes, so a nameless chapter gets a title without content.
 */
const chapter = (title: string, ...blocks: Node[]) =>
  makeBareNode(
    bookSchema,
    'chapter',
    makeBareNode(bookSchema, 'chapter_title', ...(title ? [text(title)] : [])),
    ...blocks,
  );
const stateOf = (...chapters: Node[]) =>
  EditorState.create({ doc: makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', ...chapters)) });

/** Where the first node of a type begins. */
function find(doc: Node, type: string): number {
  // `descendants` can't be stopped early, so later finds are ignored. If there is no such node, -1
  // remains.
  let found = -1;
  doc.descendants((node, place) => {
    if (found < 0 && node.type.name === type) found = place;
  });
  return found;
}

/** Makes a change, undoes it, and returns the transaction that redoes it. */
function redoOf(change: Transaction): Transaction {
  // Each dispatch overwrites `latest`, so the transaction of `redo` is what remains. It carries
  // the history's metadata, by which `keepWhole` lets it pass unjudged.
  let latest = change;
  let state = EditorState.create({ doc: change.before, plugins: [history()] });
  const dispatch = (tr: Transaction) => {
    latest = tr;
    state = state.apply(tr);
  };
  dispatch(state.tr.step(change.steps[0] as Step));
  undo(state, dispatch);
  redo(state, dispatch);
  return latest;
}

// The list '1.e4 *' takes 8 places: six characters and its two ends. So the first case removes the
// whole list, which becomes the deletion of its game, while the second only takes '1.' from
// inside.
test.each<[string, (tr: Transaction, list: number) => Transaction, string]>([
  ['deleting the moves of a game deletes the game', (tr, list) => tr.delete(list, list + 8), 'OneEnd'],
  ['a part of the moves can be deleted', (tr, list) => tr.delete(list + 1, list + 3), 'OneA gamee4 *End'],
  ['a redo may delete the moves', (tr, list) => redoOf(tr.delete(list, list + 8)), 'OneA gameEnd'],
])('%s', (_name, edit, expected) => {
  const { doc } = stateOf(chapter('One', game, makeBareNode(bookSchema, 'paragraph', text('End'))));
  const list = find(doc, 'move_list');
  // The list must be selected: with an empty selection, `keepWhole` would refuse the first change
  // instead of deleting the game.
  const state = EditorState.create({ doc, selection: NodeSelection.create(doc, list) });
  const kept = keepWhole({ state } as EditorView, edit(state.tr, list));
  expect(kept?.doc.textContent).toBe(expected);
});

test('deleting the moves of a variation leaves an empty list, and selects it', () => {
  const variation = makeBareNode(bookSchema, 'repertoire_moves', moves('1.e4 *'));
  const { doc } = stateOf(chapter('One', variation));
  const state = EditorState.create({ doc, selection: NodeSelection.create(doc, find(doc, 'move_list')) });
  const { selection } = deleteSelected(state.tr);
  // Compares only the kind and place of the selection, because the selected list itself has lost
  // its moves.
  expect(selection.toJSON()).toEqual(state.selection.toJSON());
  expect(selection.$from.nodeAfter?.content.size).toBe(0);
});

test.each([
  ['a line', [makeBareNode(bookSchema, 'paragraph', text('Line')), game], 'Line!'],
  ['a game', [game, game], 'A game1.e4 *!'],
  ['nothing', [game], '!'],
])('when the last game of a chapter is deleted behind %s, text goes on there', (_before, blocks, expected) => {
  const { doc } = stateOf(chapter('', ...blocks), chapter('Next', game));
  // The chapter's content begins at 2, behind the starts of book and chapter. With nothing before
  // the game, it holds an empty title of 2 and the game of 20, so the game is at 2 + 22 - 20 = 4.
  const last = 2 + (doc.firstChild?.firstChild?.content.size ?? 0) - game.nodeSize;
  const state = EditorState.create({ doc, selection: NodeSelection.create(doc, last) });
  const kept = keepWhole({ state } as EditorView, state.tr.deleteSelection());
  // Reads the first chapter only: if the cursor had gone on to the title 'Next', the '!' would be
  // missing here.
  expect(kept?.insertText('!').doc.firstChild?.firstChild?.textContent).toBe(expected);
});

// Once the line is gone, the library selects the nearest thing it can, the block of moves inside
// the variation. `withoutParts` then selects the frame around it instead.
test('a variation is selected as a whole when the line before it is deleted', () => {
  const variation = makeBareNode(bookSchema, 'repertoire_moves', moves('1.e4 *'));
  const { doc } = stateOf(chapter('One', makeBareNode(bookSchema, 'paragraph', text('Text')), variation));
  const state = EditorState.create({ doc, selection: NodeSelection.create(doc, find(doc, 'paragraph')) });
  expect(keepWhole({ state } as EditorView, state.tr.deleteSelection())?.selection).toMatchObject({ node: variation });
});

test('deleting from a title into the last line of a book leaves a chapter that another author adds there', () => {
  const line = makeBareNode(bookSchema, 'paragraph', text('Text'));
  const { doc } = stateOf(chapter('One', line));
  // From 4, behind 'O', to 10, behind 'Te', so that 'O' and 'xt' are left.
  const selection = TextSelection.create(doc, find(doc, 'chapter_title') + 2, find(doc, 'paragraph') + 3);
  const state = EditorState.create({ doc, selection });
  const merged = state.tr.insert(doc.content.size - 1, chapter('Two', line));
  // The new chapter goes in behind every place that the deletion touches. That is why this one map
  // fits all of its steps, although each step starts from the result of the one before.
  const [chapterAdded] = merged.mapping.maps as [StepMap];
  for (const step of keepWhole({ state } as EditorView, state.tr.deleteSelection())?.steps ?? [])
    merged.step(step.map(chapterAdded) as Step);
  expect(merged.doc.textBetween(0, merged.doc.content.size, ',')).toBe('O,xt,Two,Text');
});

test('Backspace joins a nameless chapter to the last one', () => {
  const state = stateOf(chapter('One', game), chapter('', makeBareNode(bookSchema, 'paragraph', text('End'))));
  const titles: number[] = [];
  // Without `void`, the callback would return false for the book, and `descendants` would then
  // skip everything inside it.
  state.doc.descendants((node, place) => void (node.type.name === 'chapter_title' && titles.push(place + 1)));
  const at = state.apply(state.tr.setSelection(TextSelection.create(state.doc, titles[1] as number)));
  let joined: Transaction | undefined;
  joinChapters(at, (tr) => (joined = keepWhole({ state: at } as EditorView, tr)));
  // Compares the whole structure, because the text alone wouldn't show whether an empty second
  // title is left.
  expect(joined?.doc.toString()).toBe(
    'doc(book(chapter(chapter_title("One"), chess_game(game_title("A game"), move_list_block(move_list("1.e4 *"))), paragraph("End"))))',
  );
});

test.each<[what: string, block: Node]>([
  ['game', game],
  ['diagram', moves('1.e4 *')],
  ['picture', makeBareNode(bookSchema, 'image_block', makeBareNode(bookSchema, 'image'))],
])(
  'beside a %s, Backspace and Delete select it and keep the text, and Enter begins a line behind it',
  (_what, block) => {
    const line = (value: string) => makeBareNode(bookSchema, 'paragraph', text(value));
    const state = stateOf(chapter('One', line('Start'), block, line('End')));
    const start = find(state.doc, block.type.name);
    const end = start + block.nodeSize;
    // For the game, `start` is 14 and `end` is 34. Backspace is tried at 35, where the text 'End'
    // begins, and Delete at 13, right behind 'Start'.
    for (const [direction, place] of [
      [-1, end + 1],
      [1, start - 1],
    ] as const) {
      const beside = state.apply(state.tr.setSelection(TextSelection.create(state.doc, place)));
      let selected = beside;
      expect(selectBlock(direction)(beside, (tr) => (selected = beside.apply(tr)))).toBe(true);
      expect([selected.selection.toJSON(), selected.doc]).toEqual([{ type: 'node', anchor: start }, state.doc]);
      expect(beginParagraph(selected, (tr) => (selected = selected.apply(tr)))).toBe(true);
      expect(selected.selection.from).toBe(end + 1);
      expect(selected.doc.textContent).toBe(state.doc.textContent);
    }
  },
);

const picture = makeBareNode(bookSchema, 'image');

test.each<[what: string, selected: BookNodeName, command: Command, block: Node]>([
  ['lifting the moves of a nameless game', 'move_list', lift, makeBareNode(bookSchema, 'chess_game', moves('1.e4 *'))],
  [
    'code in place of a picture',
    'image',
    setBlockType(bookSchema.nodes.code_block),
    makeBareNode(bookSchema, 'paragraph', picture),
  ],
])('%s loses nothing', (_what, selected, command, block) => {
  const { doc } = stateOf(chapter('One', block));
  let state = EditorState.create({ doc });
  // A refused change leaves the state as it was. Selecting goes through here too, so the command
  // acts on the selection that `keepWhole` has left.
  const dispatch = (change: Transaction) => {
    const kept = keepWhole({ state } as EditorView, change);
    if (kept) state = state.apply(kept);
  };
  dispatch(state.tr.setSelection(NodeSelection.create(doc, find(doc, selected))));
  command(state, dispatch);
  expect(state.doc).toEqual(doc);
});

test('Escape in the title of a game first selects its text, and then the game', () => {
  let state = stateOf(chapter('One', game));
  const place = find(state.doc, 'game_title');
  state = state.apply(state.tr.setSelection(TextSelection.create(state.doc, place + 1)));
  const pressEscape = () =>
    selectParentNode(state, (change) => {
      // `keepWhole` corrects the selection on `change` itself, so applying `change` keeps the
      // correction for the next Escape.
      const { from, to } = keepWhole({ state } as EditorView, change)?.selection ?? {};
      state = state.apply(change);
      expect([from, to]).toEqual(expected.shift());
    });
  // The game is at 7 and its title at 8. The first Escape selects the six characters from 9 to 15.
  // Only because these are selected already does the second one go on to the game, from 7 to 27.
  const expected = [
    [place + 1, place + 7],
    [place - 1, place - 1 + game.nodeSize],
  ];
  pressEscape();
  pressEscape();
});
