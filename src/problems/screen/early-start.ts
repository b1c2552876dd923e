import type { ProblemKind } from '../problem-kinds.ts';
import { openStartDialog, type StartChoices } from './start-dialog.ts';

/** Passes the guest's choices to the trainer. Undefined if there is no early dialog, or if it has a trainer. */
let connect: ((trainer: StartChoices) => void) | undefined;

/** Opens the start dialog before the trainer's code loads. What the guest chooses waits for the trainer. */
export function offerEarlyStart(kind: ProblemKind): void {
  const trainer = new Promise<StartChoices>((resolve) => {
    connect = resolve;
  });
  const choose = (choice: keyof StartChoices) => () => void trainer.then((choices) => choices[choice]());
  openStartDialog(kind, { start: choose('start'), closed: choose('closed') }, { classes: 'ov-early-start' });
}

/** Passes the guest's choices to the trainer. Returns false if there was no early dialog, or if it has a trainer. */
export function takeEarlyStart(trainer: StartChoices): boolean {
  const wasOffered = connect !== undefined;
  connect?.(trainer);
  connect = undefined;
  return wasOffered;
}
