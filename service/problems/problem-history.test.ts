/*
 * Checks what a service remembers of attempts at a problem, and how it reports them, through real
 * connections. Most tests start a service with `serve`, which closes it at their end, and connect
 * people with `solver`, whose `fail` fetches the next tactic and marks it as failed. There is a
 * single tactic, `MATE`, so the expected mistakes, numbers and ratings can be followed by hand.
 * The first test runs two services on one folder, one after the other.
 */
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { type Service, type ServiceOptions, startService } from '../server.ts';
import { connect } from '../test-client.ts';
import type { Tactic } from './tactic.ts';

type Reply = Record<string, unknown>;

/**
 * Black, the opponent, makes move 31 here. The solver's first move is therefore number 32 on the
 * board and the second number 33, while `wmn` counts them as 1 and 2.
 */
const MATE: Tactic = {
  position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31',
  prevmove: 'g8h8',
  moves: 'b3g8 d8g8 h6f7',
  pgn: '31... Kh8 32. Qg8+ Rxg8 33. Nf7#',
  source: { game: 12, white: 'Engine 3-ply', black: 'Engine 5-ply', opening: 'Benoni Defence:Modern', eco: 'A60' },
};

async function serve(options: ServiceOptions): Promise<Service> {
  // The options come last, so a test can replace the tactics.
  const service = await startService({ tactics: [MATE], ...options });
  onTestFinished(() => service.close());
  return service;
}

/** A user, or without a name a guest. */
async function solver(service: Service, name?: string) {
  const socket = await connect(service, name);
  onTestFinished(() => socket.close());
  const ask = (message: string, data: object) => socket.sendPromise<Reply>(data, message);
  const tell = (eventName: string, data: object) => socket.send({ eventName, data });
  const get = async (problemId: number) => (await ask('get-tactic', { problemId })).problemInfo as Reply;
  // The tactic is fetched anew before each failure, because the result must carry the `n` of the
  // problem as it was just handed out.
  const fail = async (wm: string, wmn: number) =>
    ask('mark-tactic', { problemId: 1, n: (await get(-1)).n, c: false, wm, wmn, s: 0 });
  return { ask, tell, get, fail };
}

test('mistakes, history, session, votes, set and difficulty are the same after a restart', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'service-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // Closed by hand below, since the second service must find everything in the folder already
  // written.
  const first = await startService({ tactics: [MATE], folder });
  const [anna, bert, guest] = [await solver(first, 'anna'), await solver(first, 'bert'), await solver(first)];
  await anna.ask('update-problem-set', { problemType: 'tactic', problemSetId: 0 });
  anna.tell('set-problem-difficulty', { difficulty: 'hard', problemSetId: 0 });
  // A user's last vote counts, unless it is none; a guest has no vote.
  for (const quality of [1, 5, 6]) anna.tell('vote-quality', { targetId: 1, quality });
  bert.tell('vote-quality', { targetId: 1, quality: 2 });
  guest.tell('vote-quality', { targetId: 1, quality: 1 });
  const results = [await anna.fail('b3b7', 1), await anna.fail('h2h3', 2)];
  await bert.fail('b3b7', 1);
  await guest.fail('b3a4', 1);
  await first.close();

  const { ask, get } = await solver(await serve({ folder }), 'anna');
  // Anna's vote of 5 and Bert's of 2 make (5 + 2) / 2 = 3.5. The three different mistakes are
  // b3b7, h2h3 and b3a4 of all solvers together, but the history counts only Anna's own two
  // attempts.
  expect(await get(1)).toMatchObject({ problem_set_id: 0, quality: 3.5, different_mistakes: 3, num_prob_history: 2 });
  // The mistakes come by move number, although Qa4 was tried after h3. Qxb7 was tried twice, in
  // different sets, so its ratings are kept apart: the 1500 is the rating of one solver before the
  // attempt, not a sum of both.
  expect((await ask('get-problem-mistakes', { problemId: 1 })).mistakes).toMatchObject([
    { move_num: 1, movepgn: 'Qxb7', number_mistakes: 2, blitz_total_rating: 1500, standard_number_ratings: 1 },
    { move_num: 1, movepgn: 'Qa4', number_mistakes: 1, blitz_number_ratings: 0 },
    { move_num: 2, movepgn: 'h3', number_mistakes: 1 },
  ]);
  // The latest attempt comes first, so the results are compared in reverse. The clients sent only
  // 'h2h3'; the part after the bar was added by the service.
  expect((await ask('get-problem-history', { problemId: 1 })).history).toMatchObject([
    { wrong_move: 'h2h3|h3', wrong_move_num: 2, rating_change: results[1]?.change },
    { wrong_move: 'b3b7|Qxb7', wrong_move_num: 1, rating_change: results[0]?.change },
  ]);
  // The list of all problems numbers a move as its board does.
  expect((await ask('get-problems-history', { startIndex: 0, count: 9 })).data).toMatchObject([
    { wrong_move_num: 33 },
    { wrong_move_num: 32 },
  ]);
  const { sessionData } = await ask('get-problem-session-data', { problemSetId: 0, sessionSize: 20 });
  // The session goes the other way, from the oldest attempt to the latest, as `results` does.
  expect(results).toMatchObject(sessionData as Reply[]);
  const set = await ask('update-problem-set', { problemType: 'tactic', problemSetId: 0 });
  expect(set.difficulty).toBe('hard');
});

test('sorted by the mistake, the latest failed problem comes first', async () => {
  const { ask, get, fail } = await solver(await serve({}), 'anna');
  await fail('h2h3', 1);
  await fail('b3a4', 1);
  await ask('mark-tactic', { problemId: 1, n: (await get(-1)).n, c: true, s: 1 });
  const numbers = async (sortDir: string) => {
    const request = { startIndex: 0, count: 9, sortBy: 'wrong_move', sortDir };
    return ((await ask('get-problems-history', request)).data as Reply[]).map(({ attempt_num }) => attempt_num);
  };
  // Attempt 1 failed with h2h3, 2 with b3a4, and 3 was right. Sorted by the text of the moves, 1
  // would come before 2 here; instead the time decides among the failed ones, and the solved one
  // stands at the far end.
  expect(await numbers('DESC')).toEqual([2, 1, 3]);
  expect(await numbers('ASC')).toEqual([3, 2, 1]);
});

test('a tactic names its game, whose link leads to a page; an endgame has none', async () => {
  const service = await serve({});
  const { ask } = await solver(service);
  expect(await ask('get-problem-source', { problemId: 1 })).toMatchObject({
    problemId: 1,
    sourceGame: { game_id: 12, white: 'Engine 3-ply', opening_name: 'Benoni Defence:Modern', toMove: 'w' },
  });
  expect(await ask('get-problem-source', { problemId: 100_001 })).toEqual({ problemId: 100_001, userGame: false });
  // What follows the game's number is shown on the page, so its tags must arrive escaped. The `<`
  // right after them in the pattern proves that '&flip=true' was cut off.
  const page = await (await fetch(`${service.url}/gamedb/game/12/8/8 <b>&flip=true`)).text();
  expect(page).toMatch(/Engine 3-ply vs Engine 5-ply.*Benoni Defence, Modern \(A60\).*8 &lt;b&gt;</s);
  expect((await fetch(`${service.url}/gamedb/game/13/`)).status).toBe(404);
});
