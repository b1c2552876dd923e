import type { ProblemKind } from '../problem-kinds.ts';
import { openStartDialog, type StartChoices } from './start-dialog.ts';

interface EarlyStart {
  /** What the guest has chosen before the trainer's code had loaded. */
  readonly chosen: (keyof StartChoices)[];
  trainer?: StartChoices;
}

let early: EarlyStart | undefined;

/** Opens the start dialog before the trainer's code loads. Call it only once. */
export function offerEarlyStart(kind: ProblemKind): void {
  const offer: EarlyStart = { chosen: [] };
  const choose = (choice: keyof StartChoices) => {
    if (offer.trainer) offer.trainer[choice]();
    else offer.chosen.push(choice);
  };
  const choices = { start: () => choose('start'), closed: () => choose('closed') };
  openStartDialog(kind, choices, { classes: 'ov-early-start' });
  early = offer;
}

/** Passes the guest's choices to the trainer. Returns false if there was no early dialog, or if it has a trainer. */
export function takeEarlyStart(trainer: StartChoices): boolean {
  if (!early || early.trainer) return false;
  early.trainer = trainer;
  for (const choice of early.chosen) trainer[choice]();
  return true;
}
