/*
 * Checks the masters' games as they are read from the data file. Every game is replayed by the
 * app's own chess rules, and the verdicts are compared with the legal moves on the way.
 */
import { expect, test } from 'vitest';
import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import { Move } from '../../src/chess/move.ts';
import { legalMoves } from '../../src/chess/rules/legal-moves.ts';
import { play } from '../../src/chess/rules/playing.ts';
import { readMasterGames } from './master-games.ts';

/** A verdict as a number: a mate is worth more than anything else, the quicker the more. */
function worth(verdict: string): number {
  if (!verdict.startsWith('#')) return Number(verdict);
  // "#3" gives 99997 and "#-3" gives -99997, so a late mate against the mover ranks above a quick
  // one.
  const moves = Number(verdict.slice(1));
  return Math.sign(moves) * 100_000 - moves;
}

const sorted = (moves: Iterable<string>) => [...moves].sort().join(' ');

test('every legal move of the guessed side is judged in all games, the best first', () => {
  const games = readMasterGames();
  expect(games.length).toBeGreaterThanOrEqual(40);
  for (const { white, black, moves, colour, judged } of games) {
    const state = new BoardState(INITIAL_FEN);
    // Advanced just at the guessed side's plies, so that entries and positions stay in step.
    const positions = judged.values();
    for (const [ply, played] of moves.split(' ').entries()) {
      const place = `${white} - ${black}, ply ${ply}`;
      const codes = new Map([...legalMoves(state, state.toMove)].map((code) => [Move.fromCode(code).toLALG(), code]));
      if (ply % 2 === (colour === 'w' ? 0 : 1)) {
        const lines = (positions.next().value ?? '').split(',').map((line) => line.split(' '));
        expect(sorted(lines.map(([, move = '']) => move)), place).toBe(sorted(codes.keys()));
        const worths = lines.map(([verdict = '']) => worth(verdict));
        // Compares the numbers and not the moves, so moves of equal worth may come in any order.
        expect(worths.join(), place).toBe(worths.toSorted((a, b) => b - a).join());
      }
      play(state, codes.get(played) ?? expect.fail(`${place}: ${played} is not legal`));
    }
    // An entry left over here would mean more verdicts than moves.
    expect(positions.next().done, `${white} - ${black}`).toBe(true);
  }
});
