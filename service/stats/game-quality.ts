import type { PieceType } from '../../src/chess/piece.ts';
import { isMated, isMating, type Verdict } from '../../src/chess/quality/compare.ts';
import type { StatsAggregate } from '../../src/stats/tables/summary-formats.ts';
import type { JudgedPly } from '../engine/game-verdicts.ts';
import { worth } from '../masters/verdicts.ts';
import { mean, median, share } from './figures.ts';
import type { PlayedMove } from './game-replay.ts';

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
  // In the other order, the JavaScript engine would make records that are slow to read.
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

/** Figures over all analysed games. `pieces` has the types of pieces by their names. */
export function qualityFigures(games: readonly JudgedGame[], pieces: ReadonlyMap<string, PieceType>): StatsAggregate {
  const moves = games.flatMap(({ own }) => own);
  const perGame = (read: (game: JudgedGame) => number | null | undefined) => games.flatMap((game) => read(game) ?? []);
  const average = (read: (game: JudgedGame) => number | null | undefined) => mean(perGame(read), Number);
  const errorRate = (least: number) => {
    const most = BOUNDS[BOUNDS.indexOf(least) - 1] ?? Number.POSITIVE_INFINITY;
    return share(moves, (move) => move.loss >= least && move.loss < most);
  };
  /** The figures for some of the moves, such as those with a rook. */
  const part = (name: string, isPart: (move: JudgedMove) => boolean) => {
    const some = moves.filter(isPart);
    return [
      [`median_${name}_moves_deviation`, median(some.map(loss))],
      [`${name}_moves_blunder_rate`, share(some, isBlunder)],
    ];
  };
  const speeds = Object.entries(SPEEDS).flatMap(([name, most], i, all) =>
    part(name, ({ seconds }) => seconds <= most && seconds > (all[i - 1]?.[1] ?? -1)),
  );
  const worst = games.flatMap(({ own }) => (own[0] ? own.reduce((a, b) => (b.loss > a.loss ? b : a)) : []));
  const answers = games.flatMap(({ own, opponent }) => {
    const blunders = new Set(opponent.filter(isBlunder).map(({ ply }) => ply));
    return own.filter(({ ply }) => blunders.has(ply - 1));
  });
  return {
    av_skill_deviation: average(({ own }) => deviations(own).skill),
    av_cp_deviation: average(({ own }) => deviations(own).pawns),
    av_op_skill_deviation: average(({ opponent }) => deviations(opponent).skill),
    ...Object.fromEntries(
      STAGES.map((stage) => [
        `av_${stage}_skill_deviation`,
        average(({ own }) => deviations(own.filter((move) => move.stage === stage)).skill),
      ]),
    ),
    ...Object.fromEntries([
      ...speeds,
      ...[...pieces].flatMap(([name, type]) => part(name, ({ piece }) => piece === type)),
    ]),
    ...Object.fromEntries(Object.entries(ERRORS).map(([name, least]) => [`av_${name}_rate`, errorRate(least)])),
    punish_blunder_rate: share(answers, (move) => move.loss < ERRORS.inaccuracy),
    median_max_deviation: median(worst.map(loss)),
    median_max_deviation_ply: median(worst.map(({ ply }) => ply)),
    av_top_move_played_rate: share(moves, ({ place }) => place === 1),
    av_top_two_moves_played_rate: share(moves, ({ place }) => place <= 2),
    median_mating_ply: median(perGame(({ own }) => own.find(({ best }) => isMating(best))?.ply)),
    median_getting_mated_ply: median(perGame(({ opponent }) => opponent.find(({ best }) => isMating(best))?.ply)),
    av_material_eval_at_end: average(({ own, opponent }) => {
      const [mine, theirs] = [own.at(-1), opponent.at(-1)];
      if ((mine?.ply ?? 0) > (theirs?.ply ?? 0)) return mine && scoreOf(mine.played);
      return theirs && 0 - scoreOf(theirs.played);
    }),
  };
}
