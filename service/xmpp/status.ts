/*
 * Each call of `hear` sends the caller one message with the number of their games and of those in
 * which they are to move.
 */
import type { Rooms } from './rooms.ts';
import { addresses, type Department } from './switchboard.ts';
import { xml } from './xml.ts';

/** Tells a user how many of his games wait for him. */
export function statusOf(rooms: Rooms): Department {
  return {
    hear: ({ caller }) => {
      const games = rooms.gamesOf(caller.name);
      const own = games.filter((game) => game.sideOf(caller.name) === game.toMove);
      // Without such games this is Infinity, so `shortest_clock` is left undefined below.
      const shortest = Math.min(...own.map((game) => game.timeLeft(game.toMove)));
      const counts = { total_games: games.length, your_turn: own.length };
      const status = { ...counts, shortest_clock: own.length > 0 ? Math.floor(shortest) : undefined };
      caller.send('message', { from: addresses.component('status') }, xml('status', status));
    },
  };
}
