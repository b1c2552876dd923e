/*
 * Plays games against the computer through the panel in a real browser, with the test itself
 * speaking for the engine. A move on the board makes the panel send a request, which lands in
 * `user.searches`, and `user.engine` then delivers the engine's answer. A test has to wait for the
 * request before it answers, because a best move that arrives while no search is running is
 * dropped. After that the tests read the board, the move list and the panel's texts, mostly by
 * polling, since the panel follows the board with a delay.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PanelDriver } from '../test-panel.ts';

let user: PanelDriver;
/**
 * Closes the driver that `beforeEach` has opened, so that a test can open another one with its own
 * position. The think time of 2.5 seconds comes back as `movetime` in the requests.
 */
const open = async (fen?: string) => {
  user?.close();
  user = await PanelDriver.open({ fen, attributes: { 'comp-think-time': '2.5' } });
};
/**
 * Gives false for a hidden element, but undefined for one that doesn't exist, so a test that
 * expects false also proves that the element is there.
 */
const isShown = (name: string) => user.panel.querySelector(`.${name}`)?.checkVisibility();
/** Waits until the computer has been asked so many times. */
const asked = (times: number) => expect.poll(() => user.searches).toHaveLength(times);

beforeEach(async () => {
  localStorage.clear();
  await open();
});
afterEach(() => user.close());

test('player and computer move in turn, and the panel says whose turn it is', async () => {
  const isRead = () => user.panel.querySelector('.ov-engine-playcomp-turn')?.ariaLive !== 'off';
  user.tap('ov-eng-play-vs-computer');
  expect([user.text('ov-engine-playcomp-out'), isShown('ov-analysis-lines-out')]).toEqual(['Move as White', false]);
  expect(isRead()).toBe(true);
  expect(user.play('e2e4')).toBe(true);
  await asked(1);
  expect(user.searches[0]).toMatchObject({ cmd: 'bestmove', movetime: 2.5, multipv: 1, fen: user.board.toFen() });
  // After 1.e4 it is the computer's turn, so the board refuses even a legal move of Black's.
  expect([user.text('ov-engine-playcomp-out'), user.play('e7e5')]).toEqual(['The computer is thinking', false]);
  user.engine('info depth 17 score cp 40 pv e7e5');
  user.engine('bestmove e7e5');
  // The engine scores for the side to move, here Black. Its 40 centipawns are therefore shown as
  // -0.40, as White sees them.
  await expect.poll(() => user.text('ov-engine-playcomp-out')).toBe('Your move -0.40 D17');
  expect(isRead()).toBe(false); // the board announces the move
  expect([user.play('g1f3'), user.moves]).toEqual([true, '1.e4 e5 2.Nf3']);
  user.tap('ov-eng-play-vs-computer');
  expect([user.said.at(-1), isShown('ov-engine-playcomp-out'), isShown('ov-analysis-lines-out')]).toEqual([
    ...['stop', false, true],
  ]);
});

test('the player gets the side to move; a jump in the game changes no sides', async () => {
  // Black is to move here, so the user gets Black and the board is turned round, while the
  // computer takes White.
  await open('rnbqkbnr/pppppppp/8/8/4P3/8/PPPP1PPP/RNBQKBNR b KQkq - 0 1');
  user.panel.startPlayComp();
  expect([user.board.isFlipped(), user.text('ov-engine-playcomp-turn')]).toEqual([true, 'Move as Black']);
  user.play('e7e5');
  await asked(1);
  user.engine('bestmove g1f3');
  user.play('b8c6');
  await asked(2);
  user.engine('bestmove f1b5');
  // The first move in the list is 1...e5, after which White is to move. The computer still has
  // White, so it searches once more instead of handing the turn to the user.
  user.list.gotoMoveId(user.list.moveList.getFirstMove().id);
  await asked(3);
  expect(user.searches.at(-1)?.fen).toContain(' w ');
});

test('a step back takes back a whole move, also while the computer thinks, and a tap on a move goes there', async () => {
  const standsAfter = (move: string) => expect.poll(() => user.lastMove).toBe(move);
  const tap = (move: string) => userEvent.click(page.getByText(move, { exact: true }));
  user.panel.startPlayComp();
  for (const [move, answer] of [
    ['e2e4', 'e7e5'],
    ['g1f3', 'b8c6'],
  ] as const) {
    user.play(move);
    // The count is read just after the move, so this works only because the request goes out later
    // than `play` returns.
    await asked(user.searches.length + 1);
    user.engine(`bestmove ${answer}`);
  }
  user.play('f1b5');
  await asked(3);
  // The computer is thinking about its reply to Bb5, so one half-move back is enough to give the
  // user the turn. The next step back starts on the user's turn and has to pass Nf3 as well, to
  // end at e5.
  user.list.backMove();
  await standsAfter('Nc6');
  user.list.backMove();
  await standsAfter('e5');
  user.list.forwardMove();
  await standsAfter('Nc6');
  await tap('e5');
  await standsAfter('e5');
  await expect.poll(() => user.text('ov-engine-playcomp-turn')).toBe('Your move');
  // Still three: the steps passed a position with Black to move, but went on from there without
  // asking the computer.
  expect(user.searches).toHaveLength(3);
  // Unlike a step, a tap stays at the chosen move even if the computer is to move there, and the
  // computer then searches again.
  await tap('e4');
  await asked(4);
  await standsAfter('1.e4');
  user.list.setFolding(true);
  // The game already continues with 1...e5, so this answer begins a variation, which must open
  // although folding is on.
  user.engine('bestmove c7c5');
  await standsAfter('1...c5');
  expect(user.list.querySelector('.ov-unfolded-variation .ov-current-move')).not.toBeNull();
});

