/*
 * Merges two lists of steps without an open editor. A draft with `UnconfirmedPlugin` takes our
 * steps, `rebase` puts them over the others' ones, and `repairRebase` may change the draft once
 * more, so the answer is what the plugin holds at the very end.
 */
import type { Node } from 'prosemirror-model';
import { EditorState } from 'prosemirror-state';
import type { Step } from 'prosemirror-transform';
import { Logger } from '../../../foundation/logger.ts';
import { Draft } from './draft.ts';
import { rebase, repairRebase } from './rebase.ts';
import { UnconfirmedPlugin } from './unconfirmed-steps.ts';

const log = new Logger('book-merge');

/** Changes steps so that they fit on top of others'. Both were made on the document `base`. */
export function adaptSteps(base: Node, ours: readonly Step[], theirs: readonly Step[]): Step[] {
  const draft = new Draft(EditorState.create({ doc: base, plugins: [UnconfirmedPlugin] }));
  const own = () => UnconfirmedPlugin.getState(draft.getState())?.steps ?? [];
  const { tr } = draft.getState();
  for (const step of ours) tr.step(step);
  draft.dispatch(tr);
  const result = rebase(draft.getState(), own(), theirs);
  draft.dispatch(result.transaction.setMeta(UnconfirmedPlugin, { version: 0, steps: result.unconfirmed }));
  // A failed repair is only logged: the caller still gets the steps that the plugin holds.
  try {
    repairRebase(result, draft);
  } catch (error) {
    log.error(error, 'a merged book could not be repaired');
  }
  return own().map(({ step }) => step);
}
