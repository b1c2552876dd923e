import { exchange } from '../../foundation/net/ask.ts';

/** How one round through a looping set went. */
export type Loop = {
  /** Its number, from 0. */
  lc: number;
  /** Problems done. */
  done: number;
  /** When it began and ended: milliseconds since 1970, or a date's text. */
  sl: number | string;
  el?: number | string | null;
  /** Seconds spent on its problems. */
  spent: number;
  /** From 0 to 1. */
  accuracy: number;
  /** The performance rating. */
  perf: number;
};

/** All loops of a set, the oldest first. */
interface LoopsReply {
  loops?: Loop[];
}

export interface LoopingSet {
  problemSetId: number | undefined;
  /** The loop that the app shows, from 0. Another device may have begun a later one. */
  loopCounter?: number | undefined;
}

/** The user's rounds through a looping set. */
export const loopMessages = {
  'get-looping-stats': exchange<LoopingSet, LoopsReply>(),
  /** Returns to the beginning of the first loop. */
  'reset-looping-set': exchange<LoopingSet, object>(),
  /** Ends the loop `loopCounter`, if it is still the current one and has attempts. */
  'finish-looping-loop': exchange<LoopingSet, object>({ doneCode: 'currentLoopEmpty' }),
};
