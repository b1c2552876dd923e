import { RequestError } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { GtmGameListEntry, GtmGameToPlay, GtmScoreMoveRequest, GtmScoreResult } from './records.ts';

/** The code with which a request fails that went down with its connection. It does so once there is a new one. */
const LOST = 'connection-lost';

/** Asks for the games of a book or, without one, for those that the service offers the user. */
export async function requestGameList(socket: WebSocketClient, cid: number | undefined): Promise<GtmGameListEntry[]> {
  const data = cid === undefined ? {} : { cid };
  return (await askUntilAnswered<{ games: GtmGameListEntry[] }>(socket, 'get-gtm-gameslist', data)).games;
}

/** Asks for a game by its id in the list of games, or by its own uuid. */
export function requestGame(socket: WebSocketClient, gtmGameId: number | string, isUuid: boolean) {
  return askUntilAnswered<GtmGameToPlay>(socket, 'get-gtm-game-to-play', { gtmGameId, isUuid });
}

/** Asks how many moves of both sides are opening, given the positions before each move. */
export async function requestOpeningLength(socket: WebSocketClient, gameId: number, fens: string[]): Promise<number> {
  const reply = await askUntilAnswered<{ plySkipped: number }>(socket, 'skip-gtm-opening', { gameId, fens });
  return Math.trunc(Number(reply.plySkipped)) || 0;
}

/** Has a guess scored. It is never sent twice: after a failure, the game's history says whether it has counted. */
export function scoreGuess(socket: WebSocketClient, guess: GtmScoreMoveRequest): Promise<GtmScoreResult> {
  return ask(socket, 'gtm-score-move', guess);
}

async function askUntilAnswered<Reply>(socket: WebSocketClient, eventName: string, data: object): Promise<Reply> {
  for (;;) {
    try {
      return await ask<Reply>(socket, eventName, data);
    } catch (error) {
      if ((error as Error).message !== LOST) throw error;
    }
  }
}

function ask<Reply>(socket: WebSocketClient, eventName: string, data: object): Promise<Reply> {
  let carrier = socket.getCarrierId();
  return new Promise((resolve, reject) => {
    const reconnected = () => {
      const current = socket.getConnectId();
      carrier ??= current; // the request had waited, and has just gone out
      if (carrier === current) return;
      done();
      reject(new RequestError(LOST));
    };
    const done = () => socket.unregisterHandler('connectionStarted', reconnected);
    socket.registerHandler('connectionStarted', reconnected);
    socket.sendPromise<Reply>(data, eventName).finally(done).then(resolve, reject);
    socket.watchFor(`${eventName}-result`);
  });
}
