/*
 * Plays short games at a test table and checks what happens around their end: notices, dialogs,
 * ratings, the log, rematch, analysis, and moves that come late or are added afterwards. The tests
 * act for both the user and the service. They change the room's game or its record and then call
 * tellState() to pass the new state to the table, so the order of changes and calls decides what
 * the board learns and when.
 */
import '../../board/annotation/annotation-panel.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Move } from '../../chess/move.ts';
import { BLACK } from '../../chess/piece.ts';
import { isSolving } from '../../problems/notices/solving-state.ts';
import { dialogsInSight } from '../../shell/views/dialogs-in-sight.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { TestTable } from '../test-table.ts';

const tap = (element: Element | null) => element?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));

/** A rated game, won by Ann with White after one move. */
function winGame({ minutesAgo = 0, hidesRatings = false } = {}) {
  const table = new TestTable();
  const room = table.sitDown();
  const { record } = room.game;
  record.rated = true;
  room.tellState();
  // Set while the game still runs, because the notice is composed when the end becomes known.
  table.board.setHideRatings(hidesRatings);
  room.move('e2e4');
  room.game.resign('black');
  record.ratingDelta = { white: 8, black: -8 };
  // The record counts in seconds, Date.now() in milliseconds. With minutesAgo 3, the game ended
  // 180 seconds ago.
  record.finishTime = Date.now() / 1000 - 60 * minutesAgo;
  room.tellState();
  return { table, room };
}

test('a notice and the log tell how a game ended, and how the ratings changed', () => {
  const notice = vi.spyOn(snackbar, 'showToast');
  const { table } = winGame();
  // Exactly one notice, though the state is told more than once. The rating in it is Ann's own,
  // 1500, not that of Bob, who resigned.
  expect(notice.mock.calls).toEqual([['bob resigned 1500 (+8.0)', 5000]]);
  expect(table.log()).toMatch(/ann \[1500 \(\+8\.0\)\] won: .*, bob \[1600 \(-8\.0\)\]/);
  winGame({ hidesRatings: true });
  expect(notice).toHaveBeenLastCalledWith('bob resigned', 5000);
});

test('no notice or dialog covers the board of a running game', () => {
  const table = new TestTable();
  const room = table.sitDown();
  room.tellState();
  expect(isSolving()).toBe(true);
  room.game.resign('black');
  room.tellState();
  expect(isSolving()).toBe(false);
  table.board.getBoardComponent().launchAnnotatePanel();
  expect(dialogsInSight()).toHaveLength(1);
  // The start of another game has to close the panel that was opened over the finished one.
  table.sitDown('g2').tellState();
  expect(dialogsInSight()).toEqual([]);
});

test('what the user has added to a finished game is still there after the next one', () => {
  const { table, room } = winGame();
  const text = () => table.board.getPGNGame().toPGN();
  const board = table.board.getBoardComponent();
  const play = (lalg: string) => board.playMove(Move.createFromLalg(lalg));
  table.board.getLastMove().setPostCommentArray(['Too timid']);
  // Continues after the game's last move, whereas d2d4, played from the beginning, becomes a
  // variation beside e2e4.
  play('e7e5');
  board.moveList?.jumpToBeginning();
  play('d2d4').setPostCommentArray(['Bolder']);
  table.sitDown('g2').tellState();
  // The other game is on the board now and must not take over these comments.
  expect(text()).not.toContain('Too timid');
  table.playing.gotoGame('g1', true);
  room.tellState();
  expect(text()).toContain('1.e4 { Too timid } ( 1.d4 { Bolder } )');
  // The added e7e5 doesn't count as a move of the game, and the board stands after the last move
  // really played.
  expect([table.board.getMovesAsLalg(), board.getCurrentMove()?.prev?.toLALG()]).toEqual([['e2e4'], 'e2e4']);
});

test('a move that comes too late is not added to the finished game', () => {
  const table = new TestTable();
  const room = table.sitDown();
  room.tellState();
  const { finger } = table;
  // Prepares two moves while the game runs: d2 is tapped, and a drag from e2 is held. The
  // resignation arrives in between, and only then are both completed.
  finger.tap('d2');
  finger.send('pointerdown', finger.point('e2'));
  room.game.resign('white');
  room.tellState();
  finger.send('pointerup', finger.point('e4'));
  finger.tap('d4');
  table.play('g1f3');
  expect(table.moves()).toBe('');
  // The dragged piece must be back on its square: what is drawn has to match the position.
  expect(finger.seen()).toBe(finger.placement());
});

test('a rematch has the conditions of the last game, with the colours swapped', () => {
  const button = document.body.appendChild(document.createElement('button'));
  button.className = 'ov-rematch-button';
  onTestFinished(() => button.remove());
  const { table } = winGame();
  // Replaces the dialog, so that none opens and only the proposed conditions are examined.
  const propose = vi.spyOn(table.playing, 'showChallengeDialog').mockReturnValue();
  tap(button);
  const timeControl = { start: 300, inc: 2, max: 0 };
  // Ann had White in the game that ended, so she is offered Black.
  expect(propose.mock.calls).toMatchObject([
    [{ rematch: true, opponentName: 'bob', ourColour: BLACK, rated: 'True', timeControl }],
  ]);
});

test('an analysis whose news was lost can be asked for', () => {
  // Must come before the game, so that the wait for the analysis uses the faked clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { table } = winGame();
  expect(table.log()).toContain('Pending analysis');
  // After two minutes without news, the log stops calling the analysis pending and offers to
  // request it.
  vi.advanceTimersByTime(120_000);
  expect(table.log()).toContain('Request analysis');
  expect(table.board.querySelector('.ov-game-pending-analysis-button')).toBeNull();
  // An analysis that arrives after all is still accepted. It has one entry for the move and a last
  // one without a move.
  table.board.gameAnalysisArrived([{ moveMade: 'e2e4', evals: [] }, { evals: [] }]);
  expect(table.log()).toContain('View analysis');
});

test('whoever learns late that his game has ended can ask for its analysis at once', async () => {
  // Three minutes is beyond the two that the log waits. The real clock runs here, so the offer
  // can't come from waiting.
  const { table } = winGame({ minutesAgo: 3 });
  await expect.poll(() => table.log()).toContain('Request analysis');
});
