/*
 * Tests the two ways in which problems come round. The looping set is driven through a running
 * service and a socket, where each solved problem moves the solver on and the steps build on each
 * other, so their order matters. Rounds of a book are tested on nextInBook alone, with a list of
 * attempts.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ask } from '../../src/foundation/net/ask.ts';
import { loopMessages } from '../../src/problems/loops/loop-messages.ts';
import { startService } from '../server.ts';
import { connect } from '../test-client.ts';
import type { RatedProblem } from './catalogue.ts';
import { nextInBook } from './loops.ts';
import { LOOPING } from './problem-sets.ts';
import type { Attempt } from './solvers.ts';

/**
 * Two problems that differ only in the move before, so a loop is complete after two.
 */
const TACTICS = ['g8h8', 'g8f8'].map((prevmove) => ({
  position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31',
  prevmove,
  moves: 'b3g8',
}));

type Handed = { problemInfo: { problem_id: number; n: number; numbers: { loopCounter: number } } };

test('a looping set comes round in order, and its loops can be cut short and forgotten, also over a bad line', async () => {
  const service = await startService({ tactics: TACTICS });
  const socket = await connect(service, 'anna');
  onTestFinished(() => {
    socket.close();
    return service.close();
  });
  // No loopCounter is sent, so a request to finish means whichever loop is current.
  const send = (name: keyof typeof loopMessages) => ask(socket, loopMessages, name, { problemSetId: LOOPING });
  /** Gives the problem's id and its loop. */
  const solve = async (c: boolean) => {
    const { problem_id, n, numbers } = (await socket.sendPromise<Handed>({ problemId: -1 }, 'get-tactic')).problemInfo;
    await socket.sendPromise({ problemId: problem_id, n, c }, 'mark-tactic');
    return [problem_id, numbers.loopCounter];
  };
  await socket.sendPromise({ problemType: 'tactic', problemSetId: LOOPING }, 'update-problem-set');

  // The third request finds both problems done, so it starts loop 1 and hands out problem 1 again.
  expect([await solve(true), await solve(false), await solve(true)].join(' ')).toBe('1,0 2,0 1,1');
  service.fault({ on: 'finish-looping-loop', drop: 'after' });
  await send('finish-looping-loop');
  // The new loop has no attempts yet, and an empty loop can't be finished.
  await expect(send('finish-looping-loop')).rejects.toThrow('currentLoopEmpty');
  expect(await solve(false)).toEqual([1, 2]);
  // A device that still shows an earlier loop doesn't end this one.
  await ask(socket, loopMessages, 'finish-looping-loop', { problemSetId: LOOPING, loopCounter: 1 });
  expect(await send('get-looping-stats')).toMatchObject({
    loops: [
      { lc: 0, done: 2, accuracy: 0.5 },
      { lc: 1, done: 1, accuracy: 1 },
      { lc: 2, done: 1, accuracy: 0 },
    ],
  });
  // Still loop 2: the request that named loop 1 has changed nothing.
  expect(await solve(true)).toEqual([2, 2]);

  service.fault({ on: 'reset-looping-set', drop: 'after' });
  await send('reset-looping-set');
  // A reset moves the only loop start behind the latest attempt, and a loop without attempts gives
  // no figures.
  expect(await send('get-looping-stats')).toMatchObject({ loops: [] });
  expect(await solve(true)).toEqual([1, 0]);
});

// The columns are the ids tried so far, the ids now in the book, and the picks expected in turn.
// In the second row 4 is untried and comes first; then all four are in the round, so 1 opens a new
// one and 4 comes again in its place in the book.
test.each([
  ['goes round', [1, 2, 3], [1, 2, 3], [1, 2, 3, 1]],
  ['has got one more after two rounds', [1, 2, 3, 1, 2, 3], [1, 4, 2, 3], [4, 1, 4, 2, 3]],
  ['has got one more in a round', [1, 2, 3, 1, 2], [1, 4, 2, 3], [4, 3, 1, 4, 2, 3]],
  ['has problems that were solved again at will', [1, 2, 2, 3, 1, 2, 1], [1, 2, 3], [3, 1, 2, 3]],
  ['has lost one in a round', [1, 2, 3, 1], [1, 3], [3, 1, 3]],
])('a book that %s brings each problem once in a round', (_, tried, present, expected) => {
  const attempts = tried.map((problemId) => ({ problemId }) as Attempt);
  const problems = present.map((id) => ({ id }) as RatedProblem);
  const next = expected.map(() => {
    const problemId = nextInBook(problems, { attempts })?.id ?? 0;
    // The round is worked out from the attempts at each call, so without this the same problem
    // would come again.
    attempts.push({ problemId } as Attempt);
    return problemId;
  });
  expect(next).toEqual(expected);
});
