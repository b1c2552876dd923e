/*
 * Keeps the callers that have asked for their status and sends each a count of games, of own
 * turns, and the shortest clock among those turns. A question leads to `hear`, a change in a game
 * to `gameChanged`, and both end in `_tell`, which counts afresh from the rooms.
 */
import { addresses, type Caller, type Department, type Stanza } from '../switchboard.ts';
import { xml } from '../xml.ts';
import type { GameRecord } from './game.ts';
import type { Rooms } from './rooms.ts';

/** Tells users how many of their games wait for them: when they ask, and whenever that may have changed. */
export class Status implements Department {
  private readonly _rooms: Rooms;
  private readonly _callers = new Set<Caller>();

  constructor(rooms: Rooms) {
    this._rooms = rooms;
  }

  hear({ caller }: Stanza): void {
    // From now on the caller also gets news unasked, until `forget`.
    this._callers.add(caller);
    this._tell(caller);
  }

  forget(caller: Caller): void {
    this._callers.delete(caller);
  }

  gameChanged({ white, black }: GameRecord): void {
    for (const caller of this._callers) if ([white, black].includes(caller.name)) this._tell(caller);
  }

  private _tell(caller: Caller): void {
    const games = this._rooms.gamesOf(caller.name);
    const own = games.filter((game) => game.sideOf(caller.name) === game.toMove);
    // Without a game to move in, this is `Infinity`, so the clock is left undefined below.
    const shortest = Math.min(...own.map((game) => game.timeLeft(game.toMove)));
    const counts = { total_games: games.length, your_turn: own.length };
    const status = { ...counts, shortest_clock: own.length > 0 ? Math.floor(shortest) : undefined };
    caller.send('message', { from: addresses.component('status') }, xml('status', status));
  }
}
