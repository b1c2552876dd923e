/*
 * Edits games through the move list and the board, and compares what the page shows, what the PGN
 * says and which events were fired. Random edits are checked against a list drawn from scratch;
 * the other tests aim at single cases: lines that are drawn late, insertion by position, an
 * imported analysis, copying, and the share dialog. A cursor in these tests is the move to be made
 * next, so the board shows the position before it and the mark sits on the move before it.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Move } from '../../chess/move.ts';
import { MoveList } from '../../chess/move-list.ts';
import { allNodes, movesOf } from '../../chess/move-list-search.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import type { EvalNag } from '../../chess/quality/eval-nags.ts';
import { type Dice, findMove, oneOf, plainPgn, readGame, readMoves, seeded } from '../../chess/test-games.ts';
import { htmlToFragment } from '../../foundation/markup.ts';
import { loadMarkdown } from '../markdown/comment-text.ts';
import { BoardDriver } from '../test-board.ts';
import { MoveListDisplay } from './move-list.ts';
import { MoveListRenderer } from './move-list-renderer.ts';

// Awaited before any test, as comments are drawn differently until the parser is there, and the
// list and the fresh drawing must be compared in the same state.
await loadMarkdown();

/**
 * Has a variation ahead of the first move, one within another, two for the same move and one at
 * the very end, so that the random edits meet them all.
 */
const GAME = '(1. d4 d5) 1. e4 e5 (1... c5 2. Nf3 (2. c3 d5) d6) (1... e6) 2. Nf3 Nc6 3. Bb5 (3. Bc4) {over} *';

/** Every element with its classes and its own text, but for what only a list on the page knows. */
function outline(root: ParentNode): string[] {
  return Array.from(root.querySelectorAll(':not(.ov-move-list-result *)'), (node) => {
    const classes = [...node.classList].filter((name) => !/current-move|unfolded/.test(name));
    // Text is taken from elements without children, or a change deep in a line would show up again
    // in everything around it.
    return `${classes.sort()} ${node.getAttribute('data-move-id')} ${node.childElementCount ? '' : node.textContent}`;
  });
}

/** Up to three legal moves from the position before a node. */
function randomLine(node: Move, dice: Dice): Move {
  const line = new MoveList(node.toFen());
  for (let left = 1 + dice(3); left > 0; left--) {
    const moves = line.getCurrentMove().getBoardState()?.getCandidateMoves() ?? [];
    if (moves.length) line.playMove(oneOf(moves, dice));
  }
  // If the position has no legal moves, the list stays empty and this is its end node, which is
  // why `play` looks at `atEnd` first.
  return line.getFirstMove();
}

