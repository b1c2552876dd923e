import { askUntilAnswered, changeOnce } from '../../foundation/net/lost-requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';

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
export interface LoopsReply {
  loops?: Loop[];
}

/** Asks for all loops of a set so far. Fails with the server's code. */
export async function requestLoops(socket: WebSocketClient, problemSetId: number | undefined): Promise<Loop[]> {
  const ask = () => socket.sendQueuedPromise<LoopsReply>({ problemSetId }, 'get-looping-stats');
  const { loops = [] } = await askUntilAnswered(socket, ask);
  return loops;
}

/** Has a set begin anew with its first loop. Fails with the server's code. */
export function resetLoopingSet(socket: WebSocketClient, problemSetId: number | undefined): Promise<object> {
  return askUntilAnswered(socket, () => socket.sendQueuedPromise({ problemSetId }, 'reset-looping-set'));
}

/** Ends the current loop. Fails with the server's code: "currentLoopEmpty" for a loop without attempts. */
export function finishLoop(socket: WebSocketClient, problemSetId: number | undefined): Promise<object> {
  const finish = () => socket.sendQueuedPromise<object>({ problemSetId }, 'finish-looping-loop');
  return changeOnce(socket, finish, 'currentLoopEmpty');
}
