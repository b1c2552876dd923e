/*
 * Checks how the panel's single engine search survives lost connections, silence and refusals,
 * whichever mode has started it. `user.said` records the commands sent, `user.searches` the
 * searches among them, while `reconnect`, `goOffline` and `notice` play the part of the service.
 * Several tests use fake timers, because the engine is judged by counting beats of five seconds.
 * The last test watches for elements that pile up in a panel that lives long.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DialogElement } from '../../../ui/notices/dialog.ts';
import { EngineConnection } from '../../engine/test-connection.ts';
import { PanelDriver } from '../test-panel.ts';

let user: PanelDriver;

beforeEach(async () => {
  localStorage.clear();
  user = await PanelDriver.open({ pgn: '1. e4 e5 2. Nf3' });
});
afterEach(() => {
  user.close();
  DialogElement.closeAllOpen();
});

const answers = vi.fn();
/** What each mode needs of the engine when it begins. */
const MODES: [name: string, start: () => unknown, search: object][] = [
  ['live analysis', () => user.panel.startAnalysing(), { cmd: 'infinite', multipv: 5 }],
  ['play of the computer', () => user.panel.startCompVsComp(), { cmd: 'bestmove', multipv: 1, movetime: 5 }],
  [
    'play against the user',
    () => {
      // The user has White, so the computer has nothing to search until this first move is made.
      user.panel.startPlayComp();
      user.play('e2e4');
    },
    { cmd: 'bestmove', multipv: 1 },
  ],
  ['annotation', () => user.annotate(), { cmd: 'bestmove', multipv: 5, movetime: 5 }],
  [
    'opponent lines',
    () => {
      user.panel.on('tacticMoves', answers);
      user.panel.requestOpponentLine(user.board.toFen(), 3);
    },
    { cmd: 'bestmove', multipv: 5, movetime: 3 },
  ],
];

test.each(MODES)(
  '%s goes on after a lost connection, and ends with an error of the service',
  async (name, start, search) => {
    await start();
    await expect.poll(() => user.searches).toMatchObject([search]);
    user.reconnect();
    // The request is repeated with the same position, because a new connection knows nothing of
    // the earlier one.
    await expect.poll(() => user.searches).toMatchObject([search, { ...search, fen: user.searches[0]?.fen }]);
    user.notice('Engine exited unexpectedly');
    const sent = user.searches.length;
    expect([user.text('ov-eng-go-stop'), user.panel.isPlaying()]).toEqual(['Go', false]);
    expect(user.panel.querySelector('.ov-engine-waiting-eval')).toBeNull();
    // The other screen is waiting for an answer, so it gets one without lines when its search is
    // dropped.
    if (name === 'opponent lines') expect(answers.mock.lastCall).toEqual([{ bestMoves: [], fen: user.board.toFen() }]);
    user.reconnect();
    user.list.forwardMove();
    // Gives a wrongly repeated request time to go out. Neither the new connection nor the step may
    // start the ended mode again.
    await new Promise((done) => setTimeout(done, 5));
    expect(user.searches).toHaveLength(sent);
  },
);

test('what an earlier connection took with it is asked for again, also the analysis of a game', async () => {
  const results = vi.fn();
  user.panel.on('gameAnalysisComplete', results);
  user.panel.startAnalysing();
  user.panel.requestFullGameAnalysis(['e2e4']);
  user.panel.requestFullGameAnalysis(['d2d4', 'd7d5']);
  user.reconnect();
  const both = ['analyse-game', 'infinite'];
  // Each request for a game sends the running search again after it, because the client handles
  // only its latest request. The new connection gets only the second game, which has replaced the
  // first.
  await expect.poll(() => user.said).toEqual(['auth', 'infinite', ...both, ...both, 'auth', ...both]);
  user.analysed(['e2e4']); // nobody waits for this one any more
  user.analysed(['d2d4', 'd7d5']);
  expect(results.mock.calls).toMatchObject([[{ analysis: [{ moveMade: 'd2d4' }, { moveMade: 'd7d5' }] }]]);
  // The accepted analysis is no longer pending, so this time only the search is repeated.
  user.reconnect();
  await expect.poll(() => user.said.slice(-2)).toEqual(['auth', 'infinite']);
});

test('who waits for the analysis of a game hears that the engines have stopped', () => {
  const failed = vi.fn();
  user.panel.on('gameAnalysisFailed', failed);
  // No analysis of a game is pending yet, so there is nobody to tell.
  user.notice('Engine exited unexpectedly');
  expect(failed).not.toHaveBeenCalled();
  user.panel.requestFullGameAnalysis(['e2e4']);
  user.notice('Engine exited unexpectedly');
  expect(failed).toHaveBeenCalledOnce();
});

