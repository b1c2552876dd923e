/*
 * Plays whole annotation runs in a real page, with the test in the role of the engine. `annotate`
 * starts a run, and each `answer` completes the newest search, upon which the run judges a move
 * and asks about the next one or ends. The tests compare the searches and the text of the game.
 * Engine scores are the mover's, and so are the written comments, while `[%eval]` has White's
 * view.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { nextFrame } from '../../../foundation/page/test-frame.ts';
import { DialogElement } from '../../../ui/notices/dialog.ts';
import { PanelDriver } from '../test-panel.ts';

let user: PanelDriver;
const label = () => user.text('ov-eng-go-stop');

/** The engine's lines for the newest search, each with its score, and the end of that search. */
function answer(...lines: [score: string, pv: string][]): void {
  for (const [i, [score, pv]] of lines.entries()) user.engine(`info depth 12 multipv ${i + 1} score ${score} pv ${pv}`);
  // The run judges only when the search is over, so the lines alone would not move it on.
  user.engine(`bestmove ${lines[0]?.[1].split(' ')[0]}`);
}

beforeEach(async () => {
  localStorage.clear();
  user = await PanelDriver.open({ pgn: '1. e4 e5 2. Qh5 Nc6' });
});
afterEach(() => {
  user.close();
  DialogElement.closeAllOpen();
});

test('a run judges each move, and inserts a better line where too much was lost', async () => {
  await user.annotate({ maxLength: '2' });
  expect([label(), user.searches.at(-1)]).toMatchObject(['Stop', { cmd: 'bestmove', multipv: 5, movetime: 5 }]);
  answer(['cp 30', 'e2e4 e7e5'], ['cp 20', 'd2d4']);
  // The difference of 30 is not more than 100 * 0.3, so 1...c5 isn't inserted.
  answer(['cp -10', 'c7c5'], ['cp -40', 'e7e5']); // exactly the threshold
  expect(user.board.toFen()).toBe(user.searches.at(-1)?.fen);
  answer(['cp 40', 'g1f3 b8c6 f1b5'], ['cp 10', 'b1c3']);
  expect(user.searches.at(-1)).toMatchObject({ multipv: 1, searchmoves: ['d1h5'] }); // it was not among the lines
  // This score joins the lines of the first search: 40 against -5 is a loss of 45, so 2.Nf3 goes
  // in, cut to two half-moves.
  answer(['cp -5', 'd1h5 b8c6']);
  answer(['mate 3', 'b8c6']);
  expect([label(), user.said.at(-1)]).toEqual(['Go', 'stop']);
  // Shortens each `[%eval]` of depth 12 that a space follows, so the last one stays whole. Black's
  // -10 appears as 10, and Black's mate in 3 as -3.
  expect(user.moves.replace(/{ ?\[%eval (.*?),12] ?} /g, '($1) ')).toBe(
    '1.e4 (30) e5 (10) { -0.05 } 2.Qh5 (40) ( { +0.40 } 2.Nf3 Nc6 ) 2...Nc6 {[%eval mate -3,12]}',
  );
});

test('only the chosen side is judged, each of its moves gets its score, and the limits are those of the dialog', async () => {
  // Puts the list at its end, from where a run has to go back to the first move.
  user.list.jumpToEnd();
  user.list.forwardMove();
  // A time of three parts is invalid and left out, so only the depth limits the search. '0,5' is
  // half a pawn.
  const limits = { depth: '14', time: '1:2:3', outputThreshold: '0,5' };
  await user.annotate({ ...limits, movesToEval: 'black', evalEveryMove: 'On' });
  expect(user.searches.at(-1)).toMatchObject({ depth: 14, fen: expect.stringContaining(' b ') });
  expect(user.searches.at(-1)).not.toHaveProperty('movetime');
  // The loss of 45 is below the threshold of 50; the score is written only because every move gets
  // one.
  answer(['cp -10', 'c7c5'], ['cp -55', 'e7e5']);
  // A missed mate counts whatever the threshold, so 2...g6 goes in although the played move has
  // +9.00.
  answer(['mate 2', 'g7g6'], ['cp 900', 'b8c6']);
  expect([label(), user.searches.length]).toEqual(['Go', 2]);
  expect(user.moves.replace(/{ ?\[%eval .*?] ?} ?/g, '')).toBe(
    '1.e4 { -0.55 } 1...e5 2.Qh5 { +9.00 } 2...Nc6 ( { Mate 2 } 2...g6 )',
  );
});

test('a run goes on while the player is in another view', async () => {
  await user.annotate();
  // A hidden board has no width, which makes the run move it along without sounds and animations.
  user.panel.style.display = 'none';
  await nextFrame();
  await nextFrame(); // by now the panel knows
  answer(['cp 30', 'e2e4']);
  expect([label(), user.searches.length]).toEqual(['Stop', 2]);
});

test('a run leaves a player alone who looks at another move, and ends with its game', async () => {
  await user.annotate();
  user.list.jumpToEnd();
  const { board } = user;
  const fen = board.toFen();
  // The run asks about the next move, but the board stays, because it only follows from the move
  // just judged.
  answer(['cp 30', 'e2e4']);
  expect([board.toFen(), user.searches.length]).toEqual([fen, 2]);
  board.initFromFen(fen);
  await expect.poll(label).toBe('Go');
  // A late answer for the old game must neither write a score nor start a search.
  answer(['cp 500', 'c7c5'], ['cp 0', 'e7e5']);
  expect([user.moves, user.searches.length]).toEqual(['', 2]);
  await user.annotate();
  expect([label(), document.querySelector('ov-snackbar')?.textContent]).toEqual([
    ...['Go', expect.stringContaining('There are no moves to annotate.')],
  ]);
});

test('a second run replaces the scores of the first, also in a saved game, and leaves what others have said', async () => {
  // This isn't the text of a score, so no run may remove it.
  user.list.moveList.getFirstMove().addPreComment('Mine');
  const runs = [
    ['cp 40', 'g1f3 b8c6'],
    ['mate 5', 'g1f3 d7d6'],
    ['cp 45', 'g1f3 d7d6'],
    ['cp 50', 'g1f3 d7d6'],
  ] as const;
  // The first round inserts 2.Nf3 Nc6. Later rounds find 2.Nf3 there and replace only its score,
  // so 2...Nc6 stays although their lines continue with d7d6.
  for (const [i, [score, pv]] of runs.entries()) {
    // A saved game has the score of a move after the previous move, so the last round checks that
    // it is found there too.
    if (i === 3) {
      const pgn = user.moves;
      user.close();
      user = await PanelDriver.open({ pgn });
    }
    // A run begins at the current move, and the previous run has moved the board along.
    user.list.jumpToBeginning();
    await user.annotate({ maxLength: '2', movesToEval: 'white', evalEveryMove: 'On' });
    answer(['cp 30', 'e2e4 e7e5']);
    answer([score, pv], ['cp -20', 'd1h5']);
  }
  expect(user.moves.replace(/{ ?\[%eval .*?] ?} ?/g, '').replace(/ {2,}/g, ' ')).toBe(
    '{ Mine } { +0.30 } 1.e4 e5 { -0.20 } 2.Qh5 ( { +0.50 } 2.Nf3 Nc6 ) 2...Nc6',
  );
});
