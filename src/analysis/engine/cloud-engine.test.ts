/*
 * Drives the client over a fake socket and fake timers, and checks what it sends and which answers
 * reach its listeners and callers. A test opens the latest `EngineConnection`, makes a request,
 * reads the request's id from `sent` and feeds engine lines back under that id. The cases run from
 * sign-in and reconnection through outdated searches and timeouts to the analysis of whole games.
 * Because `sent` is shared, it is emptied before each test, and again where a test looks at one
 * connection alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CloudEngine } from './cloud-engine.ts';
import { EngineConnection } from './test-connection.ts';
import type { BestMove } from './uci-line.ts';

const open = () => EngineConnection.latest.open();
const { tell } = EngineConnection;
const output = (id: unknown, line: string) => tell('engine-line', { id, line });
/**
 * Commands without a position, such as `auth`, appear bare; a search in position A appears as
 * `bestmove A`.
 */
const said = () => EngineConnection.sent.map(({ cmd, fen }) => (fen ? `${cmd} ${fen}` : cmd));
/**
 * The client picks the ids itself, so a test has to read the id back before it can answer. Any
 * later command, even a ping, would change the result.
 */
const lastId = () => EngineConnection.sent.at(-1)?.id;
const connect = (options: { testId?: string; serverSide?: boolean; quota?: number; sendHeartbeat?: boolean } = {}) =>
  new CloudEngine({ host: 'engines.example', port: 444, username: 'anna', sessionType: 'new', ...options });

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('WebSocket', EngineConnection);
  vi.stubGlobal('document', { cookie: 'vovo2.sid=abc; PHPSESSID=old' });
  EngineConnection.sent = [];
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('each open begins with the sign-in, and only then sends what has been waiting', () => {
  const engine = connect({ testId: '', quota: 7, sendHeartbeat: true });
  engine.requestInfiniteAnalysis({ fen: 'A', engine: 'lczero', searchParams: { multipv: 5, threads: 2 } });
  open();
  expect(EngineConnection.latest.url).toBe('wss://engines.example:444/ws/');
  // The position and the search parameters end up side by side in one flat command, behind the
  // sign-in, although the request was made before the connection opened.
  expect(EngineConnection.sent).toEqual([
    { cmd: 'auth', sessionType: 'new', sessionId: 'abc', user: 'anna', quota: 7 },
    { cmd: 'infinite', fen: 'A', engine: 'lczero', multipv: 5, threads: 2, id: engine.currentAnalysisId },
  ]);
  vi.advanceTimersByTime(52_000);
  expect(EngineConnection.sent.at(-1)).toEqual({ cmd: 'ping', id: 'ping' });
  engine.destroy();
});

test('a request whose caller waits goes out once on each connection, also when it was made without one', async () => {
  const engine = connect();
  open();
  const first = engine.requestBestMovePromise({ fen: 'A' });
  // Nobody waits for an infinite analysis, so B must not be repeated on the next connection, while
  // A must.
  engine.requestInfiniteAnalysis({ fen: 'B' });
  EngineConnection.latest.close();
  const second = engine.requestBestMovePromise({ fen: 'C' });
  // Emptied after C was requested, so finding C below proves that it went out on the new
  // connection.
  EngineConnection.sent = [];
  vi.advanceTimersByTime(5000);
  open();
  expect(said()).toEqual(['auth', 'bestmove A', 'bestmove C']);
  output(lastId(), 'info depth 1 score cp 9 pv e2e4');
  output(lastId(), 'bestmove e2e4');
  const line = { fen: 'C', depth: 1, score: 9, isMate: false, multiPv: 1, pv: ['e2e4'] };
  expect(await second).toEqual({ line: { bestMove: 'e2e4', fen: 'C' }, lines: { 1: line } });
  EngineConnection.sent = [];
  EngineConnection.latest.close();
  vi.advanceTimersByTime(5000);
  open();
  // C has had its answer, so only A is still owed and sent again.
  expect(said()).toEqual(['auth', 'bestmove A']);
  engine.destroy();
  // A settled `first` would win the race because it stands first in the list. Getting 'open' shows
  // that `destroy` leaves the promise pending, neither resolved nor rejected.
  await expect(Promise.race([first, 'open'])).resolves.toBe('open');
});