test.each([1, 2, 3, 4])('random edits leave the page as a fresh drawing and the board at the cursor (%i)', (seed) => {
  const { list, board } = BoardDriver.withGame(GAME, { folding: String(seed > 2) });
  const { moveList } = list;
  const dice = seeded(seed);
  const play = () => {
    const move = randomLine(moveList.getCurrentMove(), dice);
    if (!move.atEnd) board.playMove(move.clone(), { fromInteraction: true, addDuplicateAsVariation: !dice(4) });
  };
  const insert = (node: Move) => {
    // The last argument limits how many moves go in: -1 takes the whole line, 2 its first two
    // moves.
    list.insertMoveSequenceAtMove(randomLine(node, dice), node, oneOf([-1, 2], dice));
    // Moves inserted at the end of a line where the cursor stands don't come through the board, so
    // it is set by hand; the check below wants both at one position.
    if (node === moveList.getCurrentMove() && node.atEnd) board.setToCurrentMove();
  };
  const annotate = (node: Move) => {
    node[dice(2) ? 'setPreCommentArray' : 'setPostCommentArray'](oneOf([[], ['a *word*']], dice));
    node.setNags([oneOf([1, 2, 14], dice)]);
    list.refreshMoveNode(node);
  };
  const edits: ((node: Move) => void)[] = [
    play,
    insert,
    insert,
    annotate,
    (node) => list.promoteVariation(node),
    (node) => list.deleteLineToEnd(node),
    (node) => list.gotoMoveId(node.id, true),
    () => list.makeNullMove(),
    () => list.backMove(),
    () => list.variationDown(),
    () => list.variationUp(),
  ];
  for (let step = 0; step < 200; step++) {
    const edit = oneOf(edits, dice);
    const nodes = allNodes(moveList.getListStart());
    edit(oneOf(nodes, dice));
    const fresh = htmlToFragment(new MoveListRenderer(list.getOptions()).getMoveListAsHtml(moveList));
    // The edit's source goes into the message, so a failure names the step and what it did.
    const where = `step ${step}: ${edit}`;
    // A comment on an empty game stays below the moves that are added to it.
    const moves = (root: ParentNode) => outline(root).join('\n').split('ov-move-list-empty-list-comment')[0];
    expect(moves(list.getContainer()), where).toBe(moves(fresh));
    const cursor = moveList.getCurrentMove();
    expect(board.toFen(), where).toBe(cursor.toFen());
    const marked = [...list.querySelectorAll('.ov-current-move')].map((node) => node.parentElement?.dataset.moveId);
    // With the cursor on the first move nothing has been played yet, and no move may be marked.
    expect(marked, where).toEqual(cursor.prev && !cursor.prev.atStart ? [String(cursor.prev.id)] : []);
  }
});

// From the position before c5, both e5 and e6 already exist, one as the main line and one as a
// sister variation. Playing them has to follow those lines, so the text stays as it was and no
// change is reported.
test('a known line that is played from its sister variation is not drawn twice', () => {
  const { list, board } = BoardDriver.withGame('1. e4 e5 (1... c5) (1... e6 2. d4) 2. Nf3 *');
  const drawn = list.textContent;
  const changed = vi.fn();
  list.on('moveListChanged', changed);
  for (const reply of ['e7e5', 'e7e6']) {
    list.gotoMoveId(findMove(list.moveList, 'c5').id);
    list.backMove();
    board.playMove(Move.createFromLalg(reply), { fromInteraction: true });
  }
  expect([list.textContent, changed.mock.calls.length]).toEqual([drawn, 0]);
});

test('a line that waits to be drawn can be changed, and is then drawn once', () => {
  const { list } = BoardDriver.withGame(`1. e4 ${'(1. c4 c5 2. g3 g6) '.repeat(500)} e5 *`);
  // With 500 variations the later ones wait to be drawn. The line is changed while it waits, and
  // going to it then draws it, with the new moves in it once.
  const reply = list.moveList.getFirstMove().variations?.[300]?.next as Move;
  const line = () => list.querySelector('.ov-current-move')?.closest('.ov-variation-holder')?.textContent;
  list.insertMoveSequenceAtMove(readMoves('1... e5 2. d3', { startFen: reply.toFen() }).getFirstMove(), reply);
  list.gotoMoveId(reply.id);
  expect(line()?.match(/e5/g)).toHaveLength(2); // in its handle, too
  list.promoteVariation(reply.variations?.[0]);
  // The promotion makes e5 the main reply and c5 a variation of it, so the nearest holder around
  // the marked move now has nothing but c5 and what follows.
  expect(line()).toMatch(/^ \( +1\.\.\.c5 +2\.g3 +g6 +\) $/);
});

