import { runningTime } from '../time/running-time.ts';
import { inNextTurn } from './next-turn.ts';

/** Milliseconds of work between two chances for the page to draw and to answer: half a frame. */
const SLICE = 8;

let lastTurn = Promise.resolve();

/** Waits for a turn of the event loop that no other long work has: ten slices in a row would make everybody wait. */
export function ownTurn(): Promise<void> {
  lastTurn = lastTurn.then(() => new Promise(inNextTurn));
  return lastTurn;
}

/** Does a task whose steps take a moment each, and leaves the page responsive meanwhile. Gives the task's result. */
export async function inSlices<Result>(steps: Iterator<unknown, Result>): Promise<Result> {
  for (;;) {
    await ownTurn();
    const end = runningTime() + SLICE;
    do {
      const step = steps.next();
      if (step.done) return step.value;
    } while (runningTime() < end);
  }
}

/** Does the same task at once. */
export function atOnce<Result>(steps: Iterator<unknown, Result>): Result {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
