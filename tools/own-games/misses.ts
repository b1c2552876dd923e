import { PLIES_BETWEEN, SHOWN, thresholdsOf } from '../../service/problems/missed-online.ts';
import type { JudgedLine, MissedMove, OwnGame } from '../../service/problems/tactic.ts';
import { INITIAL_FEN } from '../../src/chess/board-state.ts';
import { type AnalysedLine, makeEvalFromNextEval, type PlyAnalysis } from '../../src/chess/engine-lines.ts';
import { MoveList } from '../../src/chess/move-list.ts';
import { findTactics, type MissedTactic } from '../../src/chess/quality/missed-tactics.ts';
import { normaliseAnalysis } from '../../src/chess/quality/normalise.ts';
import { judgeLine } from '../../src/problems/own-games/line-verdict.ts';
import type { Engine, Search } from '../tactics/engine.ts';
import { plainness } from '../tactics/plain.ts';
import { playText, positionAfter } from '../tactics/position.ts';
import { firstRating } from '../tactics/rating.ts';
import { firstImpressions, type Step, worth } from '../tactics/solution.ts';
import { lengthen, toRecord } from './engine-lines.ts';
import { endsWithin } from './solving.ts';

const GLANCE = { nodes: 40_000, lines: 3, fresh: true };
const LONG_LOOK = { nodes: 2_000_000, lines: 3 };
const LOOK_ON = { nodes: 300_000 };
/** The first ply at which a miss counts. Earlier moves belong to opening theory. */
const FIRST_PLY = 14;
/** How much better than the next move the best one must be, on the scale of `worth` from -1 to 1. */
const CLEARLY = 0.4;
/** The lowest score, in centipawns, with which the best move still holds the game. */
const MIN_HOLDING_SCORE = -50;
/** The most moves that a solver has to find. */
const MAX_MOVES = 5;

/** The default limits, for players who have set none. */
const LIMITS = thresholdsOf(undefined);

/** Finds the moments of a game in which its player had a single good move and missed it. */
export async function findMisses(engine: Engine, game: Omit<OwnGame, 'missed'>): Promise<MissedMove[]> {
  const moves = game.moves.split(' ');
  const glances: Search[] = [];
  for (const ply of [...moves.keys(), moves.length]) {
    glances.push(await engine.search(positionAfter(INITIAL_FEN, ...moves.slice(0, ply)).toFen(), GLANCE));
  }
  const analysis: PlyAnalysis[] = glances.map(({ lines }, ply) => ({
    moveMade: moves[ply],
    evals: lines.map(toRecord),
  }));
  normaliseAnalysis(analysis);
  const list = new MoveList();
  list.setFromLalgArray(moves);
  list.fillEvalsFromAnalysis(analysis);
  const { whiteTactics, blackTactics } = findTactics(list, [LIMITS, LIMITS]);

  const missed: MissedMove[] = [];
  for (const tactic of game.white === game.player ? whiteTactics : blackTactics) {
    const ply = positionAfter(tactic.position).plyNumber - 1;
    if (ply < Math.max(FIRST_PLY, (missed.at(-1)?.ply ?? 0) + PLIES_BETWEEN)) continue;
    const miss = await lookAgain(engine, tactic, glances[ply] as Search);
    if (miss) missed.push({ ply, ...miss });
  }
  return missed;
}

/**
 * Looks at a position for longer. Resolves with the best line and the one played; undefined if the solution isn't
 * clear, or needs no idea.
 */
async function lookAgain(
  engine: Engine,
  tactic: MissedTactic,
  glance: Search,
): Promise<Omit<MissedMove, 'ply'> | undefined> {
  const { position, preMovePosition, preMove, playedMove } = tactic;
  const { lines } = await engine.search(position, LONG_LOOK);
  const [best, second] = lines;
  const [answer] = (await engine.search(positionAfter(position, playedMove).toFen(), LOOK_ON)).lines;
  if (!best || !second || !answer) return undefined;
  const played = makeEvalFromNextEval(playedMove, toRecord(answer));
  const isClear = best.score >= MIN_HOLDING_SCORE && worth(best.score) - worth(second.score) >= CLEARLY;
  if (!isClear || judgeLine(toRecord(best), played) !== 'fail') return undefined;

  const opponents = playText(positionAfter(preMovePosition), preMove);
  const solution = playText(positionAfter(position), best.moves[0] as string);
  if (plainness(solution, opponents)) return undefined;
  const step: Step = { lines, impressions: firstImpressions(glance) };
  const rating = firstRating({ kind: 'short', line: [opponents, solution], steps: [step], plain: [''] });
  if (!(await endsWithin(engine, position, MAX_MOVES))) return undefined;
  const describe = async ({ isMate, score, pv }: AnalysedLine): Promise<JudgedLine> => {
    return { isMate, score, line: (await lengthen(engine, position, pv, SHOWN)).join(' ') };
  };
  return { rating, best: await describe(toRecord(best)), played: await describe(played) };
}