test('a move gets its number when a comment comes to the one before it, which still waits to be drawn', () => {
  const { list } = BoardDriver.withGame(
    `1. e4 ${'(1. c4) '.repeat(99)} (1. d4 d5 ${'Nf3 Nf6 Ng1 Ng8 '.repeat(150)}) *`,
  );
  // Index 501 is the 502nd move of the line, so Black's 251st. Black's move normally goes without
  // a number; the comment after White's move is what calls for "251...".
  const reply = movesOf(list.moveList.getFirstMove().variations?.at(-1) as Move)[501] as Move;
  const before = reply.prev as Move;
  list.gotoMoveId(reply.id, true);
  before.setPostCommentArray(['a']);
  list.refreshMoveNode(before);
  // Makes sure that the case is really met: the commented move isn't on the page, though the reply
  // after it is.
  expect(list.querySelector(`[data-move-id="${before.id}"]`)).toBeNull();
  expect(list.querySelector('.ov-current-move .ov-move-number')?.textContent).toBe(' 251...');
});

test('a line goes where its position stands, and never to a move that was deleted', () => {
  const { list } = BoardDriver.withGame('1. Nf3 Nf6 2. Ng1 (2. e4) *');
  const changed = vi.fn();
  list.on('moveListChanged', changed);
  const [deleted, back] = ['e4', 'Ng1'].map((san) => findMove(list.moveList, san)) as [Move, Move];
  const line = readMoves('2. d4! {mine} d5 3. c4', { startFen: back.toFen() }).getFirstMove();
  list.deleteLineToEnd(deleted);
  // Of the three insertions the last alone succeeds: the first names a deleted move, the second a
  // position with other castling rights. The limit of 2 cuts off c4. Together with the deletion
  // that makes two change events.
  list.insertMoveSequenceAtIndex(line, deleted.id);
  list.insertMoveSequenceAtPosition(line, back.toFen().replace('KQkq', 'Kkq'));
  list.insertMoveSequenceAtPosition(line, back.toFen(), 2);
  expect(plainPgn(list.moveList)).toBe('1.Nf3 Nf6 2.Ng1 ( 2.d4 $1 { mine } 2...d5 )');
  expect(changed).toHaveBeenCalledTimes(2);
});

test('an analysis is written into the game once, in glyphs, comments and lines', () => {
  const { list } = BoardDriver.withGame('1. e4? f6 2. d4 g5 3. a3 *');
  const verdict = (score: number, pv: string, isMate = false) => ({ isMate, score, pv: pv.split(' ') });
  const [e4, f6, d4, g5, a3] = allNodes(list.moveList.getFirstMove()) as [Move, Move, Move, Move, Move];
  e4.eval = { ...verdict(30, 'e2e4 e7e5'), bestEval: verdict(30, 'e2e4 e7e5') };
  // Scores are from the side that moves, the text from White's: Black's -30 and -120 become "+0.30
  // → +1.20". For e4 both verdicts are equal, so no change is written.
  f6.eval = { ...verdict(-120, 'f7f6'), bestEval: verdict(-30, 'e7e5 g1f3') };
  // The best line can't be read as moves, so no variation is added, but the comment and the change
  // from +1.50 to mate still are.
  g5.eval = { ...verdict(-1, 'g7g5', true), bestEval: verdict(-150, 'nonsense') };
  d4.eval = { ...verdict(150, 'd2d4'), bestEval: verdict(150, 'd2d4') };
  a3.eval = verdict(200, 'a2a3 e7e6');
  const marks: EvalNag[] = [
    { nag: 1, text: 'Good move', lineLabel: 'Best line' },
    { nag: 2, text: 'Mistake' },
    { nag: 7, text: 'Only move', noLine: true },
    { nag: 4, text: 'Blunder' },
    { nag: 0 },
  ];
  const changed = vi.fn();
  list.on('moveListChanged', changed);
  // The second run must neither repeat the comments and lines nor fire another event.
  for (const _ of [1, 2]) list.annotateGameFromEvals(new PgnParser({ parseLalg: true }), marks);
  expect(list.moveList.toPGN().replace(/\s+/g, ' ')).toBe(
    '1.e4 $1 { Good move } ( { Best line } 1.e4 e5 ) 1...f6 $2 { Mistake +0.30 → +1.20 } ( { Better is } 1...e5 2.Nf3 ) ' +
      '2.d4 $7 { Only move } 2...g5 $4 { Blunder +1.50 → mate 1 } 3.a3 ( { Game could have continued } 3.a3 e6 )',
  );
  // One mistake is left, f6: the "?" that e4 had in the game is replaced, and its class goes with
  // it.
  expect([changed.mock.calls.length, list.querySelectorAll('.ov-move.ov-nag-mistake').length]).toEqual([1, 1]);
});

