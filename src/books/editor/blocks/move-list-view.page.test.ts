/*
 * Runs the editor in a browser with lists of moves beside a board, and checks that the text of the
 * document and the board follow one another. openGame builds a small book, selects the moves of
 * the first game and waits until their board takes the keys. The tests then tap squares, press
 * keys or dispatch transactions as a co-author would, and compare the PGN in the document with the
 * list or the board. They share one page element, which openGame fills anew, so a test calls it
 * before it looks for anything on the page.
 */
import { gapCursor } from 'prosemirror-gapcursor';
import { undo } from 'prosemirror-history';
import { EditorState, NodeSelection, type Transaction } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../../styles/app.css';
import '../../../board/annotation/annotation-panel.ts';
import { ActiveBoardKeys } from '../../../board/input/active-board-keys.ts';
import { BoardFinger } from '../../../board/test-board.ts';
import type { ChessBoard } from '../../../board/view/chess-board.ts';
import { fill, html } from '../../../foundation/markup.ts';
import { bookSchema, makeBareNode, makeBlock, makeNode, makeText } from '../../document/book-schema.ts';
import { BookMoveList } from '../../moves/book-move-list.ts';
import { insertItems } from '../insert/insert-menu.ts';
import { pasteAsCopied } from '../insert/paste-as-copied.ts';
import { readInput } from '../together/prosemirror-internals.ts';
import { UndoGuardPlugin } from '../together/undo-guard.ts';
import { undoHistory } from '../together/undo-history.ts';
import { undoKeys } from '../undo-keys.ts';
import { blockKeys } from './block-keys.ts';
import { enterMoves, MoveListPlugin } from './move-list-view.ts';
import { keepWhole } from './whole-blocks.ts';

const page = document.body.appendChild(document.createElement('main'));
const text = (value: string) => makeText(bookSchema, value);

/** Opens a book with one game or several, and selects the moves of the first. `finger` uses the board beside it. */
async function openGame(pgn: string, ...others: string[]) {
  fill(page, html`<div class="ov-editor-right-container"><div id="side"></div></div><div id="text"></div>`);
  BookMoveList.setupBoardViewer({}, document.querySelector('#side') as Element, 'editor');
  const moves = makeNode(bookSchema, 'move_list', { 'data-type': 'game' }, text(pgn));
  const title = makeBareNode(bookSchema, 'chapter_title', text('One'));
  const game = makeNode(bookSchema, 'chess_game', { gtm: true }, makeBareNode(bookSchema, 'move_list_block', moves));
  const games = [game, ...others.map((other) => makeBlock(bookSchema, 'chess_game', null, '', other))];
  const chapter = makeBareNode(bookSchema, 'chapter', title, ...games);
  const doc = makeBareNode(bookSchema, 'doc', makeBareNode(bookSchema, 'book', chapter));
  const view: EditorView = new EditorView(document.querySelector('#text'), {
    state: EditorState.create({
      doc,
      plugins: [
        MoveListPlugin,
        pasteAsCopied(),
        UndoGuardPlugin,
        ...blockKeys(bookSchema),
        // Draws the cursor between two blocks. Otherwise Chromium moves it to the start of the text when a test presses a key.
        gapCursor(),
        undoHistory(),
        undoKeys,
      ],
    }),
    // What keepWhole returns is applied. If it returns nothing, the state stays as it was. The
    // changes that the tests dispatch for a co-author take this way too.
    dispatchTransaction(transaction) {
      const change = keepWhole(view, transaction);
      if (change) view.updateState(view.state.apply(change));
    },
  });
  let place = 0;
  // Finds the list by identity, as the document holds the very node built above. With the title
  // "One" it is at 9: book, chapter and title open at 0, 1 and 2, the title ends at 7, and the
  // game and its block open at 7 and 8. So place - 2 is the game, and place + 1 is the first
  // character of the PGN.
  doc.descendants((node, at) => {
    if (node === moves) place = at;
  });
  enterMoves(view, place, 'end');
  const board = document.querySelector<ChessBoard>('#side chess-board') as ChessBoard;
  // The list loads lazily, so the board has no moves yet when enterMoves returns.
  await expect.poll(() => board.moveList).toBeDefined();
  await expect.poll(() => ActiveBoardKeys.getActiveBoard() === board).toBe(true); // it takes the keys a turn later
  // Reads the document and not the board. The moves are on the last line, as tags may stand above
  // them. The place is that of the opening, so this fits as long as nothing before the list grows
  // or shrinks.
  const pgnOf = () => view.state.doc.nodeAt(place)?.textContent.split('\n').at(-1);
  return { view, place, finger: new BoardFinger(board), pgnOf };
}

