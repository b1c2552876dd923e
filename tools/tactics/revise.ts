import type { Move } from '../../src/chess/move.ts';
import { movesOf } from '../../src/chess/move-list-search.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { type Engine, type Line, MATE } from './engine.ts';
import { judge } from './judge.ts';
import { moveText, type Ply, playText, positionAfter } from './position.ts';
import { makeProblem, type Problem } from './publish.ts';
import { addRivals, asksNothing } from './rivals.ts';
import { type Draft, firstImpressions, GLANCE, type Step } from './solution.ts';
import { writeSolution } from './solution-pgn.ts';

/**
 * Applies the rules for new problems to a published one, whose find is gone: a solution names every other move that
 * wins, and ends where nearly all moves win. If the shorter solution would prove nothing, the problem keeps its length.
 */
export async function revise(engine: Engine, problem: Problem): Promise<Problem> {
  const state = positionAfter(problem.position);
  const line = [problem.prevmove, ...problem.moves.split(' ')].map((move) => playText(state, move));
  const steps = readSteps(problem);
  for (const [i, step] of steps.entries()) {
    const { before } = line[i * 2 + 1] as Ply;
    const lines = await addRivals(engine, before, step.lines);
    const shorter = i > 0 && asksNothing(before, lines) && (await cut(engine, problem, steps.slice(0, i), line));
    if (shorter) return shorter;
    step.lines = lines;
  }
  return { ...problem, pgn: writeSolution({ line, steps }) };
}

/** The problem with only these steps to find; undefined if they prove nothing. */
async function cut(
  engine: Engine,
  { id, position, prevmove }: Problem,
  steps: Step[],
  line: readonly Ply[],
): Promise<Problem | undefined> {
  for (const [i, step] of steps.entries()) {
    step.impressions = firstImpressions(await engine.search((line[i * 2 + 1] as Ply).before.toFen(), GLANCE));
  }
  const rest = line.slice(steps.length * 2).map(({ code }) => moveText(code));
  const draft: Draft = {
    fen: position,
    mistake: prevmove,
    sight: 0,
    before: 0,
    steps,
    aftermath: { score: 0, depth: 0, moves: rest },
  };
  const solution = judge(draft);
  return typeof solution === 'string'
    ? undefined
    : makeProblem({ ...draft, game: Math.trunc(id / 1000), ply: id % 1000 }, solution);
}

/** The steps of the solver, with the variations that the problem's PGN has for them. */
function readSteps({ position, pgn }: Problem): Step[] {
  const { pgnGames } = new PgnParser().parsePGN(`[SetUp "1"]\n[FEN "${position}"]\n\n${pgn} *`);
  const moves = movesOf(pgnGames[0]?.moveList.getFirstMove() as Move);
  return moves
    .filter((_, i) => i % 2 === 1)
    .map(({ variations = [], next }) => ({
      lines: variations.map(readLine),
      impressions: [],
      reply: next?.atEnd ? undefined : next?.toLALG(),
    }));
}

function readLine(head: Move): Line {
  const [, mate, value, depth] = /EVAL:(mate_)?(\S+) DEPTH:(\d+)/.exec(head.preCommentArray?.[0] ?? '') ?? [];
  const score = Number(value);
  return {
    score: !mate ? score : score > 0 ? MATE - score : -MATE - score,
    depth: Number(depth),
    moves: movesOf(head).map((move) => move.toLALG()),
  };
}
