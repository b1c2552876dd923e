import { expect, test } from 'vitest';
import { describeTactic } from '../../../service/problems/tactic-answers.ts';
import { readTactics } from '../../../service/problems/tactics.ts';
import type { BoardState } from '../../chess/board-state.ts';
import type { Move } from '../../chess/move.ts';
import { findHead, givesMate, judgeMove, type Verdict } from './alternatives.ts';
import { readSolution, type Solution } from './read-solution.ts';
import { SolutionWalk } from './solution-walk.ts';

/** What a legal move deserves: a mate solves, a win or one as good as the solution gets another try, all else fails. */
function deserved(move: Move, expected: Move): Verdict {
  if (move.equals(expected) || givesMate(move)) return 'correct';
  const { isMate = false, score = 0 } = findHead(expected, expected)?.eval ?? {};
  const own = findHead(expected, move)?.eval;
  // No engine has looked at a move without a record. But where the solution mates in two, others that do can be found.
  if (!own) return isMate && score > 0 && score < 3 && forcesMate(move) ? 'try-again' : 'wrong';
  const isGood = own.isMate ? own.score > 0 : own.score >= 175 || (!isMate && score - own.score < 65);
  return isGood ? 'try-again' : 'wrong';
}

/** Whether a move mates with the next one, whatever the reply. */
function forcesMate(move: Move): boolean {
  const state = move.getAfterMoveState();
  const replies = state?.getCandidateMoves() ?? [];
  return replies.length > 0 && replies.every((reply) => canMate((state as BoardState).getStateAfterMove(reply)));
}

function canMate(state: BoardState): boolean {
  return state.getCandidateMoves().some((move) => state.getStateAfterMove(move).isCheckmate());
}

function legalMoves(state: BoardState): Move[] {
  const moves = state.getCandidateMoves();
  for (const move of moves) move.setBoardState(state);
  return moves;
}

/** Solves a problem by its main line. Gives the moves of both sides, and every move that is judged unfairly. */
function solve(solution: Solution): { line: string; unfair: string[] } {
  const walk = new SolutionWalk(solution, {});
  const line: (Move | undefined)[] = [];
  const unfair: string[] = [];
  for (let isSolved = false; !isSolved; ) {
    const expected = walk.cursor;
    for (const move of legalMoves(expected.getBoardState() as BoardState)) {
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

test('every problem of the service is solved by its main line, and each legal move on the way gets what it deserves', () => {
  const tactics = readTactics();
  const solved = tactics.map((tactic) => solve(readSolution(describeTactic(tactic)) as Solution));
  expect(solved.flatMap(({ unfair }) => unfair)).toEqual([]);
  expect(solved.map(({ line }) => line)).toEqual(tactics.map(({ moves }) => moves));
});