test('a move that is taken back makes room for another one', async () => {
  const { view, finger, pgnOf } = await openGame('1.e4 e5 *');
  finger.tap('g1');
  finger.tap('f3');
  expect(pgnOf()).toBe('1.e4 e5 2.Nf3 *');
  undo(view.state, view.dispatch);
  expect(pgnOf()).toBe('1.e4 e5 *');
  // The undo has refilled the list from the shorter text. Had 2.Nf3 stayed on the board, 2.Nc3
  // would become a variation in parentheses instead of the main move.
  finger.tap('b1');
  finger.tap('c3');
  expect(pgnOf()).toBe('1.e4 e5 2.Nc3 *');
});

test('Enter in the moves leads on to the text behind them', async () => {
  const { view } = await openGame('1.e4 e5 *');
  expect(document.activeElement).toMatchObject({ role: 'group', ariaLabel: 'Moves' });
  await userEvent.keyboard('{Enter}');
  expect(document.activeElement).toBe(view.dom);
  // The game is the last block of its chapter, with no text after it. The selection therefore
  // stands between blocks, directly behind the game.
  expect(view.state.selection.$from.nodeBefore?.type.name).toBe('chess_game');
});

test('a line that a key has deleted comes back, and the board stays where it is', async () => {
  const { finger, pgnOf } = await openGame('1.e4 e5 2.Nf3 Nc6 3.Bb5 *');
  // The board begins at the last move, 3.Bb5. Three steps back lead over Nc6 and Nf3 to e5, and
  // "d" deletes that move with all that follows it.
  for (const key of ['ArrowLeft', 'ArrowLeft', 'ArrowLeft', 'd']) await userEvent.keyboard(`{${key}}`);
  expect(pgnOf()).toBe('1.e4 *');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(pgnOf()).toBe('1.e4 e5 2.Nf3 Nc6 3.Bb5 *');
  // After 1.e4 this is a second answer beside e5, hence the parentheses. If the undo had moved the
  // board to the end, the knight on c6 would block the pawn.
  finger.tap('c7');
  finger.tap('c5');
  expect(pgnOf()).toContain('1.e4 e5 ( 1...c5 )');
});

test('the settings of a game show at once, without a step of its board', async () => {
  const { view, place, finger, pgnOf } = await openGame('1.e4 e5 *');
  // The settings changed here belong to the game, which opens two places before its list.
  const block = place - 2;
  const list = document.querySelector('book-move-list');
  expect(list?.textContent).toContain('Play');
  const { tr } = view.state;
  tr.setNodeAttribute(block, 'gtm', false).setNodeAttribute(block, 'data-colouronbottom', 'b');
  // The words go in directly before "e5", five characters into the PGN. Changing attributes
  // doesn't shift any places, so the one found at the opening still holds.
  view.dispatch(tr.insertText('{ a co-author } ', place + 1 + '1.e4 '.length));
  expect(document.querySelector('book-move-list')?.textContent).not.toContain('Play');
  expect(finger.board.isFlipped()).toBe(true);
  // Continuing with 2.Nf3 shows that the board still stands at e5, although the text before that
  // move has changed.
  finger.tap('g1');
  finger.tap('f3');
  expect(pgnOf()).toBe('1.e4 { a co-author } 1...e5 2.Nf3 *');
});

test('the last words of a comment go to their move also when a finger gives another game the board', async () => {
  const { pgnOf } = await openGame('1.e4 *', '1.d4 *');
  // The second list on the page belongs to the other game. It is undefined until that game has
  // drawn its moves.
  const findMoves = () => document.querySelectorAll('#text move-list')[1];
  await expect.poll(() => findMoves()).toBeDefined();
  await userEvent.click(document.querySelector('annotation-panel textarea') as Element);
  await userEvent.keyboard('good');
  findMoves()?.dispatchEvent(new Event('tap', { bubbles: true }));
  // There is no polling here: dispatchEvent returns after its listeners have run, and by then the
  // comment must be in the first game.
  expect(pgnOf()).toBe('1.e4 { good } *');
});

