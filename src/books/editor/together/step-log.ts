import type { Transaction } from 'prosemirror-state';
import { Mapping, type Step, type StepMap } from 'prosemirror-transform';
import { mapOf } from './apply-step.ts';
import { receivedSteps } from './prosemirror-internals.ts';
import { addedBy, sizeOf } from './ranges.ts';

/** The metadata of an undo or a redo: for each of its steps, the index of the one that it reverts. */
export const REVERTED = 'reverted';

/** Maps positions through steps. Those in deleted text are found again if a later step has restored it. */
class Way extends Mapping {
  private readonly _reverting: ReadonlyMap<number, number>;

  constructor(maps: readonly StepMap[], reverting: ReadonlyMap<number, number>, from?: number, to?: number) {
    super(maps, [], from, to);
    this._reverting = reverting;
  }

  override getMirror(index: number): number | undefined {
    return this._reverting.get(index);
  }

  override slice(from?: number, to?: number): Way {
    return new Way(this.maps, this._reverting, from, to);
  }
}

/** The maps of all steps in a book, no matter whose. */
export class StepLog {
  private readonly _maps: StepMap[];
  /** Which step has reverted which, by their indices. If one is reverted several times, each reverts the one before. */
  private readonly _reverting: Map<number, number>;

  constructor(maps: StepMap[] = [], reverting = new Map<number, number>()) {
    this._maps = maps;
    this._reverting = reverting;
  }

  get length(): number {
    return this._maps.length;
  }

  /** Maps positions through all steps from an index on. */
  wayFrom(index: number): Mapping {
    return new Way(this._maps, this._reverting, index);
  }

  copy(): StepLog {
    return new StepLog([...this._maps], new Map(this._reverting));
  }

  /** Adds a step, which reverts others. */
  add(step: Step, reverted: readonly number[]): void {
    const map = mapOf(step);
    const index = this._maps.push(map) - 1;
    for (let latest of reverted) {
      for (let at = this._reverting.get(latest); at !== undefined; at = this._reverting.get(at)) latest = at;
      if (latest < 0 || latest === index) continue;
      // Others may have written in a text that was deleted twice. Then it isn't the same any more.
      const deleted = addedBy([(this._maps[latest] as StepMap).invert()]);
      if (sizeOf(addedBy([map])) === sizeOf(deleted)) this._reverting.set(latest, index);
    }
  }

  /** Returns the log with the steps of a transaction. */
  after(transaction: Transaction): StepLog {
    const { length } = this;
    const { steps, mapping } = transaction;
    const reverted: number[] = transaction.getMeta(REVERTED) ?? [];
    const count = receivedSteps(transaction)?.count ?? 0;
    if (reverted.length + count === 0) return new StepLog([...this._maps, ...steps.map(mapOf)], this._reverting);
    const log = this.copy();
    for (const [i, step] of steps.entries()) {
      const earlier = i < count ? [length - 1 - i] : reverted.slice(i, i + 1);
      const mirror = mapping.getMirror(i) ?? i;
      log.add(step, mirror < i ? [...earlier, length + mirror] : earlier);
    }
    return log;
  }

  /** Returns the log without its beginning. The other steps get new indices. */
  withoutFirst(count: number): StepLog {
    const pairs = [...this._reverting].filter(([step]) => step >= count);
    return new StepLog(this._maps.slice(count), new Map(pairs.map(([step, later]) => [step - count, later - count])));
  }
}
