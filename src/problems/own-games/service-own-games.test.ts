/*
 * Runs through the problems that the service reads from games, checks each one's solution and game
 * line, and collects the kinds of task it meets.
 */
import { expect, test } from 'vitest';
import { readOwnProblems } from '../../../service/problems/own-games.ts';
import { BoardState } from '../../chess/board-state.ts';
import { WHITE } from '../../chess/piece.ts';
import { readSolution } from '../solution/read-solution.ts';
import { judgeLine } from './line-verdict.ts';
import { positionsOf } from './progress.ts';

test("the service's games hold problems for both sides, to win and to hold, and each game move fails", () => {
  const kinds = new Set<string>();
  for (const { own, ...problem } of readOwnProblems()) {
    const solution = readSolution(problem);
    if (typeof solution === 'string' || !own) throw new Error(`${problem.position}: ${solution}`);
    const played = own.played.line.split(' ');
    // positionsOf stops at the first move that can't be played, so equal lengths mean that the
    // whole line is legal.
    expect(positionsOf(new BoardState(solution.first.toFen()), played)).toHaveLength(played.length);
    expect(judgeLine(own.best, own.played)).toBe('fail');
    const task = own.best.isMate || own.best.score >= 150 ? 'win' : 'hold';
    kinds.add(`${solution.solver === WHITE ? 'white' : 'black'} ${task}`);
  }
  // This also fails when no problems were read, which the loop alone would let pass.
  expect([...kinds].sort()).toEqual(['black hold', 'black win', 'white hold', 'white win']);
});
