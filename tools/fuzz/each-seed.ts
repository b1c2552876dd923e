import { inject, vi } from 'vitest';
import { type Dice, seeded } from '../../src/chess/test-games.ts';

declare module 'vitest' {
  interface ProvidedContext {
    seconds: number;
    firstSeed: number;
  }
}

const MAX_SHOWN_STEPS = 20;

/**
 * Calls `run` with the dice of one seed after another until the time is up. `run` adds its steps to the log. Errors are
 * thrown in the end, each with its seed and the last steps before it.
 */
export async function eachSeed(run: (dice: Dice, log: string[]) => Promise<void>): Promise<void> {
  const end = vi.getRealSystemTime() + inject('seconds') * 1000;
  const firstSeed = inject('firstSeed');
  const faults: Error[] = [];
  let seed = firstSeed;
  let steps = 0;
  for (; seed === firstSeed || vi.getRealSystemTime() < end; seed++) {
    const log: string[] = [];
    await run(seeded(seed), log).catch(({ name, message, stack }: Error) => {
      // A new error, because the message of a browser's own can't be changed.
      const text = [`Seed ${seed}`, ...log.slice(-MAX_SHOWN_STEPS), message].join('\n');
      faults.push(Object.assign(new Error(text), { name, stack }));
    });
    steps += log.length;
  }
  console.log(`Seeds ${firstSeed} to ${seed - 1}: ${steps} steps, ${faults.length} faults`);
  if (faults.length > 0) throw new AggregateError(faults);
}
