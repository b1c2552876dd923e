import { runningTime } from '../time/running-time.ts';
import { inNextTurn } from './next-turn.ts';

/** How long a task may work before the page gets a chance to draw and react: half a frame. */
const SLICE_MS = 8;

let lastTurn = Promise.resolve();

/** Waits for a turn of the event loop that no other caller gets: several slices in one turn would block the page. */
function ownTurn(): Promise<void> {
  lastTurn = lastTurn.then(() => new Promise(inNextTurn));
  return lastTurn;
}

/**
 * Runs a long task in short slices, so that the page stays responsive. Resolves with the task's result. `nextTurn`
 * decides when the next slice may begin.
 */
export async function inSlices<Result>(steps: Iterator<unknown, Result>, nextTurn = ownTurn): Promise<Result> {
  for (;;) {
    await nextTurn();
    const end = runningTime() + SLICE_MS;
    do {
      const step = steps.next();
      if (step.done) return step.value;
    } while (runningTime() < end);
  }
}

/** Runs a task for `inSlices` without a pause. */
export function atOnce<Result>(steps: Iterator<unknown, Result>): Result {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}
