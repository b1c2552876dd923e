import type { WebSocketClient } from '../../foundation/net/socket.ts';

/** Names the problem whose game is looked for. The names are those in its solution, or empty. */
export interface SourceRequest {
  problemId: number | undefined;
  /** For a problem from one of the user's own games. */
  userGameId?: number;
  whiteName: string;
  blackName: string;
}

/** Asks for a problem's game, again if the connection is lost. The answer is "get-problem-source-result". */
export function requestSource(socket: WebSocketClient, data: SourceRequest): void {
  socket.send({ eventName: 'get-problem-source', data }, 'get-problem-source-result');
}

/** Takes a faulty problem out of all sets; for moderators only. The answer is "disable-problem-result". */
export function sendDisable(socket: WebSocketClient, problemId: number): void {
  socket.send({ eventName: 'disable-problem', data: { problemId } });
}
