/*
 * Follows a missed chance from a finished online game to a stored problem. A short game with a
 * made-up analysis goes through missedOnline, and what it returns is put into Tactics, which must
 * tell known problems from new ones and find them again when it is built anew from the same store.
 */
import { expect, test } from 'vitest';
import type { User } from '../accounts/accounts.ts';
import { Store } from '../storage/store.ts';
import type { GameRecord } from '../xmpp/games/game.ts';
import { missedOnline } from './missed-online.ts';
import type { Tactic } from './tactic.ts';
import { Tactics } from './tactics.ts';

const user = (username: string) => ({ username, preferences: {} }) as User;

test('what a player has missed in a game online becomes their own problem, and stays one', async () => {
  // Black's g8f6, at index 5, allows mate on f7; it is the mistake that the test is about.
  const moves = ['e2e4', 'e7e5', 'd1h5', 'b8c6', 'f1c4', 'g8f6', 'h5f7'];
  const record: GameRecord = {
    ...{ id: 'g7', white: 'anna', black: 'ben', rated: true, initTime: 300, perMoveTime: 0, maxTime: 0 },
    ...{ ratings: { white: 1500, black: 1600 }, position: '', ply: 8, times: { white: 1, black: 1 } },
    moves: moves.map((mv) => ({ mv, thinkTime: 1, timeRemaining: 1 })),
    outcome: { type: 'won', side: 'white', reason: 'checkmate' },
  };
  // Each ply gets a single line here. missedOnline skips plies without a second line to compare,
  // so only the one that `judge` rewrites can become a problem.
  const analysis = moves.map((moveMade) => ({ moveMade, evals: [{ pv: [moveMade], isMate: false, score: 10 }] }));
  const mated = { pv: ['g8f6', 'h5f7'], isMate: true, score: -1 };
  const parried = (move: string, score: number) => ({ pv: [move, 'h5f3'], isMate: false, score });
  // Sets how good Black's second-best move is. Only if it is clearly worse than g7g6 is there a
  // single right answer.
  const judge = (score: number) => {
    analysis[5] = { moveMade: 'g8f6', evals: [parried('g7g6', 5), parried('d8e7', score), mated] };
  };
  judge(0); // a second good move
  expect(missedOnline(user('ben'), record, analysis)).toEqual([]);
  judge(-400);

  expect(missedOnline(user('anna'), record, analysis)).toEqual([]);
  const [missed, ...others] = missedOnline(user('ben'), record, analysis);
  // The problem starts with the opponent's move before the mistake, f1c4, and its solution is the
  // best line, not the move played. The game id 7 is "g7" without its first letter.
  expect([missed, others]).toMatchObject([{ prevmove: 'f1c4', moves: 'g7g6 h5f3', own: { ply: 5, gameId: 7 } }, []]);

  // In another game it is the same problem, but for another player a new one.
  const store = new Store();
  const tactics = new Tactics(store, []);
  tactics.add(missed as Tactic);
  // Only the game's id differs, so it counts as known.
  const [again] = missedOnline(user('ben'), { ...record, id: 'g8' }, analysis);
  const [other] = missedOnline(user('cleo'), { ...record, black: 'cleo' }, analysis);
  expect([again, other].map((tactic) => tactics.has(tactic as Tactic))).toEqual([true, false]);
  tactics.add(other as Tactic);
  expect([tactics.countOwn('ben'), tactics.countOwn('anna')]).toEqual([1, 0]);
  const players = (known: Tactics) => [1, 2].map((id) => known.find(id)?.own?.game.player);
  expect(players(tactics)).toEqual(['ben', 'cleo']);
  // A second Tactics on the same store must give the same ids to the same problems.
  expect(players(new Tactics(store, []))).toEqual(['ben', 'cleo']);

  // Older versions have kept the problems of all players together.
  const older = new Store();
  // Cleo's problem is put in first this time, so the ids must follow the order of the old list.
  for (const tactic of [other, missed] as Tactic[]) {
    older.list('book-tactics').push(tactic);
    older.list('tactics-known').push(`${tactic.own?.game.player} ${tactic.position} ${tactic.prevmove}`);
  }
  await Promise.resolve(); // now they are saved
  expect(players(new Tactics(older, []))).toEqual(['cleo', 'ben']);
});
