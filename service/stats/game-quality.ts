import type { PieceType } from '../../src/chess/piece.ts';
import { isMated, isMating, type Verdict } from '../../src/chess/quality/compare.ts';
import type { JudgedPly } from '../engine/game-verdicts.ts';
import { worth } from '../masters/verdicts.ts';
import { mean } from './figures.ts';
import type { PlayedMove } from './game-replay.ts';
import { average, type FigureTable, median } from './summary.ts';

/** A move that an engine has judged. */
export interface JudgedMove extends PlayedMove, JudgedPly {
  /** In centipawns. */
  loss: number;
  /** In pawns. The clearer a game is decided, the less a move can lose. */
  weighedLoss: number;
}

/** The moves of an analysed game, by player. */
export interface JudgedGame {
  own: readonly JudgedMove[];
  opponent: readonly JudgedMove[];
}

/** In centipawns. The loss when a player misses a mate, or runs into one. No move loses more. */
const MATE_LOSS = 1200;

/** How many centipawns a move must lose to count as each kind of error. */
const ERRORS = { blunder: 180, mistake: 80, inaccuracy: 40, small_inaccuracy: 20 };
const BOUNDS = Object.values(ERRORS);
/** The most seconds that a move of each speed takes. */
const SPEEDS = { fast: 3, medium: 10, slow: 30, veryslow: Number.POSITIVE_INFINITY };
const STAGES = ['opening', 'middle_game', 'endgame'] as const;

/** How much worse the move is than the best one, in centipawns. */
export function lossOf({ best, played }: JudgedPly): number {
  if (isMating(best) !== isMating(played) || isMated(best) !== isMated(played)) return MATE_LOSS;
  return best.isMate ? 0 : Math.min(MATE_LOSS, Math.max(0, best.score - played.score));
}

/** Joins a move and the verdict on it. */
export function judge(move: PlayedMove, verdict: JudgedPly): JudgedMove {
  const weighedLoss = Math.max(0, worth(verdict.best) - worth(verdict.played)) / 100;
  // The new fields come first. Behind the others, they would make records that are slow to read.
  return { loss: lossOf(verdict), weighedLoss, ...move, ...verdict };
}

const loss = (move: JudgedMove) => move.loss;
const isBlunder = (move: JudgedMove) => move.loss >= ERRORS.blunder;
const scoreOf = ({ isMate, score }: Verdict) =>
  isMate ? Math.sign(score) * MATE_LOSS : Math.max(-MATE_LOSS, Math.min(MATE_LOSS, score));

/** How far somebody's moves are from the best ones, on average. */
export function deviations(moves: readonly JudgedMove[]) {
  return { skill: mean(moves, ({ weighedLoss }) => weighedLoss), pawns: mean(moves, loss) };
}

/** The figures over all analysed games. `pieces` has the types of pieces by their names. */
export function qualityFigures(pieces: ReadonlyMap<string, PieceType>): FigureTable<JudgedGame> {
  const skill = (moves: readonly JudgedMove[]) => deviations(moves).skill;
  /** The share of the user's moves, or of a part of them, for which something holds. */
  const rate = (holds: (move: JudgedMove) => boolean, isPart: (move: JudgedMove) => boolean = () => true) =>
    average(({ own }: JudgedGame) => own.filter(isPart).map((move) => Number(holds(move))));
  const errorRate = (least: number) => {
    const most = BOUNDS[BOUNDS.indexOf(least) - 1] ?? Number.POSITIVE_INFINITY;
    return rate((move) => move.loss >= least && move.loss < most);
  };
  /** The figures for some of the moves, such as those with a rook. */
  const part = (name: string, isPart: (move: JudgedMove) => boolean) => [
    [`median_${name}_moves_deviation`, median(({ own }: JudgedGame) => own.filter(isPart).map(loss))],
    [`${name}_moves_blunder_rate`, rate(isBlunder, isPart)],
  ];
  const speeds = Object.entries(SPEEDS).flatMap(([name, most], i, all) =>
    part(name, ({ seconds }) => seconds <= most && seconds > (all[i - 1]?.[1] ?? -1)),
  );
  return {
    av_skill_deviation: average(({ own }) => skill(own)),
    av_cp_deviation: average(({ own }) => deviations(own).pawns),
    av_op_skill_deviation: average(({ opponent }) => skill(opponent)),
    ...Object.fromEntries(
      STAGES.map((stage) => [
        `av_${stage}_skill_deviation`,
        average(({ own }: JudgedGame) => skill(own.filter((move) => move.stage === stage))),
      ]),
    ),
    ...Object.fromEntries([
      ...speeds,
      ...[...pieces].flatMap(([name, type]) => part(name, ({ piece }) => piece === type)),
    ]),
    ...Object.fromEntries(Object.entries(ERRORS).map(([name, least]) => [`av_${name}_rate`, errorRate(least)])),
    punish_blunder_rate: average((game) =>
      answersToBlunders(game).map((move) => Number(move.loss < ERRORS.inaccuracy)),
    ),
    median_max_deviation: median(({ own }) => worstOf(own)?.loss),
    median_max_deviation_ply: median(({ own }) => worstOf(own)?.ply),
    av_top_move_played_rate: rate(({ place }) => place === 1),
    av_top_two_moves_played_rate: rate(({ place }) => place <= 2),
    median_mating_ply: median(({ own }) => own.find(({ best }) => isMating(best))?.ply),
    median_getting_mated_ply: median(({ opponent }) => opponent.find(({ best }) => isMating(best))?.ply),
    av_material_eval_at_end: average(({ own, opponent }) => {
      const [mine, theirs] = [own.at(-1), opponent.at(-1)];
      if ((mine?.ply ?? 0) > (theirs?.ply ?? 0)) return mine && scoreOf(mine.played);
      return theirs && 0 - scoreOf(theirs.played);
    }),
  };
}

function worstOf([first, ...others]: readonly JudgedMove[]): JudgedMove | undefined {
  return first && others.reduce((a, b) => (b.loss > a.loss ? b : a), first);
}

/** The user's moves that came right after a blunder of the opponent. */
function answersToBlunders({ own, opponent }: JudgedGame): JudgedMove[] {
  const blunders = new Set(opponent.filter(isBlunder).map(({ ply }) => ply));
  return own.filter(({ ply }) => blunders.has(ply - 1));
}
