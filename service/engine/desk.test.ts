/*
 * Drives the search desks through client connections, with a shell script in place of the chess
 * engine. The script is written to the temporary directory and named in `ENGINE` before the room
 * opens, and the tests then share that one room. They send requests as named users and wait for
 * the events that the desks' lines and notices become.
 */
import { writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import type { CloudEngine } from '../../src/analysis/engine/cloud-engine.ts';
import { EngineProcess } from './engine-process.ts';
import { next, TestRoom } from './test-room.ts';

/** An engine that finds nothing but its first line, and goes wrong with two kings: it dies, or hears nothing any more. */
const PROGRAM = `#!/bin/sh
while read -r command; do
  case "$command" in
    uci) echo uciok ;;
    "position fen k7/"*) exit ;;
    "position fen 7k/"*) exec sleep 1000 ;;
    "go "*depth*) echo "info depth 1 score cp 9 pv e2e4"; echo "bestmove e2e4" ;;
    "go "*) echo "info depth 1 score cp 9 pv e2e4" ;;
    stop) echo "bestmove d2d4" ;;
  esac
done`;
/**
 * Two kings are enough for a legal position, so this one passes the desk's checks and reaches the
 * script, which knows it by its first row.
 */
const DEADLY = 'k7/8/8/8/8/8/8/K7 w - - 0 1';
const DEAFENING = '7k/8/8/8/8/8/8/K7 w - - 0 1';

let room: TestRoom;
beforeAll(async () => {
  const program = join(tmpdir(), `engine-${process.pid}.sh`);
  writeFileSync(program, PROGRAM, { mode: 0o700 });
  vi.stubEnv('ENGINE', program);
  room = await TestRoom.open();
});
afterAll(async () => {
  await room.close();
  vi.unstubAllEnvs();
});

/** Shows that an engine is there at once, whatever happened before. */
const answers = async (engine: CloudEngine) =>
  expect((await engine.requestBestMovePromise({ searchParams: { depth: 1 } })).line.bestMove).toBe('e2e4');
/** Begins an endless search, and waits for its first line. */
function watch(engine: CloudEngine) {
  // Listens before it asks, so that a quick first line is not missed.
  const line = next(engine, 'lineArrived');
  engine.requestInfiniteAnalysis();
  return line;
}

test('when four engines work for four users, the fifth gets that of whoever watches longest', async () => {
  const users = await Promise.all(['anna', 'bert', 'carl', 'dora', 'emil'].map((name) => room.enter(name)));
  const interrupted: string[] = [];
  for (const user of users) user.on('engineInterrupted', () => interrupted.push(user.username));
  // One after another, so that anna's search is the oldest when emil finds all four engines taken.
  for (const user of users) await watch(user);
  expect(interrupted).toEqual(['anna']);
  // What it had found by then comes with the stop.
  const best = next(users[0] as CloudEngine, 'bestMoveArrived');
  // An interrupted endless search holds its best move back until the user stops it, so the
  // script's d2d4 is sent only now.
  users[0]?.stop();
  expect(await best).toMatchObject({ bestMove: 'd2d4' });
  // Frees bert's engine, so that anna's next search needs nobody to give way.
  users[1]?.destroy();
  await answers(users[0] as CloudEngine);
  expect(interrupted).toEqual(['anna']);
});

test('an engine that dies is replaced, and so is one that does not answer any more', async () => {
  const engine = await room.enter('fritz');
  const exit = next(engine, 'unexpectedExit');
  engine.requestBestMove({ fen: DEADLY });
  await exit;
  await answers(engine);
  engine.requestInfiniteAnalysis({ fen: DEAFENING });
  const { PATIENCE } = EngineProcess;
  // The script has become `sleep` and won't hear the stop. Without patience the test need not sit
  // out the usual wait. The field is static, so it is put back before the next search.
  EngineProcess.PATIENCE = 0;
  engine.stop();
  // The engine names no best move, but after a stop the desk sends `bestmove (none)`, so the
  // client still gets its event.
  await next(engine, 'bestMoveArrived');
  EngineProcess.PATIENCE = PATIENCE;
  await answers(engine);
});

test.each([
  ['a position without a king', '8/8/8/8/8/8/8/K7 w - - 0 1', ['a1a2']],
  ['a position with a pawn on the last rank', 'P6k/8/8/8/8/8/8/K7 w - - 0 1', undefined],
  ['a move that is none', undefined, ['e2e4 ponder']],
])('%s reaches no engine', async (_name, fen, searchmoves) => {
  const engine = await room.enter('gerd');
  const refusal = next(engine, 'unexpectedExit');
  const lines: unknown[] = [];
  engine.on('lineArrived', (line) => lines.push(line));
  engine.requestBestMove({ fen, searchParams: { depth: 1, searchmoves } });
  await refusal;
  // The refusal reads the same as the death of an engine. But the script prints a line for a
  // search with a depth, so an empty list shows that it never got this one.
  expect(lines).toEqual([]);
  await answers(engine);
});

test('whoever waits for the analysis of an impossible game hears that it will not come', async () => {
  const engine = await room.enter('gerd');
  const refusal = next(engine, 'unexpectedExit');
  engine.requestFullGameAnalysis(['e2e4', 'e2e4']);
  await refusal;
});

test('a user has four threads on all his connections, until he stops them all', async () => {
  const [one, two] = [await room.enter('hans'), await room.enter('hans')];
  await watch(one);
  const refusal = next(two, 'tooManyThreads');
  two.requestInfiniteAnalysis({ searchParams: { threads: 4 } });
  // The other connection's one thread and these four make five. A desk leaves its own search out
  // of the sum, because a new one replaces it.
  expect(await refusal).toMatchObject({ values: { using: 1, requested: 4, max: 4 } });
  const best = next(one, 'bestMoveArrived');
  two.stopAll();
  // The desk sets its threads free before it sends the best move, so after this event all four can
  // be had.
  await best;
  const line = next(two, 'lineArrived');
  two.requestInfiniteAnalysis({ searchParams: { threads: 4 } });
  await line;
});

test('a quota counts all that a user has asked for', async () => {
  await answers(await room.enter('ida', 2));
  const engine = await room.enter('ida', 2);
  await answers(engine);
  const refusal = next(engine, 'quotaExceeded');
  engine.requestBestMove();
  await refusal;
});

test('a stranger gets no engine, but an answer to his ping', async () => {
  const stranger = new WebSocket(`${room.service.url.replace('http', 'ws')}/ws/`);
  const frames: unknown[] = [];
  stranger.on('message', (text) => frames.push(JSON.parse(String(text))));
  stranger.on('open', () => {
    for (const command of [
      '{"cmd":"auth","sessionId":"made-up"}',
      '{"cmd":"bestmove","id":1}',
      '{"cmd":"ping","id":"ping"}',
    ])
      stranger.send(command);
  });
  // Polls, since the answers arrive one by one. The ping's answer is an `error` event too, but
  // with a number in `now`.
  await expect
    .poll(() => frames.slice(1))
    .toEqual([
      { eventName: 'error', data: { id: 1, errorResult: 'not-signed-in' } },
      { eventName: 'error', data: { id: 'ping', now: expect.any(Number) } },
    ]);
  stranger.close();
});
