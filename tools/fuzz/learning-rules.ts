import { expect } from 'vitest';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import { nameOf } from '../../src/openings/control/move-references.ts';
import type { Answer } from '../../src/openings/model/learning-data.ts';
import type { RepertoireMoveNode } from '../../src/openings/model/move-node.ts';
import type { Repertoire } from '../../src/openings/model/repertoire.ts';

// What learners expect, worked out plainly from their moves and answers, without the figures of the app.

const isRight = ({ c }: Answer) => c;

/** The moves that are trained: those of the learner's side that aren't disabled. */
export const trainedMoves = (repertoire: Repertoire): RepertoireMoveNode[] =>
  repertoire
    .collectMoves()
    .filter((move) => move.mover === repertoire.ourColour && move.enabledForRepertoire(repertoire));

/**
 * How many moves of a repertoire are due, how many are learnt, and how many there are. A move counts only if an enabled
 * line leads to it.
 */
export function figuresOf(repertoire: Repertoire) {
  const enabled = repertoire.collectMoves().filter((move) => move.enabledForRepertoire(repertoire));
  const reached = new Set([repertoire.startPositionFen]);
  for (const key of reached) for (const { fromKey, toKey } of enabled) if (fromKey === key) reached.add(toKey);
  const moves = trainedMoves(repertoire).filter(({ fromKey }) => reached.has(fromKey));
  const answers = moves.map(({ ld }) => ld.history.slice(-3));
  return {
    due: moves.filter(({ ld }) => ld.history.length > 0 && ld.scheduledTime <= Date.now()).length,
    learnt: answers.filter((last) => last.length === 3 && last.every(isRight)).length,
    count: moves.length,
  };
}

/**
 * The most time that a move may wait after the last of its answers, in ms: after a right answer, up to twice the time for
 * which it was remembered.
 */
function longestRest(answers: readonly Answer[]): number {
  const lastMistake = answers.findLastIndex((answer) => !isRight(answer));
  if (lastMistake === answers.length - 1) return HOUR;
  const since = answers[Math.max(0, lastMistake)] as Answer;
  return answers.length === 1 ? DAY : 2 * Math.max(DAY, Date.now() - since.t);
}

/**
 * The least time that a move must wait after the last of its answers, in ms: if the learner knew it twice, as long as they
 * had remembered it.
 */
function shortestRest(answers: readonly Answer[]): number {
  const [before, last] = answers.slice(-2);
  return before && last && isRight(before) && isRight(last) ? Math.max(DAY, last.t - before.t) : 0;
}

/** Checks that a move may be asked. */
export function checkQuestion(move: RepertoireMoveNode, repertoire: Repertoire): void {
  expect(trainedMoves(repertoire).includes(move), `${nameOf(move)} is to be trained`).toBe(true);
}

/** Checks that the last answer to a move was noted, and that the move comes again in time, but not too soon. */
export function checkAnswer({ ld, lalg }: RepertoireMoveNode, correct: boolean): void {
  const now = Date.now();
  expect(ld.history.at(-1), `the answer to ${lalg}`).toMatchObject({ c: correct, t: now });
  expect(ld.scheduledTime - now, `the rest of ${lalg}`).toBeLessThanOrEqual(longestRest(ld.history));
  expect(ld.scheduledTime - now, `the rest of ${lalg}`).toBeGreaterThanOrEqual(shortestRest(ld.history));
}
