/*
 * Runs busy generators through `LongWork` to check in which order tasks end, and that steps of
 * different users fall into different turns of the event loop.
 */
import { expect, onTestFinished, test } from 'vitest';
import { LongWork } from './long-work.ts';

test('a user has one piece of work at a time, and holds nobody else up', async () => {
  const work = new LongWork();
  const order: string[] = [];
  function* steps(name: string, count: number) {
    for (let i = 0; i < count; i++) {
      const end = performance.now() + 10; // longer than a slice
      while (performance.now() < end);
      yield;
    }
    order.push(name);
  }
  // Both tasks are in the queue of user 1, so a2 begins only when a1 has ended.
  const own = ['a1', 'a2'].map((name) => work.do(1, steps(name, 3)));
  await work.do(2, steps('b', 1));
  expect(order).toEqual(['b']);
  await Promise.all(own);
  expect(order).toEqual(['b', 'a1', 'a2']);
  // `do` registers the removal of the queue before its caller can wait for the result, so the
  // entry is gone by now.
  expect(work.whenDone(1)).toBeUndefined();
});

test('no two users have their work done in the same turn', async () => {
  let turn = 0;
  const counter = setInterval(() => turn++);
  onTestFinished(() => clearInterval(counter));
  const work = new LongWork();
  const turns: number[] = [];
  function* steps() {
    for (let i = 0; i < 2; i++) {
      turns.push(turn);
      const end = performance.now() + 10; // longer than a slice
      while (performance.now() < end);
      yield;
    }
  }
  await Promise.all([1, 2, 3].map((userId) => work.do(userId, steps())));
  // A set drops repeated numbers, so the lists are equal only if all six steps noted different
  // turns.
  expect(turns).toEqual([...new Set(turns)]);
});
