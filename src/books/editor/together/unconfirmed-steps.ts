import type { Node } from 'prosemirror-model';
import { Plugin, type Transaction } from 'prosemirror-state';
import type { Step } from 'prosemirror-transform';

/** A step that the service hasn't confirmed. */
export interface OwnStep {
  step: Step;
  inverted: Step;
  origin: Transaction;
}

interface Unconfirmed {
  /** The service's version of the document, on which the steps are based. */
  version: number;
  steps: readonly OwnStep[];
}

/**
 * Collects the user's steps until the service has confirmed them. A transaction with others' steps, or with a
 * confirmation, has the new state as its metadata for this plugin.
 */
export const UnconfirmedPlugin: Plugin<Unconfirmed> = new Plugin<Unconfirmed>({
  state: {
    init: () => ({ version: 0, steps: [] }),
    apply(transaction, before) {
      const { steps, docs } = transaction;
      const next: Unconfirmed | undefined = transaction.getMeta(UnconfirmedPlugin);
      if (next || steps.length === 0) return next ?? before;
      const added = steps.map((step, i) => ({ step, inverted: step.invert(docs[i] as Node), origin: transaction }));
      return { ...before, steps: [...before.steps, ...added] };
    },
  },
});
