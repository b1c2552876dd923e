/*
 * Checks that PgnInput refuses to let moves be cut or dragged out of a problem or a game, and
 * leaves other selections to the editor. A helper builds a book with one block and selects the
 * wanted node in it. Each row then passes a cut and a drop event to the handlers, and compares
 * their return values, the prevented defaults and the notice on the page.
 */
import { EditorState, NodeSelection } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test } from 'vitest';
import { type BookNodeName, bookSchema, makeBareNode, makeNode, makeText } from '../document/book-schema.ts';
import { PgnInput } from './pgn-input.ts';

/** An editor with one block, of which a node is selected. */
function select(block: BookNodeName, type: string, selected: BookNodeName): EditorView {
  const moves = makeNode(bookSchema, 'move_list', { 'data-type': type }, makeText(bookSchema, '1. e4 *'));
  const title = makeBareNode(bookSchema, 'chapter_title', makeText(bookSchema, 'One'));
  const chapter = makeBareNode(
    bookSchema,
    'chapter',
    title,
    makeBareNode(bookSchema, block, makeBareNode(bookSchema, 'move_list_block', moves)),
  );
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  let place = 0;
  // Gives the place directly before the node, which is what NodeSelection.create needs.
  doc.descendants((node, at) => {
    if (node.type.name === selected) place = at;
  });
  const state = EditorState.create({ doc, selection: NodeSelection.create(doc, place) });
  return new EditorView(document.createElement('div'), { state });
}

// Only moves without their problem or game are refused: a whole game may go, and so may the moves
// of a repertoire block.
test.each<[block: BookNodeName, type: string, selected: BookNodeName, refusal: string | undefined]>([
  ['chess_problem', 'problem', 'move_list', 'problem'],
  ['chess_game', 'game', 'move_list', 'game'],
  ['chess_game', 'game', 'chess_game', undefined],
  ['repertoire_moves', 'repertoire-moves', 'move_list', undefined],
])(
  'from a %s with moves of type "%s", a %s is not taken when a %s would be left without moves',
  (block, type, selected, refusal) => {
    const view = select(block, type, selected);
    const input = new PgnInput(bookSchema, () => {
      throw new Error('nothing is sent');
    });
    // Both have to be cancelable. Otherwise preventDefault would have no effect, and
    // defaultPrevented would stay false in the refused rows.
    const [cut, drop] = [new Event('cut', { cancelable: true }), new DragEvent('drop', { cancelable: true })];
    expect(input.cut(view, cut)).toBe(refusal !== undefined);
    expect(input.drop(view, drop, view.state.selection.content())).toBe(refusal !== undefined);
    expect([cut.defaultPrevented, drop.defaultPrevented]).toEqual([refusal !== undefined, refusal !== undefined]);
    // Stays undefined in rows without a refusal, so that no notice is looked for there.
    const notice = refusal && `Can't drag move list out of ${refusal}. Select entire ${refusal}.`;
    if (notice) expect(document.body.textContent).toContain(notice);
    view.destroy();
  },
);
