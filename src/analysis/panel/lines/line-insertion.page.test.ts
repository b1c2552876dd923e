/*
 * Checks in a real page how taps on the moves of an engine's line change the game. Each test
 * starts with a new panel on the same four plies. `analyse` walks to a position, starts a search
 * and supplies one line by hand; the test then taps a move by row and move number, both from 1,
 * and compares the text of the whole game.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { readGame } from '../../../chess/test-games.ts';
import { PanelDriver } from '../test-panel.ts';

const OPENING = '1. e4 e5 2. Nf3 Nc6';
let user: PanelDriver;

/** The engine gives a line at the position after so many plies. */
async function analyse(plies: number, line: string): Promise<void> {
  // The steps come before the search, so that the line belongs to the position reached: 2 plies
  // lead to White's second move.
  for (let ply = 0; ply < plies; ply++) user.list.forwardMove();
  user.tap('ov-eng-go-stop');
  user.engine(`info depth 20 score cp 31 pv ${line}`);
  // A tap finds its line only after the row has been drawn, so wait until the row shows depth 20.
  await expect.poll(() => user.rows[0]).toContain('D20');
}

beforeEach(async () => {
  localStorage.clear();
  user = await PanelDriver.open({ pgn: OPENING });
});
afterEach(() => user.close());

test('a tap takes a line into the game, up to the tapped move, and the search goes on', async () => {
  await analyse(2, 'b1c3 g8f6 f2f4');
  user.tapMove(1, 2);
  // The variation 2.Nc3 Nf6 already stands beside 2.Nf3, so the second tap finds the same moves
  // there and inserts nothing.
  user.tapMove(1, 2); // once too often
  expect(user.moves).toBe('1.e4 e5 2.Nf3 ( { +0.31 } 2.Nc3 Nf6 ) 2...Nc6');
  await Promise.resolve();
  expect([user.searches.length, user.arrows]).toEqual([1, 2]);
});

// Leading moves that equal the game's are dropped. Of `g1f3 b8c6` nothing remains; of `g1f3 g8f6
// f3e5` two moves remain, beside 2...Nc6; of `g1f3 b8c6 f1c4` only 3.Bc4 remains, which continues
// the game.
test.each([
  ['that it plays whole', 'g1f3 b8c6 f1c4', 2, '1.e4 e5 2.Nf3 Nc6'],
  ['that it leaves later', 'g1f3 g8f6 f3e5', 3, '1.e4 e5 2.Nf3 Nc6 ( { +0.31 } 2...Nf6 3.Nxe5 )'],
  ['that is longer', 'g1f3 b8c6 f1c4', 3, '1.e4 e5 2.Nf3 Nc6 { +0.31 } 3.Bc4'],
])('no move of the game is inserted beside itself: a line %s', async (_name, line, tapped, moves) => {
  await analyse(2, line);
  user.tapMove(1, tapped);
  expect(user.moves).toBe(moves);
});

test('at the end of the game the board goes to the tapped move', async () => {
  await analyse(4, 'f1b5 a7a6');
  user.tapMove(1, 1);
  expect(user.moves).toBe('1.e4 e5 2.Nf3 Nc6 { +0.31 } 3.Bb5');
  await expect.poll(() => user.searches.at(-1)?.fen).toBe(user.board.toFen());
  // This is the fifth rank with the bishop on b5 and the pawn on e5, so the board stands after
  // 3.Bb5.
  expect(user.board.toFen()).toContain('1B2p3');
});

test('a screen can refuse a line, or keep its score out', async () => {
  await analyse(2, 'b1c3 g8f6 f2f4');
  const heard: number[] = [];
  user.panel.on('clickInsertMove', ({ moveNum }) => void heard.push(moveNum));
  const refuse = () => false;
  user.panel.on('beforeClickToInsert', refuse);
  user.tapMove(1, 3);
  // The refusal has to go before the second tap, which must succeed. That tap is on the third
  // move, but `click-one-move` lets in only 2.Nc3, and `dontSetScore` keeps { +0.31 } out.
  user.panel.unsubscribe('beforeClickToInsert', refuse);
  user.panel.setAttribute('click-one-move', 'true');
  user.panel.on('beforeClickToInsert', ({ moveNum, options }) => {
    heard.push(moveNum);
    options.dontSetScore = true;
  });
  user.tapMove(1, 3);
  expect([user.moves, heard]).toEqual(['1.e4 e5 2.Nf3 ( 2.Nc3 ) 2...Nc6', [3, 1]]);
});

// The place is found by position, not by the moves that led there: 1.Nf3 e5 2.e4 gives the same
// position as 1.e4 e5 2.Nf3.
test.each([
  ['that reaches its position in another way gets it there', '1. Nf3 e5 2. e4', '1.Nf3 e5 2.e4 { +0.31 } 2...Nc6'],
  ['that never reaches its position stays as it is', '1. d4 d5', '1.d4 d5'],
])('a line of an earlier game: one %s', async (_name, pgn, moves) => {
  await analyse(3, 'b8c6');
  user.tap('ov-eng-lock-toggle');
  user.board.setFromGame(readGame(pgn));
  // The old row must go first, so that the D21 row is surely one drawn with the new game on the
  // board.
  await expect.poll(() => user.rows[0]).not.toContain('D20');
  user.engine('info depth 21 score cp 31 pv b8c6');
  await expect.poll(() => user.rows[0]).toContain('D21');
  user.tapMove(1, 1);
  expect(user.moves).toBe(moves);
});

test('after a tap on a line the space key plays the best move, and inserts nothing more', async () => {
  await analyse(2, 'b1c3 g8f6 f2f4');
  await userEvent.click(user.panel.querySelector('.ov-engine-line .ov-move') as Element);
  // Read after the click has inserted its move, so that any difference would come from the space
  // key.
  const { moves } = user;
  await userEvent.keyboard(' ');
  expect([user.moves, user.said.at(-1)]).toEqual([moves, 'stop']);
});