test('moves of another editor are shown, and a text that is no game leaves the last ones', async () => {
  const { view, place, pgnOf } = await openGame('1.e4 e5 *');
  const list = document.querySelector('book-move-list') as BookMoveList;
  const write = (pgn: string) => {
    const { tr, doc } = view.state;
    // Replaces the whole content of the list. The node's size counts its opening and closing, so
    // the content runs from place + 1 to one before the end.
    view.dispatch(tr.replaceWith(place + 1, place + (doc.nodeAt(place)?.nodeSize ?? 0) - 1, text(pgn)));
  };
  write('1.e4 e5 2.Nf3 *');
  expect([list.toPGN().split('\n').at(-1), pgnOf()]).toEqual(['1.e4 e5 2.Nf3 *', '1.e4 e5 2.Nf3 *']);
  // The parser finds no game in this text. The document keeps it all the same, while the list goes
  // on showing 2.Nf3 and gets a CSS class that marks the difference.
  write('1.e4 Qh5 ( *');
  expect([list.toPGN().split('\n').at(-1), pgnOf()]).toEqual(['1.e4 e5 2.Nf3 *', '1.e4 Qh5 ( *']);
  expect(list.classList).toContain('ov-unreadable-moves');
});

test('whoever writes about a move or is about to play goes on where he is when a co-author changes the game', async () => {
  const { view, place, finger, pgnOf } = await openGame('1.e4 e5 2.Nc3 *');
  // Inserts words before the first place where the given text occurs, without touching the
  // selection, as a change from elsewhere would.
  const coauthor = (before: string, words: string) => {
    const at = place + 1 + (view.state.doc.nodeAt(place)?.textContent.indexOf(before) ?? 0);
    view.dispatch(view.state.tr.insertText(words, at));
  };
  const field = document.querySelector('annotation-panel textarea') as HTMLTextAreaElement;
  await userEvent.click(field);
  await userEvent.keyboard('god');
  // Puts the cursor between "go" and "d". The next "o" makes "good" and leaves the cursor at 3,
  // provided that the co-author's change neither refills the field nor takes its focus.
  field.setSelectionRange(2, 2);
  coauthor('e5', '{ solid } ');
  await userEvent.keyboard('o');
  expect([document.activeElement, field.value, field.selectionStart]).toEqual([field, 'good', 3]);
  // Typed words reach the document with a delay, so this has to poll.
  await expect.poll(() => pgnOf()).toBe('1.e4 { solid } 1...e5 2.Nc3 { good } *');
  coauthor('good', 'very ');
  await userEvent.keyboard('!');
  // The five characters of "very " are inserted before the cursor, which moves from 3 to 8. The
  // "!" therefore still lands between "goo" and "d".
  await expect.poll(() => pgnOf()).toContain('{ very goo!d }');

  // Half a move: the knight is chosen, but has no target yet. The co-author then turns 2.Nc3 into
  // a variation in two steps, with the parenthesis open in between. The tap on f6 must still
  // complete the move, and behind 2.Nc3.
  finger.tap('g8');
  coauthor('2.Nc3', '2.Nf3 ( ');
  coauthor('*', ') ');
  finger.tap('f6');
  expect(pgnOf()).toContain('2.Nf3 ( 2.Nc3 { very goo!d } 2...Nf6 )');
});

test('the board stays at its move when a co-author adds the same line above and below the game', async () => {
  const { view, place, finger } = await openGame('1.e4 e5 *');
  const position = finger.board.toFen();
  const addLine = (tr: Transaction, at: number) => tr.insert(at, makeBareNode(bookSchema, 'paragraph', text('-')));
  // Two places before the end of the document, past the closings of book and chapter, is the end
  // of the chapter's content.
  const endOf = ({ doc }: Transaction) => doc.content.size - 2;
  view.dispatch(addLine(view.state.tr, endOf(view.state.tr)));
  const { tr } = view.state;
  // The library takes the old line for the one above, and draws the game between them anew.
  view.dispatch(addLine(addLine(tr, endOf(tr)), place - 2));
  expect(finger.board.toFen()).toBe(position);
});