test('a move is only played in the position for which it was found', async () => {
  user.panel.startPlayComp();
  user.play('e2e4');
  await asked(1);
  const fen = '4k3/8/8/8/8/8/4p3/4K3 b - - 0 1';
  // The answer to 1.e4 comes when the board already shows another position with Black to move. It
  // must not touch that board, and the computer has to search the new position instead.
  user.board.initFromFen(fen);
  user.engine('bestmove e7e5');
  await asked(2);
  expect([user.board.toFen(), user.searches.at(-1)?.fen]).toEqual([fen, fen]);
  // Now the user is to move, so the search is stopped. The late best move finds no search to end,
  // and the user's own move is accepted.
  user.board.initFromFen('4k3/8/8/8/8/8/4P3/4K3 w - - 0 1');
  await expect.poll(() => user.text('ov-engine-playcomp-out')).toBe('Your move');
  user.engine('bestmove e8e7');
  expect(user.play('e2e4')).toBe(true);
});

// If the user mates, the computer has no move, so the play ends and the result stands among the
// analysis lines. If the computer mates, it is the user's turn, so the play stays on and the
// result replaces the text about the turn.
test.each([
  ['the player', '6k1/5ppp/8/8/8/8/8/K2R4 w - - 0 1', 'd1d8', undefined, 'Mate', false],
  ['the computer', 'rnbqkbnr/pppp1ppp/8/4p3/8/5P2/PPPPP1PP/RNBQKBNR w KQkq - 0 2', 'g2g4', 'd8h4', 'Mate', true],
])('mate by %s is named', async (_who, fen, move, reply, text, isOn) => {
  await open(fen);
  user.panel.startPlayComp();
  user.play(move);
  if (reply) {
    await asked(1);
    user.engine(`bestmove ${reply}`);
  }
  await expect.poll(() => (isOn ? user.text('ov-engine-playcomp-turn') : user.rows[0])).toBe(text);
  expect([user.panel.isPlaying(), isShown('ov-engine-playcomp-out')]).toEqual([isOn, isOn]);
});

test('live analysis waits while the computer plays, and then goes on', async () => {
  user.panel.startAnalysing();
  user.panel.startPlayComp();
  user.play('e2e4');
  await expect.poll(() => user.said).toEqual(['auth', 'infinite', 'bestmove']);
  // A new task on the board ends the play, which was registered there as the current task. Live
  // analysis was never switched off, so it resumes at the position after 1.e4.
  user.board.beginTask();
  await expect.poll(() => user.said.slice(3)).toEqual(['stop', 'infinite']);
  expect([user.text('ov-eng-go-stop'), user.searches.at(-1)?.fen]).toEqual(['Stop', user.board.toFen()]);
});

test('while the panel is out of sight, the user moves both sides', () => {
  user.panel.startPlayComp();
  user.panel.style.display = 'none';
  // With the panel in sight the second move would be refused, because after 1.e4 it is the
  // computer's turn.
  expect([user.play('e2e4'), user.play('e7e5')]).toEqual([true, true]);
});

test('the computer plays itself until the game is over, and nobody disturbs it', async () => {
  // Black has no move and isn't in check, so the play is over before any search.
  await open('7k/8/5KQ1/8/8/8/8/8 b - - 98 80');
  user.tap('ov-eng-comp-vs-comp');
  await expect.poll(() => [user.rows[0], isShown('ov-analysis-lines-out')]).toEqual(['Stalemate', true]);
  // The clock stands at 98 half-moves without a capture or a pawn move. Kh7 makes it 99, so the
  // computer still searches for White, and Kf7 makes it 100, which is a draw although Black could
  // move.
  user.board.initFromFen('7k/8/5KR1/8/8/8/8/8 b - - 98 80');
  user.tap('ov-eng-comp-vs-comp');
  await asked(1);
  expect([user.play('h8h7'), user.panel.isPlaying()]).toEqual([false, true]);
  user.panel.stop(); // the computer moves at once, and plays on
  user.engine('info depth 3 score cp -900 pv h8h7 f6f7');
  user.engine('bestmove h8h7');
  await asked(2);
  user.engine('bestmove f6f7');
  await expect.poll(() => [user.rows, user.panel.isPlaying()]).toEqual([['Draw'], false]);
});