test.each([
  [false, ['new']],
  [true, ['old', 'new']],
])('what an older search still says is heard only by a server (%s)', (serverSide, heard) => {
  const engine = connect({ serverSide });
  open();
  const best: string[] = [];
  engine.on('bestMoveArrived', ({ fen }: BestMove) => best.push(fen));
  engine.requestBestMove({ fen: 'old' });
  const old = lastId();
  engine.requestBestMove({ fen: 'new' });
  output(old, 'bestmove e2e4');
  // The repeated answer must not be heard in either case: even with `serverSide`, 'old' appears
  // only once in the expected list.
  output(old, 'bestmove e2e4');
  output(lastId(), 'bestmove e2e4');
  expect(best).toEqual(heard);
  engine.destroy();
});

test('a bound is no line, and a move that is being searched is no result', () => {
  const engine = connect();
  open();
  engine.requestBestMove();
  const heard: string[] = [];
  for (const name of ['lineArrived', 'nodeInfoArrived', 'currentMoveArrived'] as const) {
    engine.on(name, () => heard.push(name));
  }
  // The `lowerbound` mark discards the whole line, including its node counts. The same line
  // without the mark gives two events below, first the line and then the node info.
  output(lastId(), 'info depth 20 score cp 31 lowerbound nodes 100 nps 9 time 9 pv e2e4');
  expect(heard).toEqual([]);
  output(lastId(), 'info depth 20 currmove e2e4 currmovenumber 1');
  output(lastId(), 'info depth 20 score cp 31 nodes 100 nps 9 time 9 pv e2e4');
  expect(heard).toEqual(['currentMoveArrived', 'lineArrived', 'nodeInfoArrived']);
  engine.destroy();
});

test('a late answer fails its caller, but not after the end of the client', async () => {
  const engine = connect();
  open();
  const late = engine.requestBestMovePromise({}, 1000);
  const settled = vi.fn();
  vi.advanceTimersByTime(1000);
  await expect(late).rejects.toThrow('timeout');
  void engine.requestBestMovePromise({}, 1000).finally(settled);
  engine.destroy();
  // A request made after `destroy` stays silent too: its promise never settles, and it may not
  // leave a timer behind.
  void engine.requestBestMovePromise({}, 1000).finally(settled);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(settled).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
});

test.each([
  ['komodo', 'stockfish latest'],
  ['lczero', 'lczero'],
])('a game meant for %s is analysed by %s', async (wanted, engine) => {
  const client = connect();
  open();
  const answer = client.requestFullGameAnalysisPromise(['e2e4'], undefined, wanted);
  const { id, ...command } = EngineConnection.sent.at(-1) ?? {};
  // The caller gave only the moves and the engine; the other values are the client's defaults.
  expect(command).toEqual({
    cmd: 'analyse-game',
    moves: ['e2e4'],
    movetime: 5,
    timing: true,
    multipv: 2,
    engine,
    'max-engines': 0,
  });
  // This first message only reports the start and must not settle the promise. The result comes
  // with the second one.
  tell('analyse-game', { id, msg: 'Started' });
  const analysis = [{ moveMade: 'e2e4', evals: [{ mate: '3', pv: ['e2e4'] }] }];
  tell('analyse-game', { id, msg: 'Analysis complete', analysis, initPos: 'start' });
  // A mate arrives as text: '3' is kept in `mate`, and also becomes the number 3 in `score` with
  // `isMate` set.
  const evals = [{ mate: '3', isMate: true, score: 3, pv: ['e2e4'] }];
  expect((await answer).result).toEqual({
    analysis: [{ moveMade: 'e2e4', evals }],
    initPos: 'start',
    difficulty: null,
  });
  client.destroy();
});
