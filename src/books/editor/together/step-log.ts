import type { Transaction } from 'prosemirror-state';
import { Mapping, type Step, type StepMap } from 'prosemirror-transform';
import { mapOf } from './apply-step.ts';
import { receivedSteps } from './prosemirror-internals.ts';
import { addedBy, sizeOf } from './ranges.ts';

/** The metadata of an undo or a redo: for each of its steps, the index of the one that it reverts. */
export const REVERTED = 'reverted';

const MAX_UNUSED_MAPS = 500;

/**
 * Reverted steps, each with the step that has reverted it, by their indices. If a step is reverted a second time, the second
 * reverting step counts as reverting the first.
 */
type Pairs = Map<number, number>;

/** Maps positions through steps. Those in deleted text are found again if a later step has restored it. */
class Way extends Mapping {
  private readonly _reverting: Pairs;
  private readonly _start: number;

  constructor(maps: readonly StepMap[], reverting: Pairs, start: number, from: number, to: number) {
    super(maps, [], from, to);
    this._reverting = reverting;
    this._start = start;
  }

  override getMirror(index: number): number | undefined {
    const later = this._reverting.get(this._start + index);
    return later && later - this._start;
  }

  override slice(from = 0, to = this.to): Way {
    return new Way(this.maps, this._reverting, this._start, from, to);
  }
}

/** The maps of all steps in a book, no matter whose. */
export class StepLog {
  length: number;
  /** The index of the first step that isn't forgotten. */
  private readonly _start: number;
  /** Older logs share these with the latest one, and ignore what comes after their `length`. */
  private readonly _maps: StepMap[];
  private readonly _reverting: Pairs;
  /** The pairs that can be left out with all steps between them, because together they have changed nothing. */
  private readonly _closed: Pairs;

  constructor(start = 0, maps: StepMap[] = [], reverting: Pairs = new Map(), closed: Pairs = new Map()) {
    this._start = start;
    this.length = start + maps.length;
    this._maps = maps;
    this._reverting = reverting;
    this._closed = closed;
  }

  /** Maps positions through all steps from an index on. */
  wayFrom(index: number): Mapping {
    const { _start: start, length } = this;
    const last = this._closed.get(index) ?? length;
    if (last < length) return this.wayFrom(last + 1);
    return new Way(this._maps, this._reverting, start, index - start, length - start);
  }

  /** Returns a log to which steps can be added. May forget the steps before an index. */
  copy(from = this._start): StepLog {
    const { _start: start, length } = this;
    const canShare = length === start + this._maps.length && from - start < MAX_UNUSED_MAPS;
    if (canShare) return new StepLog(start, this._maps, this._reverting, this._closed);
    const part = (pairs: Pairs) => new Map([...pairs].filter(([first, last]) => first >= from && last < length));
    return new StepLog(from, this._maps.slice(from - start, length - start), part(this._reverting), part(this._closed));
  }

  /** Adds a step. `reverted` are the indices of those that it reverts. */
  add(step: Step, reverted: readonly number[]): void {
    const map = mapOf(step);
    const index = this.length++;
    this._maps.push(map);
    for (let latest of reverted) {
      for (let at = this._reverting.get(latest); at !== undefined; at = this._reverting.get(at)) latest = at;
      if (latest < this._start || latest === index) continue;
      const old = this._maps[latest - this._start] as StepMap;
      // If others have written in the deleted text, the step may restore only a part of it.
      if (sizeOf(addedBy([map])) !== sizeOf(addedBy([old.invert()]))) continue;
      this._reverting.set(latest, index);
      const { from, to } = this.wayFrom(latest + 1);
      // The step may also leave a part of the added text to another one.
      const isWhole = sizeOf(addedBy([map.invert()])) === sizeOf(addedBy([old]));
      if (isWhole && to - from === 1) this._closed.set(latest, index);
    }
  }

  /** Returns the log with the steps of a transaction. */
  after(transaction: Transaction): StepLog {
    const { length } = this;
    const { steps, mapping } = transaction;
    const reverted: number[] = transaction.getMeta(REVERTED) ?? [];
    const received = receivedSteps(transaction);
    const ages = [...(received?.repeated.keys() ?? [])];
    const log = this.copy();
    for (const [cut, pasted] of received?.takenBack ?? []) {
      if (!log._reverting.has(length - cut)) log._reverting.set(length - cut, length - pasted);
    }
    for (const [i, step] of steps.entries()) {
      const earlier = ages[i] ? [length - ages[i]] : reverted.slice(i, i + 1);
      const mirror = mapping.getMirror(i) ?? i;
      log.add(step, mirror < i ? [...earlier, length + mirror] : earlier);
    }
    return log;
  }
}