test('a refused search ends at once, and the player is told', async () => {
  user.panel.startAnalysing();
  await expect.poll(() => user.searches).toHaveLength(1);
  EngineConnection.tell('error', { id: user.searches[0]?.id, errorResult: 'not-signed-in' });
  expect([user.rows[0], user.text('ov-eng-go-stop')]).toEqual(['The engine does not answer. Please try again.', 'Go']);
});

test('a service that never answers is given a second chance, then the player is told', async () => {
  vi.useFakeTimers();
  user.panel.startPlayComp();
  user.play('e2e4');
  // Beats come every 5 seconds, so two have passed in silence, at 5 and 10 seconds, and the user
  // is told to wait.
  await vi.advanceTimersByTimeAsync(11_000);
  expect(user.text('ov-engine-playcomp-turn')).toBe('Waiting for the engine');
  // The fourth beat, at 20 seconds, replaces the connection, and the search is sent again.
  await vi.advanceTimersByTimeAsync(11_000);
  expect(user.said).toEqual(['auth', 'bestmove', 'auth', 'bestmove']);
  // The new connection doesn't reset the count, so the ninth silent beat, at 45 seconds, gives up
  // the search and ends the play.
  await vi.advanceTimersByTimeAsync(60_000);
  expect([user.rows[0], user.panel.isPlaying()]).toEqual(['The engine does not answer. Please try again.', false]);
});

test('without a connection a search waits for the next one, however long that takes', async () => {
  vi.useFakeTimers();
  user.panel.startAnalysing();
  user.goOffline();
  // That is 24 beats, far more than the nine that end a search, but beats without a connection
  // aren't counted.
  await vi.advanceTimersByTimeAsync(120_000);
  expect([user.rows[0], user.text('ov-eng-go-stop')]).toEqual(['Waiting for a connection', 'Stop']);
  user.goOnline();
  await vi.advanceTimersByTimeAsync(6000);
  expect(user.said).toEqual(['auth', 'infinite', 'auth', 'infinite']);
});

test('what is asked while there is no connection is asked once there is one, and only the latest', async () => {
  vi.useFakeTimers();
  user.goOffline();
  user.panel.startAnalysing();
  user.list.forwardMove();
  // Sends nothing, as there is no connection. A "stop" kept for later could end the search that
  // starts next.
  user.panel.stop();
  user.panel.startAnalysing();
  await vi.advanceTimersByTimeAsync(1000);
  expect(user.said).toEqual(['auth']);
  user.goOnline();
  await vi.advanceTimersByTimeAsync(6000);
  // Only the search that is current when the connection opens is sent, so its position is the one
  // after the step forward.
  expect([user.said, user.searches[0]?.fen]).toEqual([['auth', 'auth', 'infinite'], user.board.toFen()]);
});

test('too many threads: the player is told what he can do', async () => {
  user.panel.startAnalysing();
  user.notice('Too many threads, using 1 - requested 4 - max 4');
  expect(document.querySelector('ov-dialog')?.textContent).toContain('using 1 thread, requested 4');
  expect(user.text('ov-eng-go-stop')).toBe('Go');
});

test('however long a panel lives, it holds no more than at first', async () => {
  // The board describes its position to screen readers a second after the last change. A slow machine gets that far.
  const counted = ':not(.ov-board-accessibility-description *)';
  const size = () => [user.panel, user.board].map((part) => part.querySelectorAll(counted).length);
  const sizes: number[][] = [];
  for (let i = 0; i < 400; i++) {
    // The two positions differ only in their move counters, which is enough to make each round a
    // new position with the same number of pieces.
    user.board.initFromFen(i % 2 ? '4k3/8/8/8/8/8/4P3/4K3 w - - 0 1' : '4k3/8/8/8/8/8/4P3/4K3 w - - 2 2');
    user.panel.startAnalysing();
    await Promise.resolve();
    user.engine(`info depth ${i} score cp 1 pv e2e4 e8e7`);
    user.panel.startAnalysing();
    if (i % 100 !== 99) continue;
    // Waits until the line of this round is drawn, so that the sizes after rounds 99, 199, 299 and
    // 399 are taken in the same state. One distinct size among them means that nothing has piled
    // up.
    await expect.poll(() => user.rows[0]).toContain(`D${i} `);
    sizes.push(size());
  }
  expect(new Set(sizes.map(String)).size).toBe(1);
});
