/*
 * Plays through the problems that come from users' own games, as a client of a running service.
 * `enter` connects a user and returns a function that sends a message and waits for its reply. One
 * test solves the whole set until nothing is left, the other compares what `demo`, who has such
 * games, and `anna`, who has none, get for the same requests.
 */
import { expect, onTestFinished, test } from 'vitest';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { type Service, startService } from '../server.ts';
import { connect } from '../test-client.ts';
import { readOwnProblems } from './own-games.ts';
import { OWN_GAMES } from './problem-sets.ts';

type Handed = { problemInfo: Record<string, unknown> };

test('each tactic that a user has missed is set once, and then the set is finished', async () => {
  const service = await startService({ demo: true }); // the invented past leaves some to solve
  onTestFinished(() => service.close());
  const ask = await enter(service, 'demo');
  await ask('update-problem-set', { problemType: 'tactic', problemSetId: OWN_GAMES });
  const solved = new Set<unknown>();
  // Calls itself without an end of its own: only a rejected request stops it. A problem handed out
  // twice makes the `expect` throw another message than 'noProblems', so the test fails then too.
  const solveNext = async () => {
    const { problem_id: problemId, n } = (await ask('get-tactic', { problemId: -1 })).problemInfo;
    expect(solved).not.toContain(problemId);
    solved.add(problemId);
    await ask('mark-tactic', { problemId, n, c: false, s: 1 });
    return solveNext();
  };
  await expect(solveNext()).rejects.toThrow('noProblems');
  // Without this, a set that is empty from the start would pass, as the first request would
  // already be rejected.
  expect(solved.size).toBeGreaterThan(0);
});

async function enter(service: Service, username: string) {
  const socket = await connect(service, username);
  onTestFinished(() => socket.close());
  return <Reply = Handed>(name: string, data: object) => socket.sendPromise<Reply>(data, name);
}

test('what users have missed in their games makes a set for them alone', async () => {
  const service = await startService();
  onTestFinished(() => service.close());
  const [demo, anna] = [await enter(service, 'demo'), await enter(service, 'anna')];
  const choice = { problemType: 'tactic', problemSetId: OWN_GAMES };
  // The tree is searched as text, so the set is found at whatever depth it stands.
  const sets = async (ask: typeof demo) => JSON.stringify(await ask('get-problem-set-tree', { problemSetType: 0 }));
  expect([await sets(demo), await sets(anna)]).toEqual([
    expect.stringContaining('My problems'),
    expect.not.stringContaining('My problems'),
  ]);
  await expect(anna('update-problem-set', choice)).rejects.toThrow('noSuchProblemSet');
  // The app's link from a game that was just analysed has a number of its own for the set.
  for (const problemSetId of [OWN_GAMES, 84800])
    expect(await demo('update-problem-set', { ...choice, problemSetId })).toMatchObject({ problemSetId: OWN_GAMES });

  const { problemInfo } = await demo('get-tactic', { problemId: -1 });
  const problemId = problemInfo.problem_id;
  // `readOwnProblems` doesn't look at whose game it is, so the number agrees only as long as the
  // games in the data file with missed moves are all demo's. The pattern has no end, because a
  // promotion adds a letter to the squares.
  expect(problemInfo).toMatchObject({
    from_user_game_user_id: expect.any(Number),
    from_user_game_played_move: expect.stringMatching(/^[a-h][1-8][a-h][1-8]/),
    numbers: { numberProblems: readOwnProblems().length },
  });
  await expect(anna('get-tactic', { problemId })).rejects.toThrow('noAccess');
  // Here Anna gets a reply instead of an error, but it must not give the solution away.
  expect(await anna('get-problem-analysis', { problem_id: problemId })).not.toHaveProperty('moves');
  expect(await demo('get-problem-source', { problemId })).toMatchObject({
    userGame: true,
    sourceGame: { site: 'Deriri' },
  });
  expect(await anna('get-problem-source', { problemId })).toEqual({ problemId, userGame: false });

  // The link to the game opens in a browser without a session, and its number is easily guessed.
  const game = `${service.url}/gamedb/usergame/${problemInfo.from_user_game_game_id}`;
  // Just the address with the problem's position opens the game. The number alone, or with the
  // initial position that anybody knows, finds nothing.
  const pages = [`${game}/${problemInfo.position}&flip=true`, `${game}/`, `${game}/${INITIAL_FEN}`];
  expect((await Promise.all(pages.map((page) => fetch(page)))).map(({ status }) => status)).toEqual([200, 404, 404]);
});
