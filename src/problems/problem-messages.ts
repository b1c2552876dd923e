import type { WebSocketClient } from '../foundation/net/socket.ts';

/** Names the problem whose game is looked for. The names are those in its solution, or empty. */
export interface SourceRequest {
  problemId: number | undefined;
  /** For a problem from one of the user's own games. */
  userGameId?: number;
  whiteName: string;
  blackName: string;
}

/** The game from which a problem was taken. */
export interface SourceGameRecord {
  game_id: number | string;
  /** Names come with the escapes of a chat address. */
  white?: string;
  black?: string;
  elowhite?: number | string;
  eloblack?: number | string;
  /** Seconds since 1970, or a date as PGN writes it. */
  date?: number | string;
  site?: string;
  event?: string;
  /** Its parts have a colon between them. */
  opening_name?: string;
  eco?: string;
  /** "w", "b" or "d". */
  result?: string;
  toMove?: string;
}

/** The answer to the question where a problem comes from. */
export interface ProblemSource {
  problemId?: number;
  sourceGame?: SourceGameRecord;
  /** The game is one of the user's own. */
  userGame?: boolean;
}

/** Asks for a problem's game, again if the connection is lost. The answer is "get-problem-source-result". */
export function requestSource(socket: WebSocketClient, data: SourceRequest): void {
  socket.send({ eventName: 'get-problem-source', data }, 'get-problem-source-result');
}

/** Takes a faulty problem out of all sets; for moderators only. The answer is "disable-problem-result". */
export function sendDisable(socket: WebSocketClient, problemId: number): void {
  socket.send({ eventName: 'disable-problem', data: { problemId } });
}