test('news from the service leave the cursor where a tap has just put it', async () => {
  const { view, place } = await openGame('1.e4 e5 *');
  view.focus();
  // Moves the cursor like a tap. The browser tells the editor only some frames later.
  getSelection()?.collapse(document.querySelector('.chaptertitle')?.firstChild ?? null, 1);
  // Brings the new cursor into the editor's state before the change arrives. Otherwise the state
  // would still have the game selected, and the update could put that selection back.
  readInput(view);
  // Seven characters into the PGN, directly behind "e5".
  view.dispatch(view.state.tr.insertText(' 2.Nf3', place + 8));
  expect(view.state.selection.$from.parent.type.name).toBe('chapter_title');
  expect(getSelection()?.anchorNode?.textContent).toBe('One');
});

test('what is typed when a game is selected stands in a paragraph of its own', async () => {
  const { view, place } = await openGame('1.e4 *');
  // Selects the whole game, whereas openGame has selected the list inside it. Typing over a
  // selected node would normally replace it.
  view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, place - 2)));
  view.focus();
  await userEvent.keyboard('a');
  expect(view.state.doc.toString()).toContain('chess_game(move_list_block(move_list("1.e4 *"))), paragraph("a")');
});

test('what comes from the menu stands behind the moves that are chosen, and not in their place', async () => {
  const { view } = await openGame('1.e4 *');
  const items = insertItems(bookSchema, { getBookSettings: () => ({}) });
  const item = items.find(({ spec }) => spec.label === 'Chess problem Group');
  // The list of moves is still selected from openGame, so an item that replaced the selection
  // would remove it.
  item?.spec.run(view.state, view.dispatch, view, new Event('click'));
  expect(view.state.doc.toString()).toContain('chess_game(move_list_block(move_list("1.e4 *"))), chess_problem_group');
});

test('a title that three taps have chosen is written anew, and the moves below it stay', async () => {
  const { view } = await openGame('1.e4 *', '1.d4 *');
  // The first game was built without a title, so both selectors find parts of the second one.
  const [title, moves] = ['.gametitle', '.gametitle + .movelistblock'].map((name) => view.dom.querySelector(name));
  view.focus();
  // Imitates the range of a triple click, which starts in the title and ends at the very start of
  // the next block. The editor learns of it later, hence the poll before typing.
  getSelection()?.setBaseAndExtent(title as Element, 0, moves as Element, 0);
  await expect.poll(() => view.state.selection.$from.parent.type.name).toBe('game_title');
  await userEvent.keyboard('A');
  await expect.poll(() => String(view.state.doc)).toContain('game_title("A"), move_list_block(move_list("1.d4 *"))');
});

test('a game that is copied keeps its settings', async () => {
  const { view } = await openGame('1.e4 e5 *');
  const { doc, tr } = view.state;
  // Place 3 is inside the chapter title, which ends at 6, so the game opens at 7. The pasted game
  // must come back at the same place.
  const title = doc.resolve(3).end();
  view.dispatch(tr.setSelection(NodeSelection.create(doc, title + 1)));
  const { dom } = view.serializeForClipboard(view.state.selection.content());
  view.dispatch(view.state.tr.deleteSelection());
  view.pasteHTML(dom.innerHTML);
  expect(view.state.doc.nodeAt(title + 1)?.attrs.gtm).toBe(true);
});

test('the editor hears of what is cut, pasted and dropped on moves, and of no other keys and taps there', async () => {
  const { view } = await openGame('1.e4 e5 *');
  // Returning true tells ProseMirror that the event is handled, so nothing is really cut, pasted
  // or dropped.
  const heard = vi.fn(() => true);
  view.setProps({ handleDOMEvents: { cut: heard, paste: heard, drop: heard, keydown: heard, mousedown: heard } });
  const list = document.querySelector('book-move-list');
  for (const type of ['keydown', 'cut', 'paste', 'mousedown', 'drop']) {
    list?.dispatchEvent(new Event(type, { bubbles: true }));
  }
  expect(heard.mock.calls.map(([, event]: unknown[]) => (event as Event).type)).toEqual(['cut', 'paste', 'drop']);
});
