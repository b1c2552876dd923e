import { expect, test } from 'vitest';
import { describeTactic } from '../../../service/problems/tactic-answers.ts';
import { readTactics } from '../../../service/problems/tactics.ts';
import type { Move } from '../../chess/move.ts';
import { givesMate, judgeMove, type Verdict } from './alternatives.ts';
import { readSolution, type Solution } from './read-solution.ts';
import { SolutionWalk } from './solution-walk.ts';

/** What a player would expect of an engine's line: a mate solves, a win deserves another try, all else fails. */
function deserved(head: Move, expected: Move): Verdict {
  if (head.equals(expected) || givesMate(head)) return 'correct';
  const { isMate, score = 0 } = head.eval ?? {};
  return (isMate ? score > 0 : score >= 175) ? 'try-again' : 'wrong';
}

/** Solves a problem by its main line. Gives the moves of both sides, and every move that is judged unfairly. */
function solve(solution: Solution): { line: string; unfair: string[] } {
  const walk = new SolutionWalk(solution, {});
  const line: (Move | undefined)[] = [];
  const unfair: string[] = [];
  for (let isSolved = false; !isSolved; ) {
    const expected = walk.cursor;
    for (const move of [expected, ...(expected.variations ?? [])]) {
      const verdict = judgeMove(move, walk.expectation);
      if (verdict !== deserved(move, expected)) unfair.push(`${move.toLALG()} is ${verdict} in ${move.toFen()}`);
    }
    walk.accept();
    line.push(expected);
    const reply = walk.afterMove(expected) === 'solved' ? undefined : walk.next();
    if (reply) line.push(reply.move);
    isSolved = reply?.state !== 'your-move';
  }
  return { line: line.map((move) => move?.toLALG()).join(' '), unfair };
}

test("every problem of the service is solved by its main line, and its alternatives get the engine's verdict", () => {
  const tactics = readTactics();
  const solved = tactics.map((tactic) => solve(readSolution(describeTactic(tactic)) as Solution));
  expect(solved.flatMap(({ unfair }) => unfair)).toEqual([]);
  expect(solved.map(({ line }) => line)).toEqual(tactics.map(({ moves }) => moves));
});
