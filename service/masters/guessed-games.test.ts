/*
 * Checks that what `writeSolution` writes can be read back by the app's `Solution`, with the
 * verdicts at the right positions.
 */
import { expect, test } from 'vitest';
import { Solution } from '../../src/analysis/masters/solution.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import type { Move } from '../../src/chess/move.ts';
import { isBetter } from '../../src/chess/quality/compare.ts';
import { Store } from '../storage/store.ts';
import { Attempts } from './attempts.ts';
import { GuessedGames, writeSolution } from './guessed-games.ts';

const sorted = (moves: readonly Move[]) => moves.map((move) => move.toLALG()).sort();

test('the app finds a verdict on every legal move of the player, the best first', () => {
  const store = new Store();
  for (const game of new GuessedGames(store, new Attempts(store)).all.slice(0, 3)) {
    const solution = Solution.read(writeSolution(game));
    for (let ply = 0; !solution.next.atEnd; ply++, solution.advance()) {
      const { variations = [] } = solution.next;
      // White moves at the even plies, as these games begin from the initial position.
      const isPlayers = ply % 2 === (game.colour === 'w' ? 0 : 1);
      // At the opponent's plies the expected list is empty, so variations that slipped to a
      // neighbouring ply fail too.
      const legal = isPlayers ? new BoardState(solution.next.toFen()).getCandidateMoves() : [];
      expect(sorted(variations), `${game.white}, ply ${ply}`).toEqual(sorted(legal));
      const best = solution.best().verdict;
      // Moves as good as the best may stand beside it, but none may beat it.
      expect(variations.filter((move) => isBetter(solution.judge(move).verdict, best))).toEqual([]);
    }
  }
});