test('moves are copied with their position, and with the side that begins', () => {
  const { list } = BoardDriver.withGame('1. e4 e5 {[%cal Gg1f3]} (1... c5) 2. Nf3 Nc6 *');
  const [e5, last] = [findMove(list.moveList, 'e5'), list.moveList.getLastMove()];
  // The second move is where copying stops and isn't copied itself, so Nc6 is missing. `flip` is
  // "true" because Black begins and stands at the top of an unturned board.
  expect(list.copyMovesToPGN(e5, last)).toEqual({
    moveListPGN: '1...e5 {[%cal Gg1f3]} 2.Nf3 ',
    fen: e5.toFen(),
    flip: 'true',
  });
  expect(list.copyMovesFromHtml(list.innerHTML)).toMatchObject({
    moveListPGN: expect.stringMatching(/c5.*Nc6$/),
    flip: 'false',
  });
  expect([list.copyMovesFromHtml('<p>'), list.copyMovesToPGN(list.moveList.getMainEnd())]).toEqual([{}, {}]);
});

test('the text of a game starts from the position that the list has now', () => {
  const { list, board } = BoardDriver.withGame('[Result "?"] [FEN "8/8/8/8/8/8/8/K1k5 b - - 0 1"] 1... Kd2 *');
  board.initFromFen(new MoveList().fen);
  board.playMove(Move.createFromLalg('e2e4'));
  // The tags end with the result, so the old FEN is gone: the game now begins from the usual
  // position.
  expect(list.toPGN()).toMatch(/\[Result "\?"\]\n\n1\.e4 \*$/);
});

test('the dialog shares what its switches leave of the game, without a hidden move', async () => {
  const { list } = BoardDriver.withGame('*');
  list.setFromGame(
    readGame('[White "A"] 1. e4 {fine [%clk 0:01:00] [%csl Ge4] [%eval 0.17]} e5 {[%eval #-3]} 2. Nf3 *'),
    true,
  );
  list.moveList.getLastMove().obscure = true;
  // Sharing fails here on purpose: the dialog has to catch the rejection, as an unhandled one
  // would fail the test run.
  const share = vi.fn().mockRejectedValue(new Error('closed'));
  MoveListDisplay.nativeShare = { share };
  list.showPGN();
  const moves = () =>
    document.querySelector<HTMLTextAreaElement>('.ov-show-pgn-dialog textarea')?.value.split('\n').at(-1);
  await expect.poll(moves).toMatch(/fine.*%clk.*\[%eval 0\.17\].*%csl.*e5 \{\[%eval #-3\]\} +\*$/);
  const area = document.querySelector('.ov-show-pgn-dialog textarea') as HTMLTextAreaElement;
  await userEvent.click(page.getByText('Comments'));
  // Without comments the text, the evaluations and the coloured squares go, but the clock stays
  // until its own switch is turned off. Nf3 is hidden and missing throughout.
  expect(moves()).toMatch(/^1\.e4 \{\[%clk 00:01:00\]\} 1\.\.\.e5 +\*$/);
  await userEvent.click(page.getByText('Move times'));
  expect(moves()).toMatch(/^1\.e4 1\.\.\.e5 +\*$/);
  await userEvent.click(page.getByText('Share', { exact: true }));
  expect(share.mock.calls).toEqual([
    [{ title: expect.stringMatching(/^ov-A-/), text: area.value, dialogTitle: 'Share PGN' }],
  ]);
});
