// The undo history. The library decides how much one undo reverts, and this file stores the steps for it. The library's own
// storage loses some of them when others' steps arrive.
//
// The rule: `step-log.ts` has all steps, no matter whose. A step that can be undone remembers its place there. Before it is
// reverted, it is adapted to all that follows. It only gets a new place when `rebase.ts` repeats it on top of others' steps.

import { history } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { type EditorState, Plugin, type SelectionBookmark, type StateField, type Transaction } from 'prosemirror-state';
import type { Step } from 'prosemirror-transform';
import { revertStep } from './apply-step.ts';
import type { Received } from './prosemirror-internals.ts';
import { REVERTED, StepLog } from './step-log.ts';

interface PastStep {
  /** The place in the log. */
  index: number;
  inverse: Step;
}

/** The steps that one undo or redo reverts. There may be none left, because others have changed the same text. */
interface Change {
  steps: readonly PastStep[];
  /** The selection from before, and the length of the log then. */
  selection: SelectionBookmark;
  start: number;
}

const hasSteps = ({ steps }: Change) => steps.length > 0;

const MAX_CHANGES = 100;

/** All that can be undone, or all that can be redone. The library calls these methods. */
class Past {
  readonly log: StepLog;
  readonly changes: readonly Change[];

  constructor(log: StepLog, changes: readonly Change[]) {
    this.log = log;
    this.changes = changes;
  }

  get eventCount(): number {
    return this.changes.filter(hasSteps).length;
  }

  /** Reverts the latest change. */
  popEvent({ tr }: EditorState) {
    const remaining = this.changes.filter(hasSteps);
    const change = remaining.pop();
    if (!change) return null;
    const reverted: number[] = [];
    const log = this.log.copy();
    for (const { index, inverse } of [...change.steps].reverse()) {
      revertStep(tr, inverse, log.wayFrom(index + 1));
      for (const step of tr.steps.slice(reverted.length)) {
        log.add(step, [index]);
        reverted.push(index);
      }
    }
    tr.setMeta(REVERTED, reverted);
    const selection = change.selection.map(log.wayFrom(change.start));
    return { transform: tr, selection, remaining: new Past(this.log, remaining) };
  }

  /** Adds steps to the latest change, or begins a new one if there is a selection. */
  addTransform({ steps, docs }: Transaction, selection: SelectionBookmark | undefined): Past {
    const start = this.log.length;
    const changes = this.changes.slice(-MAX_CHANGES);
    const change = selection ? { steps: [], selection, start } : changes.pop();
    const added = steps.map((step, i) => ({ index: start + i, inverse: step.invert(docs[i] as Node) }));
    return change ? new Past(this.log, [...changes, { ...change, steps: [...change.steps, ...added] }]) : this;
  }

  addMaps(): Past {
    return this;
  }

  /** Called for a transaction with others' steps. The user's steps that it repeats get new places in the log. */
  rebased({ steps, docs }: Transaction, { repeated }: Received): Past {
    const { length } = this.log;
    const follow = (past: PastStep): PastStep | PastStep[] =>
      repeated
        .get(length - past.index)
        ?.map((i) => ({ index: length + i, inverse: (steps[i] as Step).invert(docs[i] as Node) })) ?? past;
    const adapt = (change: Change) => ({ ...change, steps: change.steps.flatMap(follow) });
    return new Past(this.log, this.changes.map(adapt));
  }
}

export function undoHistory(): Plugin {
  const { spec } = history();
  const state = spec.state as StateField<Record<'done' | 'undone', Past>>;
  const nothing = new Past(new StepLog(), []);
  const init: typeof state.init = (config, editor) =>
    Object.assign(state.init(config, editor), { done: nothing, undone: nothing });
  const apply: typeof state.apply = (transaction, past, before, after) => {
    const next = state.apply(transaction, past, before, after);
    if (transaction.steps.length === 0) return next;
    // After a change, the library has put an empty storage of its own in place of what could be redone.
    const [done, undone] = [next.done.changes, next.undone.changes ?? []];
    const all = past.done.log.after(transaction);
    const log = all.copy(Math.min(all.length, ...[...done, ...undone].map(({ start }) => start)));
    return Object.assign(next, { done: new Past(log, done), undone: new Past(log, undone) });
  };
  return new Plugin({ ...spec, state: { ...state, init, apply } });
}
