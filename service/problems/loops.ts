import type { Loop, LoopingSet, loopMessages } from '../../src/problems/loops/loop-messages.ts';
import type { ProblemSetCounters } from '../../src/problems/records.ts';
import type { AnswersTo, Call, Refusal } from '../answers.ts';
import { performanceAgainst } from '../stats/figures.ts';
import type { Catalogue, RatedProblem } from './catalogue.ts';
import type { ProblemContext } from './problem-context.ts';
import { LOOPING } from './problem-sets.ts';
import type { Attempt, Solver } from './solvers.ts';

/** The number of problems in the looping set. They are the first ones of the catalogue. */
const SIZE = 20;

/** The first problem that is missing in the current loop. If none is, begins the next loop. */
export function nextInLoop<Problem extends RatedProblem>(catalogue: Catalogue<Problem>, solver: Solver) {
  const done = new Set(currentLoop(solver).map(({ problemId }) => problemId));
  const next = catalogue.problems.slice(0, SIZE).find(({ id }) => !done.has(id));
  if (!next && done.size > 0) solver.loopStarts.push(solver.last);
  return next ?? catalogue.problems[0];
}

/**
 * The first of a book's problems that the reader hasn't tried in the current round. A problem that is new in the book
 * becomes part of it.
 */
export function nextInBook<Problem extends RatedProblem>(
  problems: readonly Problem[],
  { attempts }: Pick<Solver, 'attempts'>,
) {
  const present = new Set(problems.map(({ id }) => id));
  const tried = new Set<number>();
  const round = new Set<number>();
  for (const { problemId } of attempts) {
    if (!present.has(problemId)) continue;
    // A round begins when the first problem comes again after all others.
    const isOver = round.size === tried.size && tried.has(problemId);
    if (isOver && problems.find(({ id }) => tried.has(id))?.id === problemId) round.clear();
    tried.add(problemId);
    round.add(problemId);
  }
  return problems.find(({ id }) => !tried.has(id)) ?? problems.find(({ id }) => !round.has(id)) ?? problems[0];
}

/** A solver's progress in the looping set. */
export function loopCounters({ problems }: Catalogue<RatedProblem>, { loopStarts }: Solver): ProblemSetCounters {
  return { numberProblems: Math.min(SIZE, problems.length), loopCounter: loopStarts.length - 1 };
}

/** Answers with the figures of a solver's loops, and begins new ones. */
export function loopAnswers({ solvers }: ProblemContext): AnswersTo<typeof loopMessages> {
  const answer =
    <Reply extends object>(act: (solver: Solver, data: Call<LoopingSet>['data']) => Reply | Refusal) =>
    ({ data, session }: Call<LoopingSet>) =>
      Number(data.problemSetId) === LOOPING ? act(solvers.of(session), data) : { errorResult: 'noSuchProblemSet' };
  const begin = (solver: Solver, earlier: number[]) => {
    solver.loopStarts = [...earlier, solver.last];
    return { problemSetId: LOOPING };
  };
  return {
    'get-looping-stats': answer((solver) => ({ loops: loopsOf(solver).flatMap(figuresOf) })),
    'reset-looping-set': answer((solver) => begin(solver, [])),
    'finish-looping-loop': answer((solver, { loopCounter }) => {
      const isOver = loopCounter !== undefined && loopCounter !== solver.loopStarts.length - 1;
      if (isOver) return { problemSetId: LOOPING };
      return currentLoop(solver).length > 0 ? begin(solver, solver.loopStarts) : { errorResult: 'currentLoopEmpty' };
    }),
  };
}

/** The attempts of each loop. */
function loopsOf({ attempts, loopStarts }: Pick<Solver, 'attempts' | 'loopStarts'>): Attempt[][] {
  const own = attempts.filter(({ setId }) => setId === LOOPING);
  const ends = [...loopStarts.slice(1), Infinity];
  return loopStarts.map((start, i) => own.filter(({ n }) => n > start && n <= (ends[i] as number)));
}

const currentLoop = ({ attempts, loopStarts }: Solver) =>
  loopsOf({ attempts, loopStarts: loopStarts.slice(-1) })[0] ?? [];

/** The figures of a loop with attempts. The performance is 400 points above the problems for solving them all. */
function figuresOf(loop: Attempt[], lc: number): Loop[] {
  const [first] = loop;
  if (!first) return [];
  const sum = (of: (attempt: Attempt) => number) => loop.reduce((total, attempt) => total + of(attempt), 0);
  const done = loop.length;
  const accuracy = sum(({ correct }) => Number(correct)) / done;
  const perf = performanceAgainst(sum(({ problemRating }) => problemRating) / done, accuracy);
  const spent = sum(({ seconds }) => seconds);
  return [{ lc, done, sl: first.at - 1000 * first.seconds, el: loop.at(-1)?.at, spent, accuracy, perf }];
}
