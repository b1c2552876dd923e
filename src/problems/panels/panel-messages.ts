import { onMessage } from '../../foundation/net/element-socket.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { LatestRequest } from './latest-request.ts';

/** A wrong move that solvers have made, with the sum and the number of their ratings in each rated set. */
export interface Mistake
  extends Record<`${'blitz' | 'standard' | 'mixed'}_${'total_rating' | 'number_ratings'}`, number> {
  /** Counted from the problem's start. */
  move_num: number;
  to_move: string;
  movepgn: string;
  number_mistakes: number;
}

/** One of the user's own attempts at a problem. */
export interface PastAttempt {
  timestamp: number | string;
  correct: boolean;
  rating_change: number;
  seconds: number;
  problem_type: number;
  /** Long algebraic form, "|" and SAN; empty when there was none. */
  wrong_move?: string | null;
  /** Counted from the problem's start. */
  wrong_move_num?: number | null;
  tomove?: string;
}

/** One result of a session. That of an abandoned problem may lack its numbers. */
export interface SessionResultPoint {
  correct: boolean;
  /** The user's rating after the problem, and what the problem did to it. */
  rating?: number;
  change?: number;
  seconds?: number;
  /** Of all solvers. */
  av_seconds?: number;
  problem_id?: number;
  problem_rating?: number;
  startPosition?: string;
}

/** The last results in a set, oldest first. */
export interface SessionReply {
  problemSetId?: number;
  sessionData?: SessionResultPoint[];
  errorResult?: string;
}

/** A folder of problem sets or, without children, a set. */
export interface SetTreeNode {
  id: number | string;
  label?: string;
  /** The label is markup, not text. */
  name_escaped?: boolean;
  children?: SetTreeNode[];
  open?: boolean;
}

/** The sets of the type that was asked for. */
export interface SetTreeReply {
  tacticSetsTree?: SetTreeNode;
  endgameSetsTree?: SetTreeNode;
  errorResult?: string;
}

/** Asks for one of a problem's lists. `take` gets nothing when the request has failed. */
export function listRequest<Row>(
  socket: WebSocketClient,
  list: 'mistakes' | 'history',
  take: (rows?: Row[]) => void,
  life: AbortSignal,
): LatestRequest<{ problemId: number }, Record<string, Row[]>> {
  return new LatestRequest(socket, `get-problem-${list}`, (reply) => take(reply?.[list]), life);
}

/** Asks for the sets of a problem type. `take` gets nothing when the connection is lost. */
export function setTreeRequest(
  socket: WebSocketClient,
  take: (reply?: SetTreeReply) => void,
  life: AbortSignal,
): LatestRequest<{ problemSetType: number }, SetTreeReply> {
  return new LatestRequest(socket, 'get-problem-set-tree', take, life);
}

/** Asks for the user's last results in a set, again if the connection is lost. They come to `onSessionData`. */
export function requestSessionData(socket: WebSocketClient, problemSetId: number, sessionSize: number): void {
  const eventName = 'get-problem-session-data';
  socket.send({ eventName, data: { problemSetId, sessionSize } }, `${eventName}-result`);
}

/** Hands on the last results in a set, oldest first, whoever has asked for them. */
export function onSessionData(
  socket: WebSocketClient,
  take: (problemSetId: number, points: SessionResultPoint[]) => void,
  life: AbortSignal,
): void {
  const answered = (reply: SessionReply) => {
    if (!reply.errorResult && reply.sessionData) take(Number(reply.problemSetId), reply.sessionData);
  };
  onMessage(socket, 'get-problem-session-data-result', answered, life);
}

/** Gives 1 to 5 stars to a problem, or to a game of guess the move. No reply comes. */
export function sendVote(socket: WebSocketClient, isGame: boolean, targetId: number, quality: number): void {
  socket.send({ eventName: isGame ? 'vote-gtm-quality' : 'vote-quality', data: { quality, targetId } });
}
